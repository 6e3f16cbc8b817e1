import { createContext } from 'react';

/** What the sequence of questions lends to the frames of its pages: one header that stays while they change. */
export type OnboardingFrame = {
  height: number;
  /** For the arrow in that header, until the returned function is called. */
  registerBack: (handler: () => void) => () => void;
};

export const OnboardingFrameContext = createContext<OnboardingFrame | null>(null);
