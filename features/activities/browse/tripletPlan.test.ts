/*
 * Checks how a collection is divided into batches, where a person goes on after a break, and when
 * the introduction to series shows. The plans are made from the real catalogue, with sessions
 * built by `answered`. A session's id carries its batch, day and round, and from these the plan
 * finds the run to go on with.
 */
import { skippedAnswer } from '@/domain/activities/answers';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterials, collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import { catalogueSeries } from '@/domain/catalogue/series';
import type { ScenarioSession } from '@/domain/records/sessions';
import { randomBatches, type TripletBatch } from './tripletBatches';
import { readTripletIntro, seenTripletIntro, shouldShowTripletIntro } from './tripletIntro';
import { activityTripletPlan, type TripletPlan, tripletPosition, tripletResumeCursor } from './tripletPlan';
import { type Answering, tripleSessionId } from './tripletSessions';

const now = Date.UTC(2026, 2, 10, 12);
const today = dayStamp(now);
const collection = 'collection-15';
const having = (...scenarioSessions: ScenarioSession[]): Answering => ({
  activePerson: 'me',
  scenarioSessions,
});

/**
 * The id has to come from `tripleSessionId`, or the plan wouldn't recognise the session. The cast
 * allows leaving out the fields that these tests don't need.
 */
function answered(batch: TripletBatch, day: string, round: number, index: number, me = 'Да') {
  const id = tripleSessionId(batch, day, round, index, 'me');
  const cards = [{ id: 'card', prompt: 'Что?' }];
  return {
    id,
    gameId: '',
    title: '',
    createdAt: now,
    cards,
    index: 0,
    answers: { card: { me } },
  } as ScenarioSession;
}

test('a retired series gives no plan', () => {
  expect(activityTripletPlan(having(), collection, now)).toBeUndefined();
});

describe('with a live series', () => {
  const series = catalogueSeries.find(
    ({ collectionId }) => collectionId === collection,
  ) as (typeof catalogueSeries)[0];
  const plan = (state: Answering) => activityTripletPlan(state, collection, now) as TripletPlan;
  // The series is the same object that `tripletBatches.ts` filters by `retired`, so the change
  // reaches the plan and has to be undone after each test.
  beforeEach(() => jest.replaceProperty(series, 'retired', false));
  afterEach(() => jest.restoreAllMocks());

  test('the series comes first, then every other material alone', () => {
    const fresh = plan(having());
    expect(fresh).toMatchObject({ day: today, round: 0 });
    // As many items as materials: those of the series aren't repeated as single batches.
    expect(fresh.items).toHaveLength(collectionMaterials(collection).length);
    expect(tripletPosition(fresh, 2)).toMatchObject({ batch: { id: series.id }, index: 2, end: 3 });
    // The series takes the items 0 to 2, so item 3 is the first of the next batch, which has one
    // material and ends at 4.
    expect(tripletPosition(fresh, 3)).toMatchObject({ batchIndex: 1, index: 0, start: 3, end: 4 });
    expect(tripletPosition(fresh, fresh.items.length)).toBeUndefined();
  });

  test('an unfinished batch goes on in its own day and cut, at the first card without an answer', () => {
    const batches = randomBatches(collection, '2026-03-01', 2);
    const first = batches[0] as TripletBatch;
    // The second card was skipped, which doesn't count as an answer. The batch is therefore
    // unfinished, and the cursor stops at 1 and not at 2.
    const state = having(
      answered(first, '2026-03-01', 2, 0),
      answered(first, '2026-03-01', 2, 1, skippedAnswer),
    );
    expect(plan(state)).toMatchObject({ day: '2026-03-01', round: 2, batches });
    expect(tripletResumeCursor(state, plan(state))).toBe(1);
  });

  test('a finished batch keeps its round for the day only', () => {
    // All three cards have an answer, so no batch is left open. The round 4 then counts only if
    // its day is today; otherwise the plan begins at 0.
    const finished = (day: string) => having(...[0, 1, 2].map((index) => answered(series, day, 4, index)));
    expect(plan(finished(today)).round).toBe(4);
    expect(plan(finished('2026-03-01'))).toMatchObject({ day: today, round: 0 });
  });
});

test('random threes follow from collection, day and round', () => {
  const cut = (round: number) =>
    randomBatches(collection, today, round).flatMap(({ materialIds }) => materialIds);
  // The set shows that no material comes twice. What is left over after the last full three is
  // dropped: 14 materials would give 12.
  expect(new Set(cut(0)).size).toBe(3 * Math.floor(collectionMaterials(collection).length / 3));
  expect(cut(0)).toEqual(cut(0));
  expect(cut(1)).not.toEqual(cut(0));
  expect(randomBatches('dates-travel', today, 0)).toEqual([]);
});

test('only a one-way material has a session for each person', () => {
  const oneWay = catalogueMaterials.find(({ interaction }) => interaction === 'one-way');
  // The two ids differ by the material at each index, so a single batch can have both a shared
  // session and one for each person.
  const batch = { id: 'b', materialIds: ['other', oneWay?.id ?? ''] };
  expect([0, 1].map((index) => tripleSessionId(batch, '2026-03-10', 1, index, 'partner'))).toEqual([
    'three:b:2026-03-10:1:0',
    'three:b:2026-03-10:1:1:partner',
  ]);
});

test('the introduction shows once a day, three times in all, whatever was stored', () => {
  expect(readTripletIntro('{')).toEqual({ days: [], dismissed: false });
  const intro = readTripletIntro(
    '{"days":["2026-03-01","2026-3-2",7,"2026-03-01","2026-03-03"],"dismissed":1}',
  );
  // "2026-3-2" lacks the zeros, 7 isn't a text, and the repeated day counts once. A `dismissed` of
  // 1 isn't `true`, so the introduction stays on.
  expect(intro).toEqual({ days: ['2026-03-01', '2026-03-03'], dismissed: false });
  expect(shouldShowTripletIntro(intro, now)).toBe(true);
  expect(shouldShowTripletIntro(seenTripletIntro(readTripletIntro(), now), now)).toBe(false);
  // Months count from 0, so this is 1 April, a day not yet seen. Only the limit of three days
  // holds the introduction back here, whereas above it was the same day.
  expect(shouldShowTripletIntro(seenTripletIntro(intro, now), Date.UTC(2026, 3))).toBe(false);
});
