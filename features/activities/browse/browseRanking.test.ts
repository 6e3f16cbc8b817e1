/*
 * Checks how the sections "mixed" and "spark" put their cards in order, and when a section needs a
 * new order. Each test builds a pair whose partner has a mood, runs the real ranking on it, and
 * compares card keys or weights. The clock is fixed and the random draws are seeded or constant,
 * so that two calls can be compared at all.
 */
import { recommendationOrder } from '@/domain/recommendation/recommendationOrder';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import type { MyNuances } from '@/domain/records/preferences';
import { seededRandom } from '@/store/games/seededRandom';
import { pairState } from '@/store/testing/pairState';
import { isAdultBrowseItem } from './browseAccess';
import { browseContext, mixedItems, sparkItems } from './browseRanking';
import { rankedMixedItems } from './rankedMixedItems';

const now = Date.UTC(2026, 2, 10, 12);
const DAY = 24 * 60 * 60 * 1000;
/**
 * -Math.log(1 / Math.E) is 1, so a card of weight 40 scores 1 / 40 = 0.025, and equal weights keep
 * the order of the list.
 */
const even = () => 1 / Math.E;

const feeling = (mood: Omit<MoodRecord, 'at'>, fields: Partial<PairState> = {}) =>
  pairState({ moods: { me: null, partner: { ...mood, at: now } }, ...fields });
const missing = (fields?: Partial<PairState>) => feeling({ value: 'Скучаю' }, fields);

// "Скучаю" decides by its value alone. A `care` counts only without a `need`, which is why adding
// "talk" turns the third row into the fourth.
test.each<[Omit<MoodRecord, 'at'>, boolean]>([
  [{ value: 'Скучаю' }, true],
  [{ value: 'Норм', need: 'quiet' }, true],
  [{ value: 'Грустно', care: 'support' }, true],
  [{ value: 'Грустно', care: 'support', need: 'talk' }, false],
  [{ value: 'Норм', need: 'space' }, false],
])('with %j the moods decide the order: %j', (mood, ranked) => {
  const state = feeling(mood);
  // Each call gets a fresh generator with the same seed. A shared one would already have moved on
  // by the second call, and the orders would differ.
  const expected = ranked
    ? rankedMixedItems(state, now, seededRandom('day'), false).map(({ item }) => item.key)
    : recommendationOrder(state, now, seededRandom('day'), { strict: true });
  expect(mixedItems(state, now, seededRandom('day')).map(({ key }) => key)).toEqual(expected);
});

test('a favourite weighs more, and for a tired pair so does what is short', () => {
  // With this draw a score is 1 divided by the weight.
  const weight = (state: PairState) =>
    1 /
    (rankedMixedItems(state, now, even, false).find(({ item }) => item.key === 'game:tic-tac-toe')?.score ??
      0);
  const plain = weight(missing());
  // The bonus is 35. Comparing with 34 leaves room for rounding, since the weight is recovered by
  // inverting a score.
  expect(weight(missing({ favoriteActivities: [{ kind: 'game', id: 'tic-tac-toe' }] }))).toBeGreaterThan(
    plain + 34,
  );
  expect(weight(feeling({ value: 'На нуле' }))).toBeGreaterThan(plain);
  // The logarithm of 0 is infinite, so `rankedMixedItems` raises the draw to at least 0.000001,
  // which gives about 13.8 before the division.
  expect(rankedMixedItems(missing(), now, () => 0, true).every(({ score }) => Number.isFinite(score))).toBe(
    true,
  );
});

test('the personal selection leaves out what was refused, and puts back what was seen this week', () => {
  const [refused = '', lastWeek = '', yesterday = '', earlier = ''] = sparkItems(missing(), now, even).map(
    ({ key }) => key,
  );
  // Eight days lie outside the window of seven, so `lastWeek` counts as unseen and keeps its rank.
  // The other two lie inside it and move behind the unseen cards.
  const seen = [
    { key: lastWeek, at: now - 8 * DAY },
    { key: earlier, at: now - 3 * DAY },
    { key: yesterday, at: now - DAY },
  ];
  const state = missing({
    moodFeedback: [
      { proposalId: 'p', person: 'partner', materialKey: `${refused}:`, choice: 'different', at: now },
    ],
    activitySpark: { adult: { me: 'blocked', partner: 'allowed' }, recent: { me: seen, partner: [] } },
  });
  const items = sparkItems(state, now, even);
  const keys = items.map(({ key }) => key);
  const suiting = rankedMixedItems(state, now, even, true).filter(({ matches }) => matches).length;
  expect(keys).not.toContain(refused);
  expect(items.filter((item) => isAdultBrowseItem(item))).toEqual([]);
  // With the refused card gone, `lastWeek` leads. The cards seen lately close the part that suits
  // the moods, the one seen longest ago first: three days, then one.
  expect([keys[0], ...keys.slice(suiting - 2, suiting)]).toEqual([lastWeek, earlier, yesterday]);
});

test('a section is put in order anew when what decides about it has changed', () => {
  const answers = [['hugs'], ['pressure'], ['sex']].map((choices) => ({ choices, text: '' }));
  const me: MyNuances = { version: 1, revision: 'r', answers, updatedAt: now };
  // Lists the sections whose context differs from that of the plain state; "question" stands for
  // the sections that depend on the day alone.
  const renewed = (state: PairState, later = now) =>
    ['mixed', 'spark', 'question'].filter(
      (section) => browseContext(state, section, later) !== browseContext(missing(), section, now),
    );
  expect(renewed(missing({ activityPoints: 5 }))).toEqual([]);
  expect(renewed(feeling({ value: 'Норм' }))).toEqual(['mixed', 'spark']);
  expect(renewed(missing({ personalNuances: { me } }))).toEqual(['spark']);
  expect(renewed(missing(), now + DAY)).toEqual(['mixed', 'spark', 'question']);
});
