import { useState } from 'react';

/** Whether this screen has shown the game while it was played, and not only its result. */
export function useSeenInPlay(inPlay: boolean): boolean {
  const [seen, setSeen] = useState(inPlay);
  if (inPlay && !seen) setSeen(true);
  return seen;
}
