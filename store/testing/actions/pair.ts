/*
 * Makes random fields for actions on the pair's own settings and small marks, such as preferences,
 * reminders, drafts and dismissed hints. makeAction calls a maker with the state, the draw and the
 * time, then adds type and now itself, so no maker here returns them. A falsy result means that no
 * action is made this time.
 */
import { dayStamp } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import type { PairAction, PreferenceAction } from '@/store/actions';
import type { Makers } from '@/store/testing/chances';
import { date, person, text, title } from './contents';

export const pairActions: Makers<(PairAction | PreferenceAction)['type']> = {
  PERSON: ({ state }) => ({ person: otherPerson(state.activePerson) }),
  PROFILE: (chances) => ({ selfName: title(chances), partnerName: text(chances) }),
  AI_PREFERENCES: (chances) => {
    const yes = () => chances.draw.chance(0.9);
    const sources = { chat: yes(), moments: yes(), notes: yes(), wishes: yes() };
    return { ...person(chances), preferences: { enabled: yes(), consentVersion: 1, sources } };
  },
  MY_NUANCES_SAVE: (chances) => {
    // whole(2) is 0 or 1, so at most the first option is dropped: ['listening', 'hugs'] stays
    // whole or becomes ['hugs'], while ['advice'] may become an empty list.
    const answers = [['listening', 'hugs'], ['advice'], ['rest', 'flirt']].map((options) => ({
      choices: options.slice(chances.draw.whole(2)),
      text: title(chances),
    }));
    return { ...person(chances), revision: chances.draw.id(), answers };
  },
  NOTIFICATIONS: ({ draw }) => ({ enabled: draw.chance(0.5) }),
  REMINDER: ({ draw }) => ({ id: draw.one(['pushMood', 'mood', 'ritual']) ?? '', on: draw.chance(0.5) }),
  HYDRATE: ({ state }) => ({ state: JSON.parse(JSON.stringify(state)) }),
  // False in about four of five draws, which makes no action. The empty object is truthy, so it
  // still makes one without further fields.
  RESET: ({ draw }) => draw.chance(0.2) && {},

  ACTIVITY_FAVORITE_TOGGLE: (chances) => ({
    item: chances.draw.chance(0.5) ? { kind: 'date', id: date(chances) } : { kind: 'game', id: 'draw' },
  }),
  DATE_SAVE: ({ draw }) => ({ id: draw.one(['date-1', 'date-2', 'date-3']) ?? '' }),
  SPARK_ADULT: (chances) => ({
    ...person(chances),
    choice: chances.draw.chance(0.8) ? 'allowed' : 'blocked',
  }),
  SPARK_SEEN: (chances) => ({ ...person(chances), key: `game:${chances.draw.whole(2000)}` }),
  QUESTION_DRAFT: (chances) => ({
    ...person(chances),
    key: `session:${chances.draw.whole(9)}`,
    text: text(chances),
  }),
  SUGGESTION_DISMISS: ({ now }) => ({ key: `mood-status:${dayStamp(now)}` }),
  BROWSE_HINT_SEEN: ({ draw }) => ({ kind: draw.chance(0.5) ? 'questions' : 'activities' }),
  TIER: () => ({ tier: 'spicy' }),
};
