import { useState } from 'react';

/** Whether this screen has shown the game under way. A result that is only looked up is no news. */
export function useSeenInPlay(inPlay: boolean): boolean {
  const [seen, setSeen] = useState(inPlay);
  if (inPlay && !seen) setSeen(true);
  return seen;
}
