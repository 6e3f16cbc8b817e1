import { createContext } from 'react';

/** True inside a bottom sheet. A `Button` looks like a row of a menu there, and shrinks more when it is pressed. */
export const SheetMenuContext = createContext(false);

/** Where the icon and title of each menu row stand. The rows are drawn by `SheetActionButton`. */
export const SheetActionAlignmentContext = createContext<'left' | 'center'>('left');
