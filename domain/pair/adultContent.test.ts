import { withTimeZone } from '@/domain/base/localTime';
import type { PairState } from '@/domain/records/pairState';
import type { AdultChoice, AgeClass } from '@/domain/records/preferences';
import { adultContentAge, adultContentAllowed, adultGameAllowed, ageFromBirthday } from './adultContent';

const pair = (choice: AdultChoice, age?: AgeClass, birthday = '') =>
  ({
    activePerson: 'me',
    activitySpark: { adult: { me: choice, partner: 'ask' } },
    profileAges: age && { me: age },
    sharedEvents: [
      { id: 'other', profileKey: 'birthday:partner', isoDate: '1990-01-01' },
      { id: 'own', profileKey: 'birthday:me', isoDate: birthday },
    ],
  }) as unknown as PairState;

test('people grow up at midnight where they live', () => {
  const evening = Date.UTC(2024, 4, 9, 20);
  const ages = ['Europe/Moscow', 'Asia/Tokyo'].map((zone) =>
    withTimeZone(zone, () => ageFromBirthday('2006-05-10', evening)),
  );
  expect(ages).toEqual(['minor', 'adult']);
  const leapDay = [28, 29].map((day) => ageFromBirthday('2004-02-29', new Date(2022, 1, day, 12).getTime()));
  expect(leapDay).toEqual(['minor', 'adult']);
});

test('a birthday that can not be right leaves the age to the server', () => {
  for (const birthday of ['', '2001-02-30', '2999-01-01']) {
    expect([
      adultContentAge(pair('ask', 'minor', birthday)),
      adultContentAge(pair('ask', undefined, birthday)),
    ]).toEqual(['minor', 'unknown']);
  }
  expect(adultContentAge(pair('ask', 'minor', '1990-01-01'))).toBe('adult');
});

test('who may see adult content, and who may play after saying that they are of age', () => {
  const answers = (age: AgeClass) =>
    (['ask', 'allowed', 'blocked'] as const).map((choice) => {
      const state = pair(choice, age);
      return [adultContentAllowed(state), adultGameAllowed(state), adultGameAllowed(state, true)]
        .map(Number)
        .join('');
    });
  expect(answers('adult')).toEqual(['111', '111', '000']);
  expect(answers('unknown')).toEqual(['001', '111', '000']);
  expect(answers('minor')).toEqual(['000', '000', '000']);
});
