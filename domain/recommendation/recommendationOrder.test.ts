/*
 * Runs `recommendationOrder` on hand-made pair states and checks both the order of the keys and
 * how many random numbers it takes. Most tests replace the catalogue with eight activities, `a1`
 * to `d2`, so that a whole order can be written out as one string. The random source is either a
 * constant, which makes each pick predictable, or a seeded generator, where two orders are
 * compared or many are counted. The order has to be computed inside the callback of
 * `inSmallCatalogue`, because the small catalogue is in place for that call.
 */
import { authoredCatalogue } from '@/domain/catalogue/data';
import { withCatalogueUpdate } from '@/domain/catalogue/liveCatalogue';
import type { RecommendationTags, SelectionProfile } from '@/domain/catalogue/types';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { type OrderOptions, recommendationOrder } from './recommendationOrder';

/**
 * Read once and used both as the time of the moods and as the `now` of the order, so a run that
 * passes midnight still finds them to be today's.
 */
const now = Date.now();

const fresh = {
  activePerson: 'me',
  personalNuances: {},
  aiPreferences: {},
  activitySpark: { adult: { me: 'allowed', partner: 'allowed' }, recent: {} },
  moods: {},
  moodFeedback: [],
  sharedEvents: [],
  scenarioSessions: [],
  dateSessions: [],
  tableGames: [],
  guessGames: [],
} as unknown as PairState;

const mood = (value: string, need?: string, care?: string) => ({ value, need, care, at: now }) as MoodRecord;
const feeling = (me: MoodRecord | null, partner: MoodRecord | null = null) => ({
  ...fresh,
  moods: { me, partner },
});

const collections = ['daily-mood', 'check-in-day', 'check-in-stories', 'daily-wants'];

/** Four collections with the given tags, and two activities in each: a1, a2, b1 … Everything else is hidden. */
function inSmallCatalogue<Result>(
  tags: (RecommendationTags | undefined)[],
  work: () => Result,
  profiles: Record<string, Partial<SelectionProfile>> = {},
): Result {
  // With these hidden, the remaining collections have no activities to offer and drop out of the
  // draw, so the counts depend on the eight added ones alone.
  const hidden = authoredCatalogue.materials.map(({ id }) => ({ id, material: {}, hidden: true }));
  const added = collections.flatMap((collection_id, index) =>
    [1, 2].map((number) => {
      const id = `${'abcd'[index]}${number}`;
      const selectionProfile = profiles[id] ?? {};
      // The id doubles as the prompt, so no two activities share a text and none is moved to the
      // end as a repetition.
      const material = { prompt: id, format: 'text' as const, adult: false, selectionProfile };
      return { id, collection_id, material };
    }),
  );
  const update = {
    version: 1,
    materials: [...hidden, ...added],
    collections: collections.map((id, index) => ({ id, recommendationTags: tags[index] ?? {} })),
  };
  return withCatalogueUpdate(update, work);
}

/** The order without the prefix of its keys, and how many numbers it took. */
function order(state: PairState, random: () => number, options?: OrderOptions): [string, number] {
  const draw = jest.fn(random);
  const keys = recommendationOrder(state, now, draw, options);
  return [keys.map((key) => key.replace('game:', '')).join(' '), draw.mock.calls.length];
}

const tags: RecommendationTags[] = [
  { primary: 'talk', secondary: 'play' },
  { primary: 'talk' },
  { primary: 'play' },
  { primary: 'novelty', secondary: 'talk' },
];

test('the numbers drawn, and what they decide', () => {
  const first = () => 0;
  // In the first case talk comes before play, which leaves the collections a and b: 4 activities ×
  // 2 numbers + 3 for the bag = 11. A single need fills the bag too, without using it: 2 × 2 + 3 =
  // 7. Without a need there is no bag: 8 × 2 = 16.
  const cases: [string, PairState, OrderOptions, [string, number]][] = [
    // Two numbers are drawn for each activity, and three to fill the bag that mixes in other collections.
    ['both needs', feeling(mood('Норм', 'talk'), mood('Норм', 'play')), {}, ['a1 a2 b1 b2', 11]],
    ['one need', feeling(mood('Норм', 'play')), {}, ['c1 c2', 7]],
    ['swapped', feeling(mood('Норм', 'talk'), mood('Норм', 'play')), { swapped: true }, ['c1 c2', 7]],
    ['no need', feeling(mood('Норм')), {}, ['a1 a2 b1 b2 c1 c2 d1 d2', 16]],
    ['wants to be alone', feeling(mood('Норм', 'space')), {}, ['', 0]],
  ];
  for (const [name, state, options, expected] of cases) {
    const found = inSmallCatalogue(tags, () => order(state, first, { ...options, strict: true }));
    // The name stands on both sides so that a failure shows which case it was.
    expect([name, ...found]).toEqual([name, ...expected]);
  }
  // Seven numbers shuffle the eight that are left.
  expect(inSmallCatalogue(tags, () => order(feeling(mood('Норм', 'space')), () => 0.999))).toEqual([
    'a1 a2 b1 b2 c1 c2 d1 d2',
    7,
  ]);
});

/** The generator by which two phones draw the same. */
const seeded = (seed: number) => {
  let value = seed;
  return () => {
    // `Math.imul` keeps the low 32 bits of the product and `>>> 0` makes the sum unsigned, so the
    // result below is at least 0 and less than 1.
    value = (Math.imul(value, 1664525) + 1013904223) >>> 0;
    return value / 2 ** 32;
  };
};

test('two phones with the same seed agree, whatever each of them knows about its owner', () => {
  const state = feeling(mood('Норм', 'talk'), mood('Грустно', 'play'));
  const partners = {
    ...state,
    activePerson: 'partner',
    activitySpark: { ...fresh.activitySpark, recent: { partner: [{ key: 'game:a1', at: 1 }] } },
  } as unknown as PairState;
  const draw = (pair: PairState, seed: number) =>
    recommendationOrder(pair, now, seeded(seed), { strict: true });
  // Two empty orders would also be equal, so this makes sure that there is something to compare.
  expect(draw(state, 5).length).toBeGreaterThan(20);
  expect(draw(partners, 5)).toEqual(draw(state, 5));
  expect(draw(state, 6)).not.toEqual(draw(state, 5));
});

test('what is left out, and what only comes last', () => {
  const profiles = { a1: { sexual: true }, b1: { energy: 3 as const } };
  const found = (state: PairState, options?: OrderOptions) =>
    inSmallCatalogue(
      [{ primary: 'talk' }, { primary: 'play' }],
      () => order(state, () => 0.999, options)[0],
      profiles,
    );

  // What doesn't suit the mood comes after what does.
  expect(found(feeling(mood('На нуле')), { strict: true })).toBe('d2 d1 c2 c1 b2 a2');
  // `a1` and `b1` don't suit the mood, so they are missing from the strict order and only follow
  // here.
  expect(found(feeling(mood('На нуле')))).toBe('d2 d1 c2 c1 b2 a2 a1 b1');

  const blocked = { ...fresh.activitySpark, adult: { me: 'blocked' } } as PairState['activitySpark'];
  const feedback = (person: string, id: string, choice: string) => ({
    person,
    materialKey: `game:${id}:`,
    choice,
  });
  // The last answer of each person counts: `b2` is offered again after "repeat", while the
  // partner's "repeat" doesn't undo my "different" for `b1`.
  const moodFeedback = [
    feedback('me', 'b1', 'different'),
    feedback('me', 'b2', 'different'),
    feedback('partner', 'b1', 'repeat'),
    feedback('me', 'b2', 'repeat'),
  ] as PairState['moodFeedback'];
  const picky = { ...feeling(mood('На нуле')), activitySpark: blocked, moodFeedback };
  // `a1` is missing because adult content is blocked, `b1` because it was rejected and `d1`
  // because of `without`. A key that isn't in the catalogue changes nothing.
  expect(found(picky, { without: ['game:d1', 'game:none'] })).toBe('d2 c2 c1 b2 a2');

  // First what answers the need, then what suits the mood, then the rest: each time the new before the seen.
  const seen = ['game:b2', 'game:a2', 'game:b1'];
  // `b2` has been seen but still leads, as the only activity that both answers the need and suits
  // the mood. `a2` suits the mood alone, so it closes the second group, behind the unseen `c1` to
  // `d2`.
  expect(found(feeling(mood('На нуле', 'play')), { seen })).toBe('b2 c1 c2 d1 d2 a2 a1 b1');
});

test('the questionnaires bring up what both love', () => {
  const questionnaire = {
    version: 1,
    answers: ['help', 'advice', 'play'].map((id) => ({ choices: [id], text: '' })),
  };
  const state = {
    ...fresh,
    personalNuances: { me: questionnaire, partner: questionnaire },
  } as unknown as PairState;
  const firsts = (personalize: boolean) =>
    inSmallCatalogue(tags, () => {
      // One generator runs through all 200 orders, and each call of `firsts` starts it anew, so
      // both counts are the same in every run.
      const random = seeded(1);
      const found = Array.from(
        { length: 200 },
        () => recommendationOrder(state, now, random, { personalize })[0],
      );
      return found.filter((key) => /^game:[ac]/.test(key ?? '')).length;
    });
  // Four collections of equal weight put a or c first in about 100 of 200 orders, which leaves
  // room for chance on both sides of the limits.
  expect(firsts(false)).toBeLessThan(130);
  expect(firsts(true)).toBeGreaterThan(160);
});

test('what the person has answered comes after all else, the longest ago first', () => {
  const answered = (id: string, at: number, by = 'me') => ({
    ...{ id, gameId: `single-question:${id}`, title: '', createdAt: at, index: 0 },
    ...{ cards: [{ id, prompt: id }], answers: { [id]: { [by]: 'Да' } }, activityKind: 'question' as const },
  });
  const scenarioSessions = [answered('c1', now - 1), answered('d2', now - 2), answered('a1', now, 'partner')];
  const state = { ...feeling(mood('Норм', 'play')), scenarioSessions };
  const found = (options: OrderOptions) => inSmallCatalogue(tags, () => order(state, () => 0.5, options)[0]);
  // `c1` answers the need but has been answered, so only `c2` is left to lead. `d2` was answered
  // before `c1` and precedes it. The partner's answer doesn't send `a1` to the end.
  expect(found({ personalize: true })).toMatch(/^c2 .* d2 c1$/);
  // Without `personalize`, answered activities stay in the draw.
  expect(found({ strict: true })).toMatch(/c1/);
});
