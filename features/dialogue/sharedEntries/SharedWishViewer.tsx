import { useState } from 'react';
import type { SharedWishSnapshot } from '@/domain/records/dialogue';
import type { Wish } from '@/domain/records/wishes';
import { WishDetails } from '@/features/space/wishes/WishDetails';
import { WishEditor } from '@/features/space/wishes/WishEditor';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { liveWish } from './sharedWishes';

type Props = {
  wish: SharedWishSnapshot;
  onClose: () => void;
  /** The wish has been sent once more, and the person wants to see that message. */
  onOpenDialogue: () => void;
};

/** Opens the wish that a message shares. If the wish is gone, says so, above the text that the message has kept. */
export function SharedWishViewer({ wish, onClose, onOpenDialogue }: Props) {
  const { state, dispatch } = useApp();
  const live = liveWish(state, wish);
  const [editing, setEditing] = usePlace('shared wish', false);
  // If another screen has interrupted the editor, it opens again with this viewer. It stays closed if the partner has
  // deleted the wish since then.
  const [edited, setEdited] = useState(editing ? live : undefined);
  const edit = (opened?: Wish) => {
    setEditing(opened !== undefined);
    setEdited(opened);
  };
  return (
    <>
      <WishDetails
        id={live?.id}
        instead={
          !edited && (
            <Sheet visible full title={wish.title || 'Желание'} contentStyle={{ gap: 16 }} onClose={onClose}>
              <Txt color={C.muted}>Этого желания больше нет.</Txt>
              {wish.description ? <Txt style={{ lineHeight: 22 }}>{wish.description}</Txt> : null}
            </Sheet>
          )
        }
        onClose={onClose}
        onEdit={edit}
        onSent={() => {
          onClose();
          onOpenDialogue();
        }}
      />
      {/* The editor isn't a part of `WishDetails`, which close when the partner deletes the wish: typed words stay. */}
      {edited && (
        <WishEditor
          initial={edited}
          onSave={(changed, changes) => {
            dispatch({ type: 'WISH_SAVE', wish: changed, edit: changes });
            edit();
          }}
          onClose={() => edit()}
        />
      )}
    </>
  );
}
