import { collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import { catalogueSeries } from '@/domain/catalogue/series';
import { materialItem } from '@/features/activities/browse/browseItems';
import type { TripletPlan } from '@/features/activities/browse/tripletPlan';
import { pairState } from '@/store/testing/pairState';
import { continueTriplet, dealCards } from './dealing';
import { deckView } from './deckView';
import { canLeaveSeriesForward, plannedSessionId, seriesBrowsePlan } from './seriesBrowsePlan';
import { answeredSession } from './testing/answeredSession';

const collectionId = 'collection-15';
const series = catalogueSeries.find(
  (each) => each.collectionId === collectionId,
) as (typeof catalogueSeries)[0];
const all = collectionMaterials(collectionId).map(materialItem);
const members = series.materialIds.flatMap((id) => all.find((item) => item.id === id) ?? []);
const other = all.find((item) => !members.includes(item)) as (typeof all)[0];

const answering = (plan: TripletPlan, count: number) =>
  pairState({
    scenarioSessions: series.materialIds
      .slice(0, count)
      .map((id) => answeredSession({ id, prompt: '' }, 1, { id: plannedSessionId(plan, id, 'me') })),
  });

test('retired series give no plan', () => expect(seriesBrowsePlan(all)).toBeUndefined());

describe('with a live series', () => {
  beforeEach(() => jest.replaceProperty(series, 'retired', false));
  afterEach(() => jest.restoreAllMocks());
  const scattered = () =>
    seriesBrowsePlan([...members.slice(-1), other, ...members.slice(0, -1)]) as TripletPlan;

  test('its cards come together and in their order, if all are there, and only they get its sessions', () => {
    expect(seriesBrowsePlan(members.slice(1))).toBeUndefined();
    const plan = scattered();
    expect(plan.items).toEqual([...members, other]);
    expect(plannedSessionId(plan, series.materialIds[1] ?? '', 'me')).toContain(
      `three:${series.id}:${plan.day}:0:1`,
    );
    expect(plannedSessionId(plan, other.id, 'me')).toBeUndefined();
  });

  test.each([
    [0, 1, true],
    [1, 0, true],
    [1, 1, false],
    [members.length, members.length - 1, true],
  ])('with %i answered, on from card %i: %s', (count, position, allowed) => {
    const plan = scattered();
    expect(canLeaveSeriesForward(answering(plan, count), plan, position, position + 1)).toBe(allowed);
  });

  test('a finished one at the end of the deck leads into the next round', () => {
    const dealt = dealCards(pairState(), { section: 'collection', collectionId });
    const plan = { ...(dealt.plan as TripletPlan), batches: [series], items: members };
    const deal = { ...dealt, plan, queue: members, cursor: members.length - 1 };
    const keys = new Set(members.map(({ key }) => key));
    const offers = (count: number) =>
      deckView(answering(plan, count), deal, keys, { started: true, categoryIntro: false }).offersRound;
    expect([offers(1), offers(members.length)]).toEqual([false, true]);
    const next = continueTriplet(pairState(), deal, deal.cursor);
    expect([next.plan?.round, next.cursor, next.queue.length]).toEqual([1, 0, all.length]);
  });
});
