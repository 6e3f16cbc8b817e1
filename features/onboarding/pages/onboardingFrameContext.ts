import { createContext } from 'react';

/** The header that all pages of the questions share. It stays in its place while the pages change. */
export type OnboardingFrame = {
  height: number;
  /** Sets what the header's arrow does, until the returned function is called. */
  registerBack: (handler: () => void) => () => void;
};

export const OnboardingFrameContext = createContext<OnboardingFrame | null>(null);
