import { mayPlayAdult } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import { isAdultBrowseItem, needsAdultConsent } from '@/features/activities/browse/browseAccess';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import type { ActivitySheetProps } from '@/features/activities/frame/ActivitySheet';
import { renderKey } from './dealing';
import type { DeckView } from './deckView';
import { CLOSED_CARD_TITLE, itemText, itemTitle } from './itemTexts';

type Fields = Pick<
  ActivitySheetProps,
  | 'headerTitle'
  | 'feedbackOnly'
  | 'materialTitle'
  | 'materialText'
  | 'adult'
  | 'favorite'
  | 'activityTransitionKey'
>;

/** What the frame around the cards needs from the card on top, for its header and for «Поделиться» in its menu. */
export function frameFields(state: PairState, request: QueueRequest, view: DeckView): Fields {
  const { card, intro } = view;
  if (intro) {
    return {
      materialTitle: intro.title,
      materialText: intro.description,
      activityTransitionKey: `collection-intro:${request.collectionId ?? ''}`,
    };
  }
  const game = card?.kind === 'game' && card.section === 'games' ? card.info.title : undefined;
  const frame = {
    headerTitle: request.section === 'guess' ? 'Кто из нас' : game,
    activityTransitionKey: renderKey(card),
  };
  // Some adult cards are hidden by their own screen, and not by `gate`. The menu must not reveal their text either.
  const refused = card && needsAdultConsent(state, card) && !mayPlayAdult(state, true);
  if (view.gate || refused) return { ...frame, feedbackOnly: true, materialTitle: CLOSED_CARD_TITLE };
  return {
    ...frame,
    materialTitle: itemTitle(card) ?? view.topicTitle ?? 'Активности',
    materialText: itemText(state, card),
    adult: card && isAdultBrowseItem(card, state),
    favorite: card?.kind === 'game' || card?.kind === 'date' ? { kind: card.kind, id: card.id } : undefined,
  };
}
