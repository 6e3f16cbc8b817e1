import { catalogueCollection, catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { CatalogueCollection } from '@/domain/catalogue/types';
import type { PairState } from '@/domain/records/pairState';
import { needsAdultConsent } from '@/features/activities/browse/browseAccess';
import type { BrowseItem } from '@/features/activities/browse/browseItems';
import { type BrowseNavigation, browseNavigation } from '@/features/activities/browse/browseNavigation';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { activityTopic } from '@/features/activities/browse/browseTopics';
import { sparkIntroDescription, sparkIntroTitle } from '@/features/catalogue/intro/categoryIntros';
import { type Deal, renderKey } from './dealing';
import { seriesAt } from './seriesBrowsePlan';

export type CollectionIntro = { title: string; description?: string; category?: string };

/** What the activity browser shows now. `deckView` works it out from the `Deal`, which holds the queue of cards. */
export type DeckView = BrowseNavigation & {
  card?: BrowseItem;
  /** All cards of the queue that may be shown, in the order of the queue. */
  cards: BrowseItem[];
  /** The collection that was opened, or else the one that the current card belongs to. */
  collection?: CatalogueCollection;
  topicTitle?: string;
  /** The introduction that lies on top of the cards until the person starts. */
  intro?: CollectionIntro;
  /** The current card is an adult one that the person may not see. In its place they read that 18+ is switched off. */
  gate: boolean;
  /** The cards that stay mounted: the current one, and those that the person has visited. */
  held: BrowseItem[];
  series: ReturnType<typeof seriesAt>;
  /** The current card is the last one, and its whole series is answered. A button offers another round. */
  offersRound: boolean;
};

/** Whether the activity browser hides adult cards in this section. In others, the screen of each card does so. */
export const isAdultGated = ({ section }: QueueRequest): boolean =>
  section === 'spark' || section === 'topics' || section === 'collection';

/** Whether the activity browser hides this card because it is for adults. Then nothing of the card is drawn. */
export const isClosed = (state: PairState, request: QueueRequest, item: BrowseItem | undefined): boolean =>
  item !== undefined && isAdultGated(request) && needsAdultConsent(state, item);

export const writtenGame = ({ customGames }: PairState, { collectionId }: QueueRequest) =>
  customGames.find(({ id }) => id === collectionId);

type Stage = { started: boolean; categoryIntro: boolean };

export function deckView(state: PairState, deal: Deal, allowed: ReadonlySet<string>, stage: Stage): DeckView {
  const { request, queue } = deal;
  const navigation = browseNavigation(queue, deal.cursor, allowed);
  const card = queue[navigation.position];
  const material = card?.kind === 'game' ? catalogueMaterial(card.id) : undefined;
  const collection = catalogueCollection(request.collectionId) ?? catalogueCollection(material?.collectionId);

  const closed = isClosed(state, request, card);
  const intro = stage.started ? undefined : introOf(state, request, closed, collection);

  const held = new Map([...deal.visited].filter(([, { key }]) => allowed.has(key)));
  if (card) held.set(renderKey(card), card);

  const series = seriesAt(state, deal.plan, navigation.position);
  const seriesDone = series?.end === navigation.position + 1 && series.completed.every(Boolean);
  return {
    ...navigation,
    card,
    cards: queue.filter(({ key }) => allowed.has(key)),
    collection,
    topicTitle: request.section === 'topics' ? activityTopic(request.topic)?.title : undefined,
    intro,
    gate: closed && !intro && !stage.categoryIntro,
    held: [...held.values()],
    series,
    offersRound: seriesDone && navigation.next === undefined && !intro && !stage.categoryIntro,
  };
}

function introOf(
  state: PairState,
  request: QueueRequest,
  closed: boolean,
  inFocus: CatalogueCollection | undefined,
): CollectionIntro | undefined {
  if (request.section === 'spark') {
    return { title: sparkIntroTitle, description: sparkIntroDescription, category: 'discover' };
  }
  const named = catalogueCollection(request.collectionId) ?? writtenGame(state, request);
  if (!named || closed) return undefined;
  return { title: named.title || 'Подборка', description: named.description, category: inFocus?.title };
}
