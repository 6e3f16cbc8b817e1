import { type Ref, useImperativeHandle, useMemo, useRef } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import type { ModalMotion } from '@/ui/motion/useModalMotion';

/** Closes the sheet whatever would keep it, and calls `after` once it is gone. */
export type Dismiss = (after?: () => void) => void;

export type SheetCloseHandle = { dismiss: Dismiss };

export type SheetCloseProps = {
  /** Once the sheet has gone: its owner then hides it. */
  onClose: () => void;
  /** Asked before the person's wish to close is followed. The sheet stays unless `proceed` is called. */
  beforeClose?: (proceed: Dismiss) => void;
  /** Given while something lies over the content: a wish to close then dismisses only that. */
  onOverlayDismiss?: () => void;
  /** Through it the owner closes the sheet from outside. */
  closeHandle?: Ref<SheetCloseHandle>;
  /** Opens it again when it had to make way for something else: for what somebody was writing in. */
  onReturn?: () => void;
  /** Gone at once, without a movement. */
  closeInPlace?: boolean;
};

/** Every way out of a sheet. */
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
    /** What the person asks for, by whichever way. */
    const requestClose = () => {
      const { onOverlayDismiss, beforeClose } = latest();
      if (onOverlayDismiss) onOverlayDismiss();
      else if (beforeClose) beforeClose(dismiss);
      else dismiss();
    };
    /** The same for a sheet that has been dragged away: when it is kept, it goes back to its place. */
    const letGo = () => {
      const { onOverlayDismiss, beforeClose } = latest();
      requestClose();
      if (!closing.current && (onOverlayDismiss || beforeClose)) latest().motion.restore();
    };
    /** Makes way for something else. */
    const putAway = () => {
      dismiss();
      latest().motion.hurry();
    };
    return { dismiss, requestClose, letGo, putAway };
  }, [latest]);

  useImperativeHandle(props.closeHandle, () => ({ dismiss: ways.dismiss }), [ways]);
  return ways;
}
