import { createContext, type ReactNode } from 'react';

/** Content deep inside a sheet calls this to draw something over the whole sheet, such as confetti. Null removes it. */
export const SheetDecoration = createContext<((decoration: ReactNode) => void) | null>(null);
