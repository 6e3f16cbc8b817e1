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

/**
 * No card is made from what the two say on the day of a heavy word, such as one for a death, or within so many days
 * before and after it.
 */
const DAYS_AROUND = 3;
/**
 * How many of the newest messages are searched for sad words and moods. Even two who write a lot need several days for
 * so many.
 */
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
/**
 * Things «die» every day, and nobody mourns for them. So each part of a sentence is looked at by itself, for who or
 * what has died there.
 */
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
/**
 * Whether somebody laughs as they write. A word such as «Отстань» is then meant in fun and marks no bad day, and a
 * heavy one such as «Меня уволили» marks only its own day.
 */
const isLaughing = (text: string) =>
  /(?<!\p{L})\p{L}?(?:ах|ха){2}|[😂🤣😆😹]/u.test(text.toLowerCase()) ||
  // Many people end every sentence with "))". So it is no laugh where they tell bad news of somebody close.
  (text.includes('))') && !(isHeavy(text) && isOfClose(text)));

export type BadDays = {
  /** No card is made from what the two have said on these days. */
  days: ReadonlySet<DayStamp>;
  /** When the newest text with a bad or doubtful word or a sad face was written. 0 if there is none. */
  lastWord: number;
};

/**
 * Finds the days that are too sad to make cards from: those with a low mood or a sad word, and also the days before and
 * after a heavy word, such as one for a death.
 */
export function badDays(state: PairState): BadDays {
  const messages = newestMessages(state, MESSAGES);
  const moods = [...Object.values(state.moods), ...messages.map(messageMood)];
  const days = new Set(moods.flatMap((mood) => (mood && isLowMood(mood) ? moodDayStamp(mood.at) : [])));
  const addAround = (day: DayStamp) => {
    for (const around of daysAround(day)) days.add(around);
  };

  const written = collectAiSources(state).flatMap(({ id, kind, text, at = 0 }) => {
    if (kind === 'notes' || kind === 'wishes' || id.startsWith('memory:')) return { text, at };
    // The first line is the question, which the two haven't written themselves.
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

  // A plan such as a funeral counts by the day for which it is planned, and not by the day when it was written down.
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
