import { useContext, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { cancelAnimation, type SharedValue, useSharedValue } from 'react-native-reanimated';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { useReducedMotion } from './MotionProvider';
import { screenAnimation } from './motion';
import { NavigationMotion } from './NavigationScene';

export type ModalMotion = {
  /** 0 is hidden, 1 fully shown. After `interrupt` a gesture may set it, so that the modal follows the finger. */
  progress: SharedValue<number>;
  /** From the start of an animated exit until the modal is hidden. */
  closing: boolean;
  /** At rest and fully shown. */
  settled: boolean;
  /** Moves the modal in. Further calls do nothing until it has been hidden and is shown again. */
  enter: () => void;
  /** Calls `done` once the modal is gone. */
  exit: (done: () => void) => void;
  /** Skips the rest of an exit that is under way, and so hides the modal at once. */
  hurry: () => void;
  /** Stops the motion, and leaves the modal where it is. */
  interrupt: () => void;
  /** Springs back to fully shown. */
  restore: () => void;
};

/** The state of the motion, from one time that the modal is shown to the next. */
type Run = {
  /** Rises with every `interrupt`. An animation that ends with an older number was interrupted, and changes nothing. */
  generation: number;
  mounted: boolean;
  entering: boolean;
  exiting: boolean;
  pendingExit: (() => void) | null;
  cancel: () => void;
};

const durations = { screen: { enter: 270, exit: 240 }, sheet: { enter: 0, exit: 210 } } as const;

/** The motion by which one modal comes and goes. Screens come in a fixed time, sheets on a spring. */
export function useModalMotion(
  visible: boolean,
  enabled = true,
  parallax = true,
  kind: 'screen' | 'sheet' = 'screen',
): ModalMotion {
  const reduced = useReducedMotion();
  const still = !enabled || reduced;
  const progress = useSharedValue(!enabled || (visible && reduced) ? 1 : 0);
  const [closing, setClosing] = useState(false);
  const [settled, setSettled] = useState(still);
  const latest = useLatest(() => ({ visible, still, kind }));
  const run = useRef<Run>({
    generation: 0,
    mounted: false,
    entering: false,
    exiting: false,
    pendingExit: null,
    cancel: () => {},
  });

  const operations = useMemo(() => {
    const interrupt = () => {
      run.current.generation += 1;
      run.current.cancel();
      cancelAnimation(progress);
    };
    const animate = (end: number, duration: number, spring: boolean, done: () => void) => {
      interrupt();
      const { generation } = run.current;
      const arrive = () => {
        if (run.current.mounted && run.current.generation === generation) done();
      };
      run.current.cancel = screenAnimation(progress, end, duration, arrive, spring);
    };
    const leave = () => {
      const done = run.current.pendingExit;
      run.current.pendingExit = null;
      done?.();
    };
    const show = (duration: number, spring: boolean) => {
      if (latest().still) {
        interrupt();
        progress.set(1);
        setSettled(true);
      } else {
        animate(1, duration, spring, () => setSettled(true));
      }
    };
    return {
      interrupt,
      hurry: leave,
      enter() {
        if (!run.current.mounted || !latest().visible || run.current.entering || run.current.exiting) return;
        run.current.entering = true;
        setSettled(false);
        show(durations[latest().kind].enter, latest().kind === 'sheet');
      },
      exit(done: () => void) {
        if (!run.current.mounted || !latest().visible || run.current.exiting) return;
        run.current.exiting = true;
        keyboard.dismiss();
        if (latest().still) {
          interrupt();
          progress.set(0);
          done();
          return;
        }
        run.current.pendingExit = done;
        setClosing(true);
        setSettled(false);
        animate(0, durations[latest().kind].exit, false, leave);
      },
      restore() {
        if (run.current.mounted && !run.current.exiting) show(0, true);
      },
    };
  }, [progress, latest]);
  const { interrupt, hurry, enter, exit, restore } = operations;

  // Each time that the modal is shown, its motion begins anew, even if the last one was interrupted.
  useLayoutEffect(() => {
    run.current.mounted = true;
    run.current.entering = false;
    run.current.exiting = false;
    setClosing(false);
    setSettled(latest().still);
    progress.set(!enabled || (visible && latest().still) ? 1 : 0);
    return () => {
      run.current.mounted = false;
      run.current.pendingExit = null;
      interrupt();
    };
  }, [visible, enabled, progress, interrupt, latest]);

  const register = useContext(NavigationMotion);
  const pushes = visible && enabled && parallax;
  useLayoutEffect(() => (pushes ? register?.(progress) : undefined), [pushes, register, progress]);

  useLayoutEffect(() => {
    if (!reduced) return;
    interrupt();
    setSettled(run.current.pendingExit === null);
    progress.set(run.current.pendingExit || !latest().visible ? 0 : 1);
    hurry();
  }, [reduced, progress, interrupt, hurry, latest]);

  return useMemo(
    () => ({ progress, closing, settled, enter, exit, hurry, interrupt, restore }),
    [progress, closing, settled, enter, exit, hurry, interrupt, restore],
  );
}
