import { createContext } from 'react';

/** Stops the scrolling of the form around. The editor of a profile photo calls it while a finger moves the photo. */
export const FormScrollLock = createContext((_locked: boolean) => {});
