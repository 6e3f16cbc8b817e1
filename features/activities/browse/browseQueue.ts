import { serverNow } from '@/domain/base/clocks';
import { saidOnce } from '@/domain/catalogue/saidOnce';
import { type RandomSource, shuffled } from '@/domain/recommendation/randomDraws';
import type { PairState } from '@/domain/records/pairState';
import type { BrowseRequest } from '@/host/tabs/openRequests';
import { type BrowseItem, collectionItems, sectionItems } from './browseItems';
import { mixedItems, sparkItems } from './browseRanking';
import { topicItems } from './browseTopics';
import { activityTripletPlan } from './tripletPlan';

/** There are queues for more sections than the main screen opens. */
export type QueueRequest = Omit<BrowseRequest, 'section' | 'serial'> & { section: string };

/** The cards for a request in the order of dealing, the one that it names first. */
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
      // The adult ones stay in: the setting may change while the deck lives.
      return shuffled(topicItems(state, topic, true), random);
    case 'spark':
      return sparkItems(state, now, random);
    case 'mixed':
      return mixedItems(state, now, random);
    default:
      return shuffled(sectionItems(state, section, category), random);
  }
}
