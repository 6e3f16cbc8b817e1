/*
 * Checks how the questionnaires of two partners turn into a weight for an activity, and the two
 * context texts by which a stored deck notices a change. The cases put an invented activity into
 * the catalogue for the length of one callback, build a pair with just the fields that the
 * weighing reads, and compare the result. Weights are powers of two: each point of score doubles
 * or halves the chance, within 4 points either way.
 */
import { catalogueMaterial, withCatalogueUpdate } from '@/domain/catalogue/liveCatalogue';
import type { CatalogueMaterial, IndexedMaterial, RecommendationTags } from '@/domain/catalogue/types';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import {
  nuanceCatalogueContext,
  nuanceMaterialSignals,
  nuanceRecommendationWeight,
  nuancesRecommendationContext,
} from './questionnaireWeights';

const now = new Date(2024, 4, 10, 12).getTime();

/** Does the work with one more activity in the catalogue. */
function withMaterial<Result>(
  material: Partial<CatalogueMaterial>,
  work: (material: IndexedMaterial) => Result,
  tags: RecommendationTags = { primary: 'novelty' },
): Result {
  // The fields of a case come last, so they win over these defaults. By default it counts as a
  // conversation, as its format is `text` and it is neither a date nor one-way.
  const added = { prompt: 'Сделайте это', format: 'text', adult: false, ...material } as CatalogueMaterial;
  // The update holds only while the callback runs, so the activity has to be looked up inside it.
  return withCatalogueUpdate(
    {
      version: 1,
      materials: [{ id: 'added', collection_id: 'daily-mood', material: added }],
      collections: [{ id: 'daily-mood', recommendationTags: tags }],
    },
    () => work(catalogueMaterial('added') as IndexedMaterial),
  );
}

/**
 * Each argument lists the choices for one question, separated by spaces. Splitting an empty string
 * gives one empty choice, which the filter drops. A questionnaire counts only with version 1 and
 * an answer to every question.
 */
const nuances = (support: string, avoid = '', together = '') => ({
  version: 1,
  revision: 'r',
  updatedAt: 1,
  answers: [support, avoid, together].map((choices) => ({
    choices: choices.split(' ').filter(Boolean),
    text: 'да',
  })),
});

const state = (personalNuances: object, moods: Partial<PairState['moods']> = {}) =>
  ({
    activePerson: 'me',
    personalNuances,
    moods: { me: null, partner: null, ...moods },
  }) as unknown as PairState;

/**
 * There is no `need` here, which matters for `space`: that choice lowers the score only while the
 * mood names no need.
 */
const anxious: MoodRecord = { value: 'Тревожно', at: now };
const hugs = { selectionProfile: { intents: ['hugs' as const] } };

// A fitting kind of support gives 3 points, so 2 ** 3 = 8. The demanding activity loses 3 for
// `insistence`, 2 for `questions` and 2 for `space`; -7 is cut to -4, which gives 0.0625. Joint
// pleasure gives 1 point for one person but 3 for both, hence 2 and 8.
test.each<[string, PairState, Partial<CatalogueMaterial>, number]>([
  ['what helps, on a bad day', state({ me: nuances('hugs') }, { me: anxious }), hugs, 8],
  [
    'the same on any other day',
    state({ me: nuances('hugs') }, { me: { ...anxious, at: now - 864e5 } }),
    hugs,
    1,
  ],
  ['what only gets in the way', state({ me: nuances('hugs', 'touch') }, { me: anxious }), hugs, 0.125],
  [
    'what a person does alone for the other',
    state({ me: nuances('hugs') }, { me: anxious }),
    { ...hugs, interaction: 'one-way' },
    1,
  ],
  [
    'a demanding activity for who wants to be left in peace',
    state({ me: nuances('space', 'insistence questions') }, { me: anxious }),
    { selectionProfile: { energy: 2, intents: ['hugs'] } },
    0.0625,
  ],
  [
    'what one loves doing together',
    state({ me: nuances('help', '', 'novelty sex') }),
    { selectionProfile: { intents: ['novelty'] } },
    2,
  ],
  [
    'what both love doing together',
    state({ me: nuances('help', '', 'novelty'), partner: nuances('help', '', 'rest novelty') }),
    { selectionProfile: { intents: ['novelty'] } },
    8,
  ],
  ['without an own questionnaire', state({ partner: nuances('help', '', 'novelty') }), {}, 1],
])('%s', (_, pair, material, weight) => {
  // Powers of two are exact as floating-point numbers, so `toBe` needs no tolerance.
  expect(withMaterial(material, (added) => nuanceRecommendationWeight(pair, added, now))).toBe(weight);
});

test('an activity without intents of its own gets them from its place', () => {
  const methods = (material: Partial<CatalogueMaterial>, tags: RecommendationTags) =>
    withMaterial(material, (added) => [...nuanceMaterialSignals(added).methods], tags);
  expect(methods({}, { primary: 'play' })).toEqual(['humor']);
  expect(methods({}, { primary: 'support' })).toEqual(['listening']);
  expect(methods({ interaction: 'one-way' }, { primary: 'support' })).toEqual([]);
  // A set keeps the order of insertion, so this also fixes that `outdoors` is added before
  // `novelty`.
  expect(methods({ date: true, selectionProfile: { home: false, adventure: true } }, {})).toEqual([
    'outdoors',
    'novelty',
  ]);
  // Intents of its own switch the fallback off, so `play` adds no `humor` here.
  expect(methods(hugs, { primary: 'play' })).toEqual(['hugs']);
});

test('a changed text loses what was known about the old one', () => {
  const id = 'content-collection-34-20';
  const methods = () => [...nuanceMaterialSignals(catalogueMaterial(id) as IndexedMaterial).methods];
  expect(methods()).toContain('words');
  const update = { version: 1, materials: [{ id, material: { prompt: 'Другой вопрос' } }] };
  // `methods` looks the activity up on each call, so here it gets the one with the new prompt.
  expect(withCatalogueUpdate(update, methods)).not.toContain('words');
});

test('the context follows the catalogue and the choices, not the own words', () => {
  const context = nuanceCatalogueContext();
  expect(context).toMatch(/^nuances-v1:\d+$/);
  expect(withMaterial({}, nuanceCatalogueContext)).not.toBe(context);
  // Only the fingerprint of the latest list is remembered, so this one is worked out again and
  // must still give the same text.
  expect(nuanceCatalogueContext()).toBe(context);

  const me = nuances('words hugs');
  expect(nuancesRecommendationContext(state({ me }))).toEqual([[['hugs', 'words'], [], []], null]);
  // Version 2 makes the active person's questionnaire unusable, and then the partner's valid one
  // is left out too.
  expect(nuancesRecommendationContext(state({ me: { ...me, version: 2 }, partner: me }))).toEqual([
    null,
    null,
  ]);
});
