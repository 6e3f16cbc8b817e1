import { useState } from 'react';

/** `seen` becomes true once another card is shown: no more hints how to swipe. */
export function useSwipeHint(position: number | undefined) {
  const [firstPosition, setFirstPosition] = useState(position);
  const [seen, setSeen] = useState(false);
  if (firstPosition === undefined) {
    if (position !== undefined) setFirstPosition(position);
  } else if (!seen && position !== undefined && position !== firstPosition) {
    setSeen(true);
  }
  return { seen, markSeen: () => setSeen(true) };
}
