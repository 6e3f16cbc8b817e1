import { initialState } from '@/store/initialState';
import { applyOnboardingProfile } from './applyOnboardingProfile';

const now = Date.parse('2026-05-04T12:00Z');

test('another name and birthday change the entry that stands in the calendar', () => {
  const first = applyOnboardingProfile(initialState, 'partner', ' Борис ', '1990-02-03', now);
  const second = applyOnboardingProfile(first, 'partner', 'Боря', '1991-02-03', now);
  expect(second.partnerName).toBe('Боря');
  const birthdays = second.sharedEvents.filter(({ profileKey }) => profileKey === 'birthday:partner');
  expect(birthdays).toMatchObject([{ title: 'День рождения · Боря', isoDate: '1991-02-03' }]);
});

test.each([
  ['', undefined],
  ['я'.repeat(41), undefined],
  ['Анна', '2026-05-06'],
  ['Анна', '1990-02-30'],
])('refuses "%s" with the birthday %s', (nickname, birthday) => {
  expect(() => applyOnboardingProfile(initialState, 'me', nickname, birthday, now)).toThrow('Invalid');
});
