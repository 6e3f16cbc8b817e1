/*
 * Builds the pair states that card tests start from, by passing store actions to `run` instead of
 * writing finished messages by hand. `ask`, `answer`, `feel` and `plan` only make an action or an
 * event, and nothing happens until `by` runs them as one of the two people. The larger builders
 * chain such calls, each starting from the state that the last one returned, so their order is the
 * order in which the pair acted. `eventMessage` then picks from the resulting dialogue the message
 * whose card a test draws.
 */
import { addDays, dayStamp } from '@/domain/base/localTime';
import { guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { MaterialCard } from '@/domain/catalogue/types';
import { isDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { SharedEvent } from '@/domain/records/calendar';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MoodValue } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { rubyDay } from '@/domain/rewards/rubies';
import type { StoreAction } from '@/store/actions';
import { moodRecommendation } from '@/store/moods/moodRecommendation';
import { run } from '@/store/testing/run';

/** Things that a pair does and the dialogue tells of, all through the real reducer. */

export const by = (state: PairState, person: Person, ...actions: StoreAction[]): PairState => ({
  ...run({ ...state, activePerson: person }, ...actions),
  activePerson: state.activePerson,
});

/** Sends a single question, whose session and card have the same id. */
export const ask = (card: MaterialCard, fields: Partial<ScenarioSession> = {}): StoreAction => ({
  type: 'QUESTION_SEND',
  session: {
    id: card.id,
    gameId: `single-question:${card.id}`,
    title: card.prompt,
    activityKind: 'question',
    createdAt: Date.now(),
    cards: [card],
    index: 0,
    answers: {},
    ...fields,
  },
});

/**
 * `id` serves as both session and card id, so this fits only questions sent by `ask` with its
 * default session id.
 */
export const answer = (person: Person, id: string, text: string): StoreAction => ({
  type: 'SCENARIO_ANSWER',
  id,
  cardId: id,
  person,
  answer: text,
});

/**
 * The question goes out and gets the first answer as `me`, then the partner answers. Since `by`
 * puts `activePerson` back each time, the result is seen by the same person as the given state.
 */
export function answeredByBoth(state: PairState, card: MaterialCard, mine: string, partners: string) {
  const asked = by(state, 'me', ask(card), answer('me', card.id, mine));
  return by(asked, 'partner', answer('partner', card.id, partners));
}

export const feel = (person: Person, mood: MoodValue): StoreAction => ({
  type: 'MOOD_SAVE',
  person,
  day: moodDayStamp(),
  mood,
});

/** Both are well, and the partner proposes what the pair is recommended. */
export function proposed(state: PairState): PairState {
  // Both moods have to be saved first, because the recommendation is computed from the state that
  // holds them. `by` has restored `activePerson` by then, so the partner is set again for the
  // computation, to match the person who proposes.
  const well = by(by(state, 'me', feel('me', 'Норм')), 'partner', feel('partner', 'На подъёме'));
  const { context, candidate } = moodRecommendation({ ...well, activePerson: 'partner' });
  return by(well, 'partner', { type: 'MOOD_PROPOSE', context, key: candidate?.key ?? '' });
}

/**
 * The day is two days from now, so the plan lies ahead whenever the tests run. Plans made without
 * an `id` of their own share the id `plan`, so they count as one event.
 */
export const plan = (fields: Partial<SharedEvent>): SharedEvent => ({
  id: 'plan',
  title: 'Кино',
  date: '',
  isoDate: addDays(dayStamp(), 2),
  time: '19:00',
  visibility: 'shared',
  ...fields,
});

/** One of each kind that is written today. The partner has begun them all. */
export function everyEvent(state: PairState): PairState {
  // One value serves as the key in `dailyTasks`, as the task's own day and as the day in
  // `TASK_COMPLETE`, so that the three agree.
  const day = rubyDay(state);
  const task = { day, taskId: 'notice', createdAt: Date.now(), completedBy: [], answers: {} };
  // Saved twice below under the same id, at 19:00 and then at 21:30, which makes the second save a
  // change of time. The rink has its own id, so deleting it leaves this event in place for the
  // preview at the end.
  const cinema = plan({ title: 'Кино «Отменённый рейс»', recurrence: 'weekly' });
  const begun = by(
    { ...state, dailyTasks: { [day]: task } },
    'partner',
    { type: 'MOOD_REQUEST' },
    { type: 'EVENT_SAVE', event: cinema },
    { type: 'EVENT_SAVE', event: { ...cinema, time: '21:30' } },
    { type: 'EVENT_SAVE', event: plan({ id: 'rink', title: 'Каток' }) },
    { type: 'EVENT_DELETE', id: 'rink' },
    { type: 'INVITE', title: 'Ужин на ковре', dateId: 'date-1' },
    { type: 'INVITE', title: 'Совпадём?', gameId: 'match' },
    { type: 'DATE_SESSION_START', id: 'train', materialId: 'activity-21-2' },
    {
      type: 'DATE_SURPRISE_CREATE',
      id: 'secret',
      materialId: 'activity-21-3',
      scheduledAt: Date.now() + 86_400_000,
      preparation: 'Возьми тёплый шарф',
      leadMinutes: null,
      timezone: 'Europe/Moscow',
    },
    { type: 'TASK_COMPLETE', day, answer: 'Твой утренний кофе' },
    { type: 'GUESS_START', id: 'guess', collectionId: guessCollections[0]?.id ?? '', mode: 'two-devices' },
    ask({ id: 'smell', prompt: 'Какой запах напоминает тебе о доме?' }),
    answer('partner', 'smell', 'Бабушкины пироги'),
  );
  const invited = by(lostWager(begun), 'partner', {
    type: 'TABLE_GAME_START',
    id: 'board',
    gameId: 'tic-tac-toe',
    mode: 'two-devices',
  });
  return by(invited, 'me', { type: 'EVENT_PREVIEW', id: cinema.id });
}

/** The message about an event, to draw its card. A test could draw one that the dialogue never shows. */
export function eventMessage(state: PairState, key: string): ChatMessage {
  // `key` may be just the beginning of an event's key. If several messages match, the first in the
  // list is taken.
  const message = state.messages.find(({ systemEvent }) => systemEvent?.key.startsWith(key));
  if (!message) throw new Error(`Nothing in the dialogue tells of "${key}"`);
  if (!isDialogueEvent(message)) {
    throw new Error(`The dialogue hides this card: see \`shownCards\` in domain/dialogue/dialogueEvents.ts`);
  }
  return message;
}

/** Noughts and crosses on one phone: the top row wins. */
function lostWager(state: PairState): PairState {
  const id = 'wager';
  const wager = 'Завтрак в постель';
  let next = by(state, 'me', {
    type: 'TABLE_GAME_START',
    id,
    gameId: 'tic-tac-toe',
    mode: 'one-device',
    wager,
  });
  // The moves alternate between the two sides: one takes 0, 1 and 2, which is the top row, and the
  // other gets only 3 and 4 in between.
  for (const index of [0, 3, 1, 4, 2]) {
    // Round and revision are read again before each move, from the state that the previous move
    // left, so that every move names the game's current position.
    const { round = 0, revision = 0 } = next.tableGames.find((game) => game.id === id) ?? {};
    next = by(next, 'me', { type: 'TABLE_GAME_MOVE', id, round, revision, index });
  }
  return by(next, 'me', { type: 'TABLE_GAME_CLOSE', id });
}
