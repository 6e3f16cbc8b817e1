import { serverNow } from '@/domain/base/clocks';
import { dayStamp, formatLocal, noonOfDay } from '@/domain/base/localTime';
import { validDate } from '@/domain/calendar/calendarRules';
import { countedNoun } from '@/domain/language/countedNoun';

const DAY = 86_400_000;

/** How long the two have been together. Nothing while they haven't said since when. */
export function relationshipDuration(since: string | null | undefined, now: number = serverNow()) {
  if (!since || !validDate(since) || !Number.isFinite(now)) return undefined;
  // Both are midnights of UTC, between which no clock is changed.
  const days = Math.max(0, Math.round((Date.parse(dayStamp(now)) - Date.parse(since)) / DAY));
  const date = formatLocal(noonOfDay(since), { day: 'numeric', month: 'long', year: 'numeric' });
  return {
    days,
    label: `${days} ${countedNoun(days, 'день', 'дня', 'дней')} вместе`,
    since: date.replace(/\sг\./, ''),
  };
}
