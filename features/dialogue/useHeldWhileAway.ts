import { type ReactElement, useState } from 'react';

/**
 * Answers the element as it was when the dialogue left, for as long as that is away. React skips an element that
 * it knows, so nothing is drawn for a reader who isn't there.
 */
export function useHeldWhileAway(element: ReactElement, active: boolean): ReactElement {
  const [held, setHeld] = useState<ReactElement>();
  if (active && held) setHeld(undefined);
  if (!active && !held) setHeld(element);
  return active ? element : (held ?? element);
}
