import { serverNow } from '@/domain/base/clocks';
import {
  prepareRecommendationDeck,
  type RecommendationDeck,
} from '@/domain/recommendation/recommendationDeck';
import type { PairState } from '@/domain/records/pairState';
import { activityItems, type BrowseItem } from '@/features/activities/browse/browseItems';
import { browseQueue, type QueueRequest } from '@/features/activities/browse/browseQueue';
import {
  activityTripletPlan,
  type TripletPlan,
  tripletPosition,
} from '@/features/activities/browse/tripletPlan';
import { begunAnswers, readDeviceJson, withSeenHere } from '@/host/device/deviceValues';
import type { DeviceValues } from '@/store/storeContext';
import { collectionBrowseOrder, halfTyped } from './collectionBrowseOrder';
import { itemId } from './itemTexts';
import { seriesBrowsePlan } from './seriesBrowsePlan';

export const STORED_DECK = 'recommendation-deck';

/** The cards of the activity browser. They are dealt once for each `request`, so that none change under the finger. */
export type Deal = {
  request: QueueRequest;
  queue: BrowseItem[];
  /** The place in `queue` to which the person has moved. If its card is hidden, `browseNavigation` finds another. */
  cursor: number;
  /** The cards that the person has visited, by `renderKey`. They stay mounted, so each looks as the person left it. */
  visited: ReadonlyMap<string, BrowseItem>;
  plan?: TripletPlan;
  /** The cards selected for today, only in the section "spark". The device keeps them for the next opening. */
  recommendation?: RecommendationDeck;
};

export function renderKey(item: BrowseItem | undefined): string {
  if (!item) return 'empty';
  return item.kind === 'question' ? `0:${item.key}` : item.key;
}

/** Whether a whole collection is asked for, and not one of its cards. */
export const opensCollection = ({ section, startKey }: QueueRequest): boolean =>
  section === 'collection' && !startKey;

type Kept = Pick<DeviceValues, 'get'>;
const nothingKept: Kept = { get: () => null };

/** @param kept the values on this device: the cards selected for today, half-typed answers, and cards seen lately */
export function dealCards(shown: PairState, request: QueueRequest, kept: Kept = nothingKept): Deal {
  const state = withSeenHere(shown, kept);
  const fresh = { request, queue: [], cursor: 0, visited: new Map() };
  if (request.section === 'spark') {
    return withRecommendation(
      state,
      fresh,
      prepareRecommendationDeck(state, readDeviceJson(kept.get(STORED_DECK))),
      kept,
    );
  }
  const queue = browseQueue(state, request);
  if (!opensCollection(request)) {
    const plan = seriesBrowsePlan(queue);
    return { ...fresh, plan, queue: plan?.items ?? queue };
  }
  const series = activityTripletPlan(state, request.collectionId ?? '') ?? seriesBrowsePlan(queue);
  const { plan, items } = collectionBrowseOrder(
    state,
    series,
    queue,
    undefined,
    undefined,
    begunAnswers(kept),
  );
  return { ...fresh, plan, queue: items };
}

export function withRecommendation(
  state: PairState,
  deal: Deal,
  drawn: RecommendationDeck,
  kept: Kept,
): Deal {
  const items = new Map(activityItems(state).map((item) => [item.key, item]));
  const isBegun = halfTyped(state, begunAnswers(kept));
  const { cursor, viewed } = drawn;
  // The cards up to the current one keep their places, so that nothing changes under the person's finger.
  const seen = drawn.queue.slice(0, viewed.length ? cursor + 1 : 0);
  // Cards with half-typed answers come next. They are looked for in `viewed` as well, since `drawn.queue` may lack
  // cards that the person has seen already.
  const first = [...drawn.queue, ...viewed].filter((key) => {
    const item = items.get(key);
    return item && isBegun(itemId(item));
  });
  const recommendation = { ...drawn, queue: [...new Set([...seen, ...first, ...drawn.queue])] };
  const queue = recommendation.queue.flatMap((key) => items.get(key) ?? []);
  return { ...deal, recommendation, queue, cursor };
}

export function movedTo(deal: Deal, position: number, target: number): Deal {
  const { queue, recommendation } = deal;
  const cursor = Math.max(0, Math.min(queue.length, target));
  const visited = new Map(deal.visited);
  for (const item of [queue[position], queue[cursor]]) if (item) visited.set(renderKey(item), item);
  return { ...deal, cursor, visited, recommendation: recommendation && { ...recommendation, cursor } };
}

/**
 * Notes in `recommendation` that a card has been shown. The cursor moves on to that card, since
 * `updateRecommendationDeck` may replace the cards after the cursor.
 */
export function withViewed(deal: Deal, key: string): Deal {
  const { recommendation } = deal;
  if (!recommendation) return deal;
  const cursor = Math.max(recommendation.cursor, recommendation.queue.indexOf(key));
  const known = recommendation.viewed.includes(key);
  if (known && cursor === recommendation.cursor) return deal;
  const viewed = known ? recommendation.viewed : [...recommendation.viewed, key];
  return { ...deal, recommendation: { ...recommendation, cursor, viewed } };
}

/** Notes in `recommendation` that the person has begun to answer the current card. */
export function withBegun(deal: Deal): Deal {
  const { recommendation } = deal;
  const begun = recommendation?.queue[recommendation.cursor];
  if (!recommendation || recommendation.begun === begun) return deal;
  return { ...deal, recommendation: { ...recommendation, begun } };
}

/** Moves on to the next series of cards. After the last one, it begins the next round of the collection. */
export function continueTriplet(state: PairState, deal: Deal, position: number): Deal {
  if (!deal.plan) return deal;
  const end = tripletPosition(deal.plan, position)?.end;
  if (end !== undefined && end < deal.queue.length) return { ...deal, cursor: end };
  const plan = activityTripletPlan(state, deal.plan.collectionId, serverNow(), deal.plan.round + 1);
  return plan ? { ...deal, plan, queue: plan.items, cursor: 0, visited: new Map() } : deal;
}
