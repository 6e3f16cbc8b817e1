import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import { browseItemAudienceAllowed, isAdultBrowseItem } from '@/features/activities/browse/browseAccess';
import type { BrowseItem } from '@/features/activities/browse/browseItems';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { topicItems } from '@/features/activities/browse/browseTopics';

/** The keys of those cards of a queue that may show now. The other cards stay in the queue, but are passed over. */
export function allowedKeys(
  state: PairState,
  { section, topic = '' }: QueueRequest,
  queue: readonly BrowseItem[],
  gender?: string | null,
): Set<string> {
  let items = queue.filter((item) => browseItemAudienceAllowed(item, gender));
  if (section === 'topics') {
    const listed = new Set(topicItems(state, topic, true).map(({ key }) => key));
    items = items.filter(({ key }) => listed.has(key));
  } else if (section === 'spark' || section === 'games') {
    const adult = adultActivityAllowed(state);
    items = items.filter((item) => adult || !isAdultBrowseItem(item, state));
  }
  if (section === 'spark') {
    const refused = refusedMaterials(state);
    items = items.filter(({ key }) => !refused.has(`${key}:`));
  }
  return new Set(items.map(({ key }) => key));
}

/** The materials for which either partner has last said that they want something else. */
function refusedMaterials({ moodFeedback }: PairState): Set<string> {
  const lastWords = new Map(moodFeedback.map((entry) => [`${entry.person}:${entry.materialKey}`, entry]));
  return new Set(
    [...lastWords.values()]
      .filter(({ choice }) => choice === 'different')
      .map(({ materialKey }) => materialKey),
  );
}
