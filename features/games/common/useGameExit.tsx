import { type RefObject, useRef, useState } from 'react';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { useUnfinished } from '@/platform/views/coveringWindows';
import type { Dismiss, SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { type ExitCost, GameExitSheet } from './GameExitSheet';

/**
 * Asks before a game that is under way is left. The game's sheet takes `closeHandle` and `beforeClose`, and shows
 * `confirmation` inside; the game's own buttons call `requestClose`.
 *
 * @param guard whether there is something to lose. Without it the sheet just closes, and `onExit` is not called
 * @param onExit after a confirmed exit, once the sheet has closed
 * @param closeTarget the sheet to close instead, if the game is shown inside the sheet of another screen
 */
export function useGameExit(
  guard: boolean,
  onExit?: () => void,
  closeTarget?: RefObject<SheetCloseHandle | null>,
  cost: ExitCost = 'progress',
) {
  const closeHandle = useRef<SheetCloseHandle>(null);
  const pendingClose = useRef<Dismiss>(null);
  const [asking, setAsking] = useState(false);
  const exit = useLatest(() => onExit?.());
  useUnfinished(() => guard);

  const beforeClose = useLatest((proceed: Dismiss) => {
    if (!guard) return proceed();
    if (pendingClose.current) return;
    keyboard.dismiss();
    pendingClose.current = proceed;
    setAsking(true);
  });
  const dismiss: Dismiss = (after) => (closeTarget?.current ?? closeHandle.current)?.dismiss(after);
  const requestClose = useLatest(() => beforeClose(dismiss));

  const answer = (leaves: boolean) => {
    const close = pendingClose.current;
    pendingClose.current = null;
    setAsking(false);
    if (leaves && close) (closeTarget?.current ? dismiss : close)(exit);
  };

  return {
    closeHandle,
    beforeClose,
    requestClose,
    confirmation: asking ? <GameExitSheet cost={cost} onAnswer={answer} /> : null,
  };
}
