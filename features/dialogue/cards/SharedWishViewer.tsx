import { useState } from 'react';
import type { SharedWishSnapshot } from '@/domain/records/dialogue';
import { WishDetails } from '@/features/space/wishes/WishDetails';
import { WishEditor } from '@/features/space/wishes/WishEditor';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { liveWish } from './sharedWishes';

type Props = {
  wish: SharedWishSnapshot;
  onClose: () => void;
  /** The wish has been sent once more, and the person wants to see that message. */
  onOpenDialogue: () => void;
};

/** Opens the wish of a message, or what the message has kept of it. */
export function SharedWishViewer({ wish, onClose, onOpenDialogue }: Props) {
  const { state, dispatch } = useApp();
  const [editing, setEditing] = useState(false);
  const live = liveWish(state, wish);
  if (!live) {
    return (
      <Sheet visible full title={wish.title || 'Желание'} onClose={onClose}>
        {wish.description ? <Txt style={{ lineHeight: 22 }}>{wish.description}</Txt> : null}
      </Sheet>
    );
  }

  const editor = (
    <WishEditor
      initial={live}
      onSave={(changed) => {
        dispatch({ type: 'WISH_SAVE', wish: changed });
        setEditing(false);
      }}
      onClose={() => setEditing(false)}
    />
  );
  return (
    <WishDetails
      id={live.id}
      onClose={onClose}
      onEdit={() => setEditing(true)}
      onSent={() => {
        onClose();
        onOpenDialogue();
      }}
      overlay={editing ? editor : undefined}
    />
  );
}
