import { createContext } from 'react';

/** Closes all that lies over the tabs and shows a saved moment in the pair's space. */
export const OpenSavedMoment = createContext<((savedMomentId: string) => void) | null>(null);
