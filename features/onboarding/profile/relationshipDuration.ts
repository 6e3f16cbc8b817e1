import { serverNow } from '@/domain/base/clocks';
import { dayStamp, formatLocal, noonOfDay } from '@/domain/base/localTime';
import { validDate } from '@/domain/calendar/calendarRules';
import { countedNoun } from '@/domain/language/countedNoun';

const DAY = 86_400_000;

/** How long the two have been together. Nothing as long as they haven't given the date. */
export function relationshipDuration(since: string | null | undefined, now: number = serverNow()) {
  if (!since || !validDate(since) || !Number.isFinite(now)) return undefined;
  // Both days are read as midnights in UTC, which has no summer time: so all days between them are equally long.
  const days = Math.max(0, Math.round((Date.parse(dayStamp(now)) - Date.parse(since)) / DAY));
  const date = formatLocal(noonOfDay(since), { day: 'numeric', month: 'long', year: 'numeric' });
  return {
    days,
    label: `${days} ${countedNoun(days, 'день', 'дня', 'дней')} вместе`,
    since: date.replace(/\sг\./, ''),
  };
}
