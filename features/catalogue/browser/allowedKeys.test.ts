import { catalogueMaterials, collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import { materialItem, sectionItems } from '@/features/activities/browse/browseItems';
import { pairState } from '@/store/testing/pairState';
import { allowedKeys } from './allowedKeys';

test("today's selection alone leaves out what is adult, and what either of the two has refused last", () => {
  const queue = [
    ...collectionMaterials('daily-mood').slice(0, 2),
    ...collectionMaterials('hot-play').slice(0, 1),
  ].map(materialItem);
  const [refused, forgiven] = queue.map(({ key }) => key);
  const said = (key: string | undefined, person: 'me' | 'partner', choice: 'repeat' | 'different') =>
    ({
      proposalId: 'p',
      materialKey: `${key}:`,
      person,
      choice,
      at: 1,
    }) satisfies PairState['moodFeedback'][0];
  const state = pairState({
    moodFeedback: [
      said(refused, 'partner', 'different'),
      said(refused, 'me', 'repeat'),
      said(forgiven, 'me', 'different'),
      said(forgiven, 'me', 'repeat'),
    ],
  });
  expect([...allowedKeys(state, { section: 'spark' }, queue)]).toEqual([forgiven]);
  expect(allowedKeys(state, { section: 'collection' }, queue).size).toBe(3);
});

test('whoever has hidden 18+ comes by no such game', () => {
  const state = pairState({ profileAges: { me: 'adult', partner: 'adult' } });
  const games = sectionItems(state, 'games');
  const { activitySpark: spark } = state;
  const hidden = { ...state, activitySpark: { ...spark, adult: { ...spark.adult, me: 'blocked' as const } } };
  const left = ({ key }: { key: string }) => !allowedKeys(hidden, { section: 'games' }, games).has(key);
  expect(games.filter(left).map(({ key }) => key)).toEqual(['game:wish-cards-dark-1']);
  expect(allowedKeys(state, { section: 'games' }, games).size).toBe(games.length);
});

test('a card for men is not dealt to a woman', () => {
  const queue = catalogueMaterials.filter(({ respondentGender }) => respondentGender).map(materialItem);
  const dealt = (gender: string) => allowedKeys(pairState(), { section: 'collection' }, queue, gender).size;
  expect([dealt('female'), dealt('male')]).toEqual([0, 1]);
});
