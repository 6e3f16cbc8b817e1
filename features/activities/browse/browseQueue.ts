import { serverNow } from '@/domain/base/clocks';
import { saidOnce } from '@/domain/catalogue/saidOnce';
import { type RandomSource, shuffled } from '@/domain/recommendation/randomDraws';
import type { PairState } from '@/domain/records/pairState';
import type { BrowseRequest } from '@/host/tabs/openRequests';
import { type BrowseItem, collectionItems, sectionItems } from './browseItems';
import { mixedItems, sparkItems } from './browseRanking';
import { topicItems } from './browseTopics';
import { activityTripletPlan } from './tripletPlan';

/** Like `BrowseRequest`, but for any section, as there are also queues for sections that the main screen doesn't open. */
export type QueueRequest = Omit<BrowseRequest, 'section' | 'serial'> & { section: string };

/** The cards for a request, in the order in which they are shown. The card of its `startKey` comes first. */
export function browseQueue(
  state: PairState,
  request: QueueRequest,
  now: number = serverNow(),
  random: RandomSource = Math.random,
): BrowseItem[] {
  const queue = sectionQueue(state, request, now, random);
  const first = queue.find(({ key }) => key === request.startKey);
  return saidOnce(first ? [first, ...queue.filter((item) => item !== first)] : queue, (item) =>
    item.kind === 'game' ? item.id : undefined,
  );
}

function sectionQueue(
  state: PairState,
  { section, startKey, category, topic = '', collectionId = '' }: QueueRequest,
  now: number,
  random: RandomSource,
): BrowseItem[] {
  switch (section) {
    case 'collection': {
      const plan = startKey ? undefined : activityTripletPlan(state, collectionId, now);
      return plan?.items ?? shuffled(collectionItems(state, collectionId), random);
    }
    case 'topics':
      // Includes the cards for adults, since the person can turn them on in the profile while the deck is open.
      return shuffled(topicItems(state, topic, true), random);
    case 'spark':
      return sparkItems(state, now, random);
    case 'mixed':
      return mixedItems(state, now, random);
    default:
      return shuffled(sectionItems(state, section, category), random);
  }
}
