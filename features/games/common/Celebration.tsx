import { useContext, useLayoutEffect } from 'react';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { SheetDecoration } from '@/ui/sheet/sheetDecoration';

/** Confetti over the whole sheet in which the result of a game stands, its buttons included. */
export function Celebration({ active }: { active?: boolean }) {
  const decorate = useContext(SheetDecoration);
  useLayoutEffect(() => {
    decorate?.(<CelebrationConfetti active={active} />);
    return () => decorate?.(null);
  }, [decorate, active]);
  return null;
}
