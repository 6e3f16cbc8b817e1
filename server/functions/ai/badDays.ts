import { aiSourceAllowed } from '@/domain/ai/aiConsent';
import { collectAiSources } from '@/domain/ai/aiSources';
import { addDays } from '@/domain/base/localTime';
import { newestMessages } from '@/domain/dialogue/messages';
import { isLowMood, moodDayStamp } from '@/domain/moods/moodRules';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import { messageMood } from '@/store/dialogue/moodMessages';
import { heavyBeginnings } from './knownWords';
import { simplified } from './understoodTexts';

/** Before and after a heavy word. */
const DAYS_AROUND = 3;
/** Some days of two who write a lot. */
const MESSAGES = 500;

const heavy = new RegExp(`(?<!\\p{L})(?:${heavyBeginnings.trim().replaceAll('\n', '|')})`, 'u');

/** The days on which one of the two was low, and those around a heavy word. What they have said then is left in peace. */
export function badDays(state: PairState): Set<DayStamp> {
  const messages = newestMessages(state, MESSAGES);
  const moods = [...Object.values(state.moods), ...messages.map(messageMood)];
  const low = moods.flatMap((mood) => (mood && isLowMood(mood) ? moodDayStamp(mood.at) : []));

  const written = collectAiSources(state).flatMap(({ kind, text, at }) => {
    if (kind === 'notes' || kind === 'wishes') return { text, at };
    // The question isn't theirs.
    return kind === 'answers' ? { text: text.slice(text.indexOf('\n')), at } : [];
  });
  if (aiSourceAllowed(state, 'chat')) {
    const said = messages.filter(({ from }) => from !== 'system');
    written.push(...said.map(({ text, createdAt }) => ({ text, at: createdAt })));
  }
  const around = written.flatMap(({ text, at }) => {
    if (!at || !heavy.test(simplified(text))) return [];
    const day = moodDayStamp(at);
    return Array.from({ length: 2 * DAYS_AROUND + 1 }, (_, index) => addDays(day, index - DAYS_AROUND));
  });
  return new Set([...low, ...around]);
}
