import type { ReactNode } from 'react';

/** Changes nothing yet. To give the cards of a frame fonts of their own, provide `ActivityCardFontContext` here. */
export function ActivityCardFontProvider({ children }: { children: ReactNode }) {
  return children;
}
