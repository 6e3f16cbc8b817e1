import { Gesture } from 'react-native-gesture-handler';
import { cancelAnimation, type SharedValue, useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import type { ModalMotion } from '@/ui/motion/useModalMotion';

/** Whether a drag was long or fast enough to close the intro. `dy` is in points, `vy` in points per millisecond. */
function shouldLeaveIntro(dy: number, vy: number): boolean {
  'worklet';
  return dy > 80 || (dy > 24 && vy > 0.65);
}

/** The gesture that closes the intro: the person pulls it down by its heading. */
export function useIntroDrag(motion: ModalMotion, panelHeight: SharedValue<number>, leave: () => void) {
  const { progress, closing, interrupt, restore } = motion;
  // The gesture's own translation lacks the points that the finger moves before `onStart`, so we measure from `startY`.
  const startY = useSharedValue(0);
  return Gesture.Pan()
    .enabled(!closing)
    .activeOffsetY(6)
    .failOffsetX([-6, 6])
    .onBegin(({ absoluteY }) => {
      'worklet';
      startY.set(absoluteY);
    })
    .onStart(() => {
      'worklet';
      cancelAnimation(progress);
      scheduleOnRN(interrupt);
    })
    .onUpdate(({ absoluteY }) => {
      'worklet';
      const dy = Math.max(0, absoluteY - startY.get());
      progress.set(Math.max(0, 1 - dy / Math.max(1, panelHeight.get())));
    })
    .onEnd(({ absoluteY, velocityY }, released) => {
      'worklet';
      if (released && shouldLeaveIntro(absoluteY - startY.get(), velocityY / 1000)) scheduleOnRN(leave);
      else scheduleOnRN(restore);
    });
}
