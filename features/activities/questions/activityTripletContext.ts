import { createContext } from 'react';

/** A series of three cards names the session of each in advance, before anybody has started it. */
export const ActivityTripletContext = createContext<{
  sessionIdFor: (materialId: string) => string | undefined;
} | null>(null);
