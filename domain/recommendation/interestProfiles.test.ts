/*
 * Checks how what a pair has done becomes interest profiles, and how those profiles steer the
 * weight of proposals and the policy for new activities. States start from `fresh`, get sessions,
 * games or moods on top, and go through `activityInterestProfiles` or a function built on it. The
 * added material exists only while `withMaterial` runs its callback, so profiles that need it are
 * computed inside. Expected shares follow from a reserve of 4 in the divisor and are rounded to
 * three places.
 */
import {
  catalogueMaterial,
  catalogueMaterials,
  materialAdult,
  withCatalogueUpdate,
} from '@/domain/catalogue/liveCatalogue';
import type { CatalogueMaterial, IndexedMaterial } from '@/domain/catalogue/types';
import type { AiPreferences } from '@/domain/records/ai';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { generationActivityInterests, generationDirectionPolicy } from './generationInterests';
import {
  activityInterestProfiles,
  activityInterestsContext,
  activityInterestWeight,
  materialInterestSignals,
} from './interestProfiles';

/**
 * The sources have no entry for answers, yet the history test expects a policy drawn from answers
 * when both people have this object.
 */
const consent: AiPreferences = {
  enabled: true,
  consentVersion: 1,
  sources: { chat: true, moments: true, notes: true, wishes: true },
};

/**
 * `activePerson` decides whether games on one phone count. The cast lets the object leave out the
 * rest of the pair's state.
 */
const fresh = {
  activePerson: 'me',
  aiPreferences: { me: consent, partner: consent },
  activitySpark: { adult: {}, recent: {} },
  moods: {},
  aiCards: [],
  sharedEvents: [],
  scenarioSessions: [],
  dateSessions: [],
  tableGames: [],
  guessGames: [],
} as unknown as PairState;

/** A question that both have answered. */
const session = (id: string, fields: Partial<ScenarioSession> = {}): ScenarioSession => ({
  id,
  gameId: 'added',
  title: '',
  createdAt: 1000,
  cards: [{ id: 'q', prompt: '' }],
  index: 0,
  answers: { q: { me: 'Да', partner: 'Нет' } },
  ...fields,
});

/**
 * Adds a material under the id that `session` uses as its `gameId`, so default sessions resolve to
 * it. The collection's two tags split each weight in half, and energy 2 becomes the effort key.
 */
const withMaterial = <Result>(work: () => Result, material: Partial<CatalogueMaterial> = {}) =>
  withCatalogueUpdate(
    {
      version: 1,
      materials: [
        {
          id: 'added',
          collection_id: 'daily-mood',
          material: {
            prompt: '?',
            format: 'text',
            adult: false,
            selectionProfile: { energy: 2 },
            ...material,
          },
        },
      ],
      collections: [{ id: 'daily-mood', recommendationTags: { primary: 'talk', secondary: 'play' } }],
    },
    work,
  );

const samples = (fields: Partial<PairState>) => {
  const { me, partner } = withMaterial(() => activityInterestProfiles({ ...fresh, ...fields }));
  return [me.samples, partner.samples];
};

test('one thing that a person has chosen', () => {
  const state = { ...fresh, scenarioSessions: [session('a', { invitedBy: 'me' })] };
  const { me, partner } = withMaterial(() => activityInterestProfiles(state));
  // An activity that the person invited to weighs 3 instead of 1, so collection and effort get 3 /
  // (4 + 3) = 0.429. Talk and play take 1.5 each: 1.5 / 7 = 0.214.
  expect(me).toMatchObject({
    samples: 1,
    directions: { talk: 0.214, play: 0.214 },
    collections: { 'daily-mood': 0.429 },
    effort: { 2: 0.429 },
    adult: 0,
  });
  // The partner only answered, so the weight is 1 and the share 1 / (4 + 1) = 0.2.
  expect(partner.collections).toEqual({ 'daily-mood': 0.2 });
});

// Each row changes the default session or its material and expects the samples of me and partner,
// in this order. With `gameId` 'own' no material is found, and the session's question category
// decides. That fallback is closed to a card with an AI id that `aiCards` no longer holds. A
// scenario counts only once `endedAt` is set, a text question as soon as it is answered.
test.each<[string, Partial<ScenarioSession>, Partial<CatalogueMaterial>, [number, number]]>([
  ['a question answered by both', {}, {}, [1, 1]],
  ['a question that one has answered', { answers: { q: { me: 'Да' } } }, {}, [0, 0]],
  ['a skipped one', { answers: { q: { me: 'Да', partner: 'Вопрос пропущен.' } } }, {}, [0, 0]],
  ['answers that are still closed', { revealAt: Date.now() + 60_000 }, {}, [0, 0]],
  ['a cancelled session', { cancelledAt: 5, endedAt: 5 }, {}, [0, 0]],
  ['the questionnaire', { gameId: 'my-nuances' }, {}, [0, 0]],
  ['an activity that goes on', {}, { format: 'scenario' }, [0, 0]],
  ['an activity that has ended', { endedAt: 5 }, { format: 'scenario' }, [1, 1]],
  ['what one did alone for the other', { interaction: 'one-way', organizer: 'partner' }, {}, [0, 1]],
  [
    "a question of the pair's own",
    { gameId: 'own', activityKind: 'question', questionCategory: 'humor' },
    {},
    [1, 1],
  ],
  [
    'a card that is gone',
    {
      gameId: 'own',
      cards: [{ id: 'ai-1', prompt: '' }],
      answers: { 'ai-1': { me: 'а', partner: 'б' } },
      activityKind: 'question',
      questionCategory: 'us',
    },
    {},
    [0, 0],
  ],
])('%s counts or not', (_, fields, material, expected) => {
  const state = { ...fresh, scenarioSessions: [session('a', fields)] };
  const { me, partner } = withMaterial(() => activityInterestProfiles(state), material);
  expect([me.samples, partner.samples]).toEqual(expected);
});

test('games count for those who played them', () => {
  const game = { id: 'g', gameId: 'truth-or-dare', owner: 'me', participants: ['me', 'partner'] };
  // The partner's only move is a skipped one, so their last move stays at time 0 and the game is
  // dropped for them.
  const moves = [
    { by: 'me', at: 5 },
    { by: 'partner', at: 6, skipped: true },
  ];
  const tableGames = (fields: object) => ({ tableGames: [{ ...game, ...fields }] }) as unknown as PairState;
  const played = { truth: { history: moves } };
  expect(samples(tableGames({ mode: 'two-devices', ...played }))).toEqual([1, 0]);
  // Rounds of tic-tac-toe name no player, so time 5 holds for both. The partner still gets 0,
  // because a game on one phone counts only for an owner who is also `activePerson`.
  expect(samples(tableGames({ mode: 'one-device', ticHistory: [{ at: 5 }] }))).toEqual([1, 0]);
  expect(samples(tableGames({ mode: 'one-device', owner: 'partner', ticHistory: [{ at: 5 }] }))).toEqual([
    0, 0,
  ]);
  expect(samples(tableGames({ mode: 'two-devices', detailsPending: true, ...played }))).toEqual([0, 0]);
});

test('only the newest twenty count', () => {
  // Creation times start at 1 because a participation at time 0 is dropped.
  const scenarioSessions = Array.from({ length: 25 }, (_, index) =>
    session(`${index}`, {
      gameId: 'own',
      activityKind: 'question',
      questionCategory: 'us',
      createdAt: index + 1,
    }),
  );
  const dateless = { ...fresh, scenarioSessions };
  // Twenty of the 25 count, each with weight 1: 20 / (4 + 20) = 0.833.
  expect(activityInterestProfiles(dateless).me).toMatchObject({ samples: 20, directions: { talk: 0.833 } });
  const newest = session('new', {
    gameId: 'own',
    activityKind: 'question',
    questionCategory: 'humor',
    createdAt: 99,
  });
  // The newest comes first while the others run from oldest to newest, so the limit has to follow
  // the dates and not the positions.
  const { directions } = activityInterestProfiles({
    ...fresh,
    scenarioSessions: [newest, ...scenarioSessions],
  }).me;
  // The newest takes one of the twenty places and pushes out a talk question: 1 / 24 = 0.042 and
  // 19 / 24 = 0.792.
  expect(directions).toEqual({ play: 0.042, talk: 0.792 });
});

test('similar activities weigh more, and without a history all weigh the same', () => {
  const none = activityInterestProfiles(fresh);
  // Only the direction share is filled, so the affinity is 0.6 times `talk`; collections, methods
  // and effort add 0.
  const like = (talk: number) => ({ ...none.me, samples: 1, directions: { talk } });
  const signals = { directions: ['talk', 'play'] as const, methods: [], effort: 1, adult: false };
  expect(activityInterestWeight(none, signals)).toBe(1);
  // The partner has no samples and stays out of the mean. Affinity is 0.6 × 0.5 = 0.3, and with an
  // exploration share of 0.25 the weight is 0.25 + 0.75 × (1 + 3 × 0.3) = 1.675.
  expect(activityInterestWeight({ ...none, me: like(0.5) }, signals)).toBeCloseTo(1.675);
  // With a sample of their own, the partner's affinity of 0 halves the mean to 0.15: 0.25 + 0.75 ×
  // 1.45 = 1.3375.
  expect(activityInterestWeight({ partner: like(0), me: like(0.5) }, signals)).toBeCloseTo(1.3375);
});

test('the context is a text that changes with the history', () => {
  // For each person: samples, the shares of the six directions in the order of
  // `recommendationTags` with zeros filled in, then collections, methods, effort and adult.
  expect(activityInterestsContext(fresh)).toBe('[[0,[0,0,0,0,0,0],{},{},{},0],[0,[0,0,0,0,0,0],{},{},{},0]]');
  const played = { ...fresh, scenarioSessions: [session('a')] };
  expect(withMaterial(() => activityInterestsContext(played))).toContain('{"daily-mood":0.2}');
});

test('an activity without a tagged collection goes by its kind of question', () => {
  // Without `recommendationTags` on the collection no direction is gathered, so the question
  // category decides, and plans maps to novelty.
  const update = { version: 1, materials: [], collections: [{ id: 'daily-mood' }] };
  const directions = withCatalogueUpdate(update, () => {
    const material = { ...(catalogueMaterial('content-check-in-come-here-05') as IndexedMaterial) };
    return materialInterestSignals({ ...material, collectionIds: ['daily-mood'], questionCategory: 'plans' })
      .directions;
  });
  expect(directions).toEqual(['novelty']);
});

test('what new activities are made for: the needs of today, or else the history', () => {
  const mood = (need: string): MoodRecord => ({ value: 'Норм', need, at: Date.now() });
  const today = (me: string, partner: string) => ({
    ...fresh,
    moods: { me: mood(me), partner: mood(partner) },
  });
  // Warmth brings its neighbours talk and flirt; play isn't among them and is appended as the
  // secondary need.
  expect(generationDirectionPolicy(today('play', 'warmth'))).toEqual({
    primary: 'warmth',
    secondary: 'play',
    reason: 'today',
    allowed: ['warmth', 'talk', 'flirt', 'play'],
  });
  // These two needs give no match, so the policy falls back to the history.
  expect(generationDirectionPolicy(today('play', 'space'))).toMatchObject({ reason: 'history' });

  // Three samples are the fewest with which a profile may shape the policy.
  const scenarioSessions = ['a', 'b', 'c'].map((id) => session(id));
  const interests = (aiPreferences: Partial<Record<Person, AiPreferences>>) =>
    withMaterial(() => generationActivityInterests({ ...fresh, scenarioSessions, aiPreferences }));
  // Each person has 3 / (4 + 3) = 0.429 for the collection, and equal shares for talk and play.
  // The stable sort leaves that tie in the order of `recommendationTags`. Play is already a
  // neighbour of talk, so `allowed` doesn't repeat it.
  expect(interests(fresh.aiPreferences)).toMatchObject({
    me: { collections: [{ title: 'Какой настрой?', weight: 0.429 }] },
    directionPolicy: { primary: 'talk', secondary: 'play', allowed: ['talk', 'play', 'novelty'] },
  });
  // Without the partner's preferences neither profile may inform the policy, although both have
  // enough samples.
  expect(interests({ me: consent }).directionPolicy.primary).toBeUndefined();

  // Activities made from these interests reach both partners, so the interests name no collection for adults.
  const adult = catalogueMaterials.find(materialAdult)?.id ?? '';
  const played = scenarioSessions.map((session) => ({ ...session, gameId: adult }));
  // Shows that the history did count, so the empty collections below aren't due to a lack of
  // samples.
  expect(activityInterestProfiles({ ...fresh, scenarioSessions: played }).me.adult).toBeGreaterThan(0);
  expect(generationActivityInterests({ ...fresh, scenarioSessions: played }).me.collections).toEqual([]);
});
