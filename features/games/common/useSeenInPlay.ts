import { useState } from 'react';

/** Whether this screen has shown the game while it was played. An old result that is only opened isn't celebrated. */
export function useSeenInPlay(inPlay: boolean): boolean {
  const [seen, setSeen] = useState(inPlay);
  if (inPlay && !seen) setSeen(true);
  return seen;
}
