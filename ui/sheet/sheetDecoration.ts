import { createContext, type ReactNode } from 'react';

/** By this, content deep inside a sheet draws something over the whole of it, such as confetti. Null takes it away. */
export const SheetDecoration = createContext<((decoration: ReactNode) => void) | null>(null);
