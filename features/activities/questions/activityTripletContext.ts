import { createContext } from 'react';

/** In a series of three cards, the id of each card's session is known in advance, before anybody has started it. */
export const ActivityTripletContext = createContext<{
  sessionIdFor: (materialId: string) => string | undefined;
} | null>(null);
