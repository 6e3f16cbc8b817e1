import { createContext } from 'react';

/** The references of the blur targets that a view lies in, within its own window. */
export const TargetsAround = createContext<readonly unknown[]>([]);
