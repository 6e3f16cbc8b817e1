import { aiSourceAllowed } from '@/domain/ai/aiConsent';
import { collectAiSources } from '@/domain/ai/aiSources';
import { addDays } from '@/domain/base/localTime';
import { occursOn } from '@/domain/calendar/calendarRules';
import { newestMessages } from '@/domain/dialogue/messages';
import { isLowMood, moodDayStamp } from '@/domain/moods/moodRules';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import { messageMood } from '@/store/dialogue/moodMessages';
import {
  closeBeginnings,
  creature,
  fatalBeginnings,
  heavyBeginnings,
  lowBeginnings,
  things,
  thingsDoSo,
  unclearBeginnings,
} from './knownWords';
import { simplified } from './understoodTexts';

/** Before and after a heavy word. */
const DAYS_AROUND = 3;
/** Some days of two who write a lot. */
const MESSAGES = 500;

const beginning = (phrases: string) => {
  const pattern = new RegExp(`(?<!\\p{L})(?:${phrases.trim().replaceAll('\n', '|')})`, 'u');
  return (text: string) => pattern.test(simplified(text));
};
const isFatal = beginning(fatalBeginnings);
const isFatalForSomebody = beginning(thingsDoSo);
const isOfCreature = beginning(creature);
const isOfThing = beginning(things);
const isGrave = beginning(heavyBeginnings);
/** Things die every day without sorrow, so in each part of a sentence it counts who or what has died. */
export const isHeavy = (text: string) =>
  isGrave(text) ||
  text
    .split(/[\n.,;:!?()]+| (?:и|а|но|что|говорит|сказала?|пишет|написала?) /i)
    .some((part) =>
      isOfCreature(part) ? isFatal(part) || isFatalForSomebody(part) : isFatal(part) && !isOfThing(part),
    );
const isLow = beginning(lowBeginnings);
const isUnclear = beginning(unclearBeginnings);
const isOfClose = beginning(closeBeginnings);
const sadFace = /[😢😭💔😞😔😟😣😖😫😩😠😡🤬]/u;
/** An open bracket is a sad face, too: "дождь(". */
const isPity = (text: string) =>
  text.lastIndexOf('(') > text.lastIndexOf(')') || sadFace.test(text) || isUnclear(text);
/** Who laughs says «Отстань» in fun, but «Меня уволили» as well: it weighs less, and the jokes wait all the same. */
const isLaughing = (text: string) =>
  /(?<!\p{L})\p{L}?(?:ах|ха){2}|[😂🤣😆😹]/u.test(text.toLowerCase()) ||
  // Many end every sentence with two brackets, and bad news as well.
  (text.includes('))') && !(isHeavy(text) && isOfClose(text)));

export type BadDays = {
  /** What the two have said then is left in peace. */
  days: ReadonlySet<DayStamp>;
  /** When the last word was written that is bad or may be, or a sad face. */
  lastWord: number;
};

/** The days on which one of the two was low, and those around a heavy word. */
export function badDays(state: PairState): BadDays {
  const messages = newestMessages(state, MESSAGES);
  const moods = [...Object.values(state.moods), ...messages.map(messageMood)];
  const days = new Set(moods.flatMap((mood) => (mood && isLowMood(mood) ? moodDayStamp(mood.at) : [])));
  const addAround = (day: DayStamp) => {
    for (const around of daysAround(day)) days.add(around);
  };

  const written = collectAiSources(state).flatMap(({ id, kind, text, at = 0 }) => {
    if (kind === 'notes' || kind === 'wishes' || id.startsWith('memory:')) return { text, at };
    // The question isn't theirs.
    return kind === 'answers' ? { text: text.slice(text.indexOf('\n')), at } : [];
  });
  if (aiSourceAllowed(state, 'chat')) {
    const said = messages.filter(({ from }) => from !== 'system');
    written.push(...said.map(({ text, createdAt = 0 }) => ({ text, at: createdAt })));
  }
  let lastWord = 0;
  for (const { text, at } of written) {
    const heavy = isHeavy(text);
    const low = heavy || isLow(text);
    if (!at || !(low || isPity(text))) continue;
    lastWord = Math.max(lastWord, at);
    const laughing = isLaughing(text);
    if (heavy && !laughing) addAround(moodDayStamp(at));
    else if (heavy || (low && !laughing)) days.add(moodDayStamp(at));
  }

  // A funeral was written down some days before, and a day of remembrance years ago.
  const plans = aiSourceAllowed(state, 'wishes') ? state.sharedEvents : [];
  const heavyPlans = plans.filter(
    ({ visibility, title, note = '' }) => visibility !== 'private' && isHeavy(`${title}\n${note}`),
  );
  for (const day of daysAround(moodDayStamp())) {
    if (heavyPlans.some((plan) => occursOn(plan, day))) addAround(day);
  }
  return { days, lastWord };
}

const daysAround = (day: DayStamp) =>
  Array.from({ length: 2 * DAYS_AROUND + 1 }, (_, index) => addDays(day, index - DAYS_AROUND));
