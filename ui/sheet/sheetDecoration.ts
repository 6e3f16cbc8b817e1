import { createContext, type ReactNode } from 'react';

/** Draws this over the whole of the sheet, from deep inside it. Null takes it away. */
export const SheetDecoration = createContext<((decoration: ReactNode) => void) | null>(null);
