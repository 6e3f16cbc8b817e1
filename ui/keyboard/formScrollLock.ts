import { createContext } from 'react';

/** Through it a gesture area holds the scrolling form around it still while a finger is on it. */
export const FormScrollLock = createContext((_locked: boolean) => {});
