import { type Ref, useImperativeHandle, useMemo, useRef } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import type { ModalMotion } from '@/ui/motion/useModalMotion';

/** Closes the sheet without asking `beforeClose`, and calls `after` once it is gone. */
export type Dismiss = (after?: () => void) => void;

export type SheetCloseHandle = { dismiss: Dismiss };

export type SheetCloseProps = {
  /**
   * Called once the sheet has moved away, also when a notice has called the person away from it. The owner then sets
   * `visible` to false, or unmounts it.
   */
  onClose: () => void;
  /**
   * Called when the person wants to close the sheet, in whichever way. It stays open unless `proceed` is called. What
   * their closing sends is sent from here, and not from `onClose`.
   */
  beforeClose?: (proceed: Dismiss) => void;
  /** Given while the sheet has an `overlay`. If the person wants to close the sheet, this closes only the overlay. */
  onOverlayDismiss?: () => void;
  /** Gives the owner the function `dismiss`, which closes the sheet with its usual movement. */
  closeHandle?: Ref<SheetCloseHandle>;
  /** Opens the sheet again after it had to make way for something else. For sheets in which somebody may be writing. */
  onReturn?: () => void;
  /** Closes the sheet at once, without a movement. */
  closeInPlace?: boolean;
};

/** The functions that close a sheet: for the person, for its owner, and for when something else needs the screen. */
export function useSheetClose(props: SheetCloseProps, motion: ModalMotion) {
  const latest = useLatest(() => ({ ...props, motion }));
  const closing = useRef(false);

  const ways = useMemo(() => {
    const dismiss: Dismiss = (after) => {
      if (closing.current) return;
      const finish = () => {
        latest().onClose();
        after?.();
      };
      if (latest().closeInPlace) {
        finish();
      } else {
        closing.current = true;
        latest().motion.exit(finish);
      }
    };
    /** For every way in which the person can ask to close the sheet, such as the back key or a press beside it. */
    const requestClose = () => {
      const { onOverlayDismiss, beforeClose } = latest();
      if (onOverlayDismiss) onOverlayDismiss();
      else if (beforeClose) beforeClose(dismiss);
      else dismiss();
    };
    /** The same for a sheet that was dragged down. If it isn't closed after all, it moves back to its place. */
    const letGo = () => {
      const { onOverlayDismiss, beforeClose } = latest();
      requestClose();
      if (!closing.current && (onOverlayDismiss || beforeClose)) latest().motion.restore();
    };
    /** Closes the sheet at once, without asking, when something else needs the screen. */
    const putAway = () => {
      dismiss();
      latest().motion.hurry();
    };
    return { dismiss, requestClose, letGo, putAway };
  }, [latest]);

  useImperativeHandle(props.closeHandle, () => ({ dismiss: ways.dismiss }), [ways]);
  return ways;
}
