import { createContext } from 'react';

/** True inside the menu of a bottom sheet, where buttons are rows and presses are felt more. */
export const SheetMenuContext = createContext(false);

/** How the rows of such a menu are aligned. */
export const SheetActionAlignmentContext = createContext<'left' | 'center'>('left');
