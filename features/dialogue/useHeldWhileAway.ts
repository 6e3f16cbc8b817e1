import { type ReactElement, startTransition, useEffect, useState } from 'react';
import { whenIdle } from '@/platform/running/whenIdle';

const SOON = 1000;

/**
 * While the dialogue is out of sight, returns the element as it was last drawn. React skips an element that hasn't
 * changed, so the hidden dialogue takes no time from the visible screen. Once the phone is idle, the new element is
 * drawn after all, so that it is ready when the dialogue opens.
 */
export function useHeldWhileAway(element: ReactElement, active: boolean): ReactElement {
  const [held, setHeld] = useState<ReactElement>();
  if (active && held) setHeld(undefined);
  if (!active && !held) setHeld(element);
  useEffect(
    () => (active ? undefined : whenIdle(() => startTransition(() => setHeld(element)), SOON)),
    [active, element],
  );
  return active ? element : (held ?? element);
}
