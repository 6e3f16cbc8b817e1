import type { ReactNode } from 'react';

/** The place to give the cards of a frame a font of their own, by `ActivityCardFontContext`. They have none today. */
export function ActivityCardFontProvider({ children }: { children: ReactNode }) {
  return children;
}
