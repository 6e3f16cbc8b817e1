import { useState } from 'react';

type Hint = { visible: boolean; firstPosition?: number; seen: boolean };

/** `seen` becomes true once another card is shown: no more hints how to swipe, until the frame is opened again. */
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
