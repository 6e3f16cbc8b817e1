import type { ReactNode } from 'react';
import type { SharedValue } from 'react-native-reanimated';
import { ChatEntranceContext, useEntranceDriver } from '@/host/tabs/chatEntrance';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';

type Props = {
  children: ReactNode;
  /** The width of the dialogue. */
  width: number;
  /** How far the dialogue is moved to the side: by minus its width while it is hidden, by 0 when it shows. */
  offset: SharedValue<number>;
};

/** Lets a finger pull the dialogue in over `children`. */
export function ChatMotionHost({ children, width, offset }: Props) {
  const duration = useReducedMotion() ? 0 : 180;
  const driver = useEntranceDriver(
    width,
    (value) => {
      offset.set(value);
    },
    (to, done) => screenAnimation(offset, to, duration, done),
  );
  return <ChatEntranceContext value={driver}>{children}</ChatEntranceContext>;
}
