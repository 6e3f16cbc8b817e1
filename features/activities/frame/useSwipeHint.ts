import { useState } from 'react';

type Hint = { visible: boolean; firstPosition?: number; seen: boolean };

/** Whoever has reached another card, by whatever way, needs no telling until the frame is opened again. */
export function useSwipeHint(visible: boolean, position: number | undefined) {
  const [hint, setHint] = useState<Hint>({ visible, firstPosition: position, seen: false });
  if (hint.visible !== visible) {
    setHint({ visible, firstPosition: position, seen: false });
  } else if (visible && position !== undefined && position !== hint.firstPosition && !hint.seen) {
    setHint(
      hint.firstPosition === undefined ? { ...hint, firstPosition: position } : { ...hint, seen: true },
    );
  }
  const { seen } = hint;
  return { seen, markSeen: () => setHint((before) => (before.seen ? before : { ...before, seen: true })) };
}
