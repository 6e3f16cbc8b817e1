import { createContext } from 'react';

/** Locks the scrolling of a form, or unlocks it. A photo editor in the form locks it while a finger moves the photo. */
export const FormScrollLock = createContext((_locked: boolean) => {});
