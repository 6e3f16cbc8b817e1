import type { PairState } from '@/domain/records/pairState';
import type { BrowseItem } from '@/features/activities/browse/browseItems';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { activityCardPreview } from './activityCardPreview';
import type { Deal } from './dealing';
import { type DeckView, isClosed } from './deckView';
import { itemTitle } from './itemTexts';
import { canLeaveSeriesForward } from './seriesBrowsePlan';

/** The functions that move the deck, and what keeps it from moving. */
export type DeckControls = Required<
  Pick<CardNavigation, 'previous' | 'next' | 'chooseCollection' | 'completeSeries'>
> & {
  start: () => void;
  /** The current card keeps the deck from moving, for example while it records a voice. */
  locked: boolean;
  pickerOpen: boolean;
  categoryIntro: boolean;
};

/** How many cards show their edges behind the front one. */
const STACK_DEPTH = 3;

/** The navigation of the card on top, which is the intro while that shows, and otherwise the current card. */
export function deckNavigation(
  state: PairState,
  { request, queue, plan }: Deal,
  view: DeckView,
  controls: DeckControls,
  now: number,
): CardNavigation {
  const { card, cards, collection, series, position } = view;
  const { locked } = controls;
  const preview = (item?: BrowseItem) => activityCardPreview(state, item, request.collectionId, now);
  const switchable = collection && !(view.intro && request.section === 'spark');
  const common = {
    showHint: true,
    collectionTitle: switchable ? collection.title : undefined,
    chooseCollection: switchable ? controls.chooseCollection : undefined,
    collectionLocked: locked || controls.pickerOpen,
    completeSeries: controls.completeSeries,
    previous: controls.previous,
  };

  if (view.intro) {
    return {
      ...common,
      next: controls.start,
      canPrevious: false,
      canNext: !locked && !controls.categoryIntro,
      stackPosition: -1,
      previousCount: 0,
      nextCount: cards.length,
      nextPreview: isClosed(state, request, card) ? undefined : preview(card),
      hideSeries: true,
    };
  }

  const before = card ? cards.indexOf(card) : 0;
  const following = card ? cards.slice(before + 1) : cards;
  const previous = view.previous === undefined ? undefined : queue[view.previous];
  const nextStackPreviews = following.slice(0, STACK_DEPTH).map(preview);
  return {
    ...common,
    next: controls.next,
    canPrevious: !locked && previous !== undefined,
    canNext: !locked && view.next !== undefined && canLeaveSeriesForward(state, plan, position, view.next),
    stackPosition: before,
    previousCount: before,
    nextCount: following.length,
    previousTitle: itemTitle(previous),
    nextTitle: itemTitle(following[0]),
    previousPreview: preview(previous),
    nextPreview: nextStackPreviews[0],
    nextStackPreviews,
    progress: series && `${series.index + 1} / ${series.completed.length}`,
    series: series && {
      title: series.batch.title,
      index: series.index,
      count: series.completed.length,
      completed: series.completed,
    },
  };
}
