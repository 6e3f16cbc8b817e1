import { type ReactElement, startTransition, useEffect, useState } from 'react';
import { whenIdle } from '@/platform/running/whenIdle';

const SOON = 1000;

/**
 * While the dialogue is away, answers the element as it was. React skips an element that it knows, so nothing is drawn
 * for a reader who isn't there, until there is nothing else to do: they mostly come for what is new.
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
