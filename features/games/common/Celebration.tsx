import { useContext, useLayoutEffect } from 'react';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { SheetDecoration } from '@/ui/sheet/sheetDecoration';

/** Draws confetti over the whole sheet that shows a game's result, also over its buttons. */
export function Celebration({ active }: { active?: boolean }) {
  const decorate = useContext(SheetDecoration);
  useLayoutEffect(() => {
    decorate?.(<CelebrationConfetti active={active} />);
    return () => decorate?.(null);
  }, [decorate, active]);
  return null;
}
