import { createContext } from 'react';

/** True inside a bottom sheet. A `Button` looks like a row of a menu there, and shrinks more when it is pressed. */
export const SheetMenuContext = createContext(false);

/** Where the words stand in these rows of a bottom sheet. */
export const SheetActionAlignmentContext = createContext<'left' | 'center'>('left');
