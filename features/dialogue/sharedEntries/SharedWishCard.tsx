import { authorNames } from '@/domain/pair/persons';
import type { ChatMessage, SharedWishSnapshot } from '@/domain/records/dialogue';
import { wishCover, wishDescription } from '@/domain/space/wishes';
import { WishImage } from '@/features/space/wishes/WishImage';
import { useApp } from '@/store/storeContext';
import { firstWisher } from '@/store/wishes/wishReducer';
import { SharedEntryCard, SharedEntryMedia } from './SharedEntryCard';
import { liveWish, sharedWishCaption } from './sharedWishes';

type Props = { wish: SharedWishSnapshot; message: ChatMessage };

/** A wish with the text that it had when it was sent. Only the cover and the author are those that it has now. */
export function SharedWishCard({ wish, message }: Props) {
  const { state } = useApp();
  const live = liveWish(state, wish);
  // Until the server has added the text of the wish to the message, the card shows the present text.
  const underWay = live && wish.title === undefined && !wish.sourceMessageId;
  const { title, description } = underWay ? { title: live.title, description: wishDescription(live) } : wish;

  const author = live?.author ?? live?.owner ?? firstWisher(state, wish.sourceId);
  const { selfName, partnerName } = authorNames(state);
  const name = author && { me: selfName, partner: partnerName }[author];
  return (
    <SharedEntryCard
      kind="wish"
      title={title || 'Желание'}
      excerpt={sharedWishCaption(description, name, author === state.activePerson)}
      message={message}
      leading={
        <SharedEntryMedia kind="wish">
          {live && wishCover(live) && <WishImage wish={live} thumbnail />}
        </SharedEntryMedia>
      }
    />
  );
}
