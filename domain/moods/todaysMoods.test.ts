import { timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { todaysMood } from './todaysMoods';

test.each([
  ['Europe/Berlin', '2025-03-29', 60, '2025-03-30', '06:00'],
  ['Europe/Berlin', '2025-10-25', 120, '2025-10-26', '06:00'],
  // Said in Vladivostok, and read by a partner in Moscow.
  ['Europe/Moscow', '2025-10-25', 600, '2025-10-25', '23:00'],
])('in %s a mood of %s, said at UTC+%s minutes, lasts until %s at %s', (zone, day, offset, end, clock) => {
  withTimeZone(zone, () => {
    const mood = { value: 'Грустно', at: timeOnDay(day, '20:00'), offset } as const;
    const over = timeOnDay(end, clock);
    const shown = [over - 1, over].map((now) =>
      todaysMood({ moods: { me: mood, partner: null } }, 'me', now),
    );
    expect(shown).toEqual([mood, undefined]);
  });
});
