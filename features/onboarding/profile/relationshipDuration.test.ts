/*
 * Checks the label and the start date that `relationshipDuration` gives, and that it gives nothing
 * without a real day.
 */
import { addDays, noonOfDay } from '@/domain/base/localTime';
import { relationshipDuration } from './relationshipDuration';

const since = '2024-08-17';

// A date still ahead counts as 0 days, and 21, 104 and 211 need three different Russian noun
// forms.
test.each([
  [-3, '0 дней вместе'],
  [21, '21 день вместе'],
  [104, '104 дня вместе'],
  [211, '211 дней вместе'],
])('%i days later it is "%s"', (days, label) => {
  const duration = relationshipDuration(since, noonOfDay(addDays(since, days)));
  expect(duration).toMatchObject({ label, since: '17 августа 2024' });
});

test.each(['', 'вчера', '2024-02-30'])('"%s" is no day to count from', (day) => {
  expect(relationshipDuration(day)).toBeUndefined();
});
