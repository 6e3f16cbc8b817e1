import { useMemo } from 'react';
import { Gesture, PointerType } from 'react-native-gesture-handler';
import { cancelAnimation, type SharedValue, useSharedValue } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { keyboard } from '@/platform/input/keyboard';
import { dropPress, isOnField } from '@/platform/input/sheetTouches';
import { useLatest } from '@/platform/running/useLatest';
import type { ModalMotion } from '@/ui/motion/useModalMotion';
import { shouldCloseSheet, shouldStartSheetSwipe } from './sheetRules';

type Drag = {
  /** True for a bottom sheet that takes touches and isn't closing. */
  enabled: boolean;
  motion: ModalMotion;
  panelHeight: SharedValue<number>;
  scrollOffset: SharedValue<number>;
  /** Called when the finger lets go after a drag that was far or fast enough to close the sheet. */
  onLetGo: () => void;
};

/** After so many milliseconds without a move a finger counts as still. */
const RESTING = 100;

/** The gesture library reports Enter and Space as touches of this kind. They must not drag the sheet. */
const KEY: number = PointerType.KEY;

/** The time in ms on the animation thread, by which the speed of a drag is measured. */
function clockTime(): number {
  'worklet';
  // biome-ignore lint/plugin: a worklet can't call `deviceNow`, and `Date.now` is the only clock that it has
  return Date.now();
}

/**
 * The size of the header's upper left part, which has no controls. A finger there drags the sheet at once. Elsewhere in
 * the header it does so only after it has moved down a little.
 */
export type Grip = { width: SharedValue<number>; height: SharedValue<number> };

/**
 * Dragging a bottom sheet, by its header or by content that is scrolled to its top. All of it happens on the
 * animation thread, so that the sheet stays with the finger however busy the application is.
 */
export function useSheetDrag({ enabled, motion, panelHeight, scrollOffset, onLetGo }: Drag) {
  const { progress } = motion;
  const gripWidth = useSharedValue(Number.MAX_VALUE);
  const gripHeight = useSharedValue(Number.MAX_VALUE);
  /** Where the finger came down, and how far the sheet was open when the drag began. */
  const start = useSharedValue({ x: 0, y: 0 });
  const caught = useSharedValue(1);
  /** The way of the finger so far, and its speed at the last move. */
  const travelled = useSharedValue(0);
  const speed = useSharedValue(0);
  const movedAt = useSharedValue(0);
  const dragging = useSharedValue(false);
  /** A second finger ends the drag: the sheet goes back to its place. */
  const severalFingers = useSharedValue(false);

  const latest = useLatest(() => ({ motion, onLetGo }));

  return useMemo(() => {
    const take = () => {
      latest().motion.interrupt();
      keyboard.dismiss();
      dropPress();
    };
    const release = (closes: boolean) => {
      if (closes) latest().onLetGo();
      else latest().motion.restore();
    };

    const drag = (fromHeader: boolean) =>
      Gesture.Pan()
        .enabled(enabled)
        .manualActivation(true)
        .onTouchesDown((event, gesture) => {
          if (event.pointerType === KEY) {
            gesture.fail();
            return;
          }
          const [finger] = event.allTouches;
          if (dragging.get() || event.numberOfTouches > 1 || !finger) {
            severalFingers.set(true);
            gesture.fail();
            return;
          }
          severalFingers.set(false);
          travelled.set(0);
          speed.set(0);
          movedAt.set(clockTime());
          start.set({ x: finger.absoluteX, y: finger.absoluteY });
          if (fromHeader) {
            if (finger.x < gripWidth.get() && finger.y < gripHeight.get()) gesture.activate();
          } else if (isOnField(finger.absoluteX, finger.absoluteY)) {
            gesture.fail();
          }
        })
        .onTouchesMove((event, gesture) => {
          const [finger] = event.allTouches;
          if (!finger || severalFingers.get()) {
            gesture.fail();
            return;
          }
          const dx = finger.absoluteX - start.get().x;
          const dy = finger.absoluteY - start.get().y;
          if (dragging.get()) {
            const now = clockTime();
            speed.set((dy - travelled.get()) / Math.max(1, now - movedAt.get()));
            travelled.set(dy);
            movedAt.set(now);
            progress.set(Math.min(1, Math.max(0, caught.get() - dy / panelHeight.get())));
          } else if (shouldStartSheetSwipe(dx, dy, scrollOffset.get(), fromHeader)) {
            gesture.activate();
          } else if (!fromHeader && (dy < 0 || scrollOffset.get() > 1 || Math.abs(dx) > 14)) {
            // The finger doesn't drag the sheet. The content waits for this decision before it scrolls.
            gesture.fail();
          }
        })
        .onStart(() => {
          dragging.set(true);
          caught.set(progress.get());
          cancelAnimation(progress);
          scheduleOnRN(take);
        })
        .onFinalize((_event, finished) => {
          if (!dragging.get()) return;
          dragging.set(false);
          const rested = clockTime() - movedAt.get() > RESTING;
          const closes = shouldCloseSheet(travelled.get(), rested ? 0 : speed.get());
          scheduleOnRN(release, finished && closes);
        });

    const grip: Grip = { width: gripWidth, height: gripHeight };
    return { grip, header: drag(true), content: Gesture.Exclusive(drag(false), Gesture.Native()) };
  }, [
    enabled,
    progress,
    panelHeight,
    scrollOffset,
    gripWidth,
    gripHeight,
    start,
    caught,
    travelled,
    speed,
    movedAt,
    dragging,
    severalFingers,
    latest,
  ]);
}
