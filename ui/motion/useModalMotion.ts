import { useContext, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { cancelAnimation, type SharedValue, useSharedValue } from 'react-native-reanimated';
import { keyboard } from '@/platform/keyboard';
import { useReducedMotion } from './MotionProvider';
import { screenAnimation } from './motion';
import { NavigationMotion } from './NavigationScene';

export type ModalMotion = {
  /** 0 is hidden, 1 fully shown. After `interrupt` whoever follows a finger may set it. */
  progress: SharedValue<number>;
  /** From the start of an animated exit until the modal is hidden. */
  closing: boolean;
  /** At rest and fully shown. */
  settled: boolean;
  /** Works once in every showing. */
  enter: () => void;
  /** Calls `done` once the modal is gone. */
  exit: (done: () => void) => void;
  /** Stops it where it is. */
  interrupt: () => void;
  /** Springs back to fully shown. */
  restore: () => void;
};

/** What happens between one showing and the next. */
type Run = {
  /** Rises with every event, so that an animation that an event has overtaken changes nothing at its end. */
  generation: number;
  mounted: boolean;
  entering: boolean;
  exiting: boolean;
  pendingExit: (() => void) | null;
  cancel: () => void;
};

const durations = { screen: { enter: 270, exit: 240 }, sheet: { enter: 0, exit: 210 } } as const;

/** The way in and out of one modal. Screens come in in a fixed time, sheets on a spring. */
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
  const latest = useRef({ visible, still, kind });
  const [run] = useState<Run>(() => ({
    generation: 0,
    mounted: false,
    entering: false,
    exiting: false,
    pendingExit: null,
    cancel: () => {},
  }));

  const operations = useMemo(() => {
    const interrupt = () => {
      run.generation += 1;
      run.cancel();
      cancelAnimation(progress);
    };
    const animate = (end: number, duration: number, spring: boolean, done: () => void) => {
      interrupt();
      const { generation } = run;
      const arrive = () => {
        if (run.mounted && run.generation === generation) done();
      };
      run.cancel = screenAnimation(progress, end, duration, arrive, spring);
    };
    const leave = () => {
      const done = run.pendingExit;
      run.pendingExit = null;
      done?.();
    };
    const show = (duration: number, spring: boolean) => {
      if (latest.current.still) {
        interrupt();
        progress.value = 1;
        setSettled(true);
      } else {
        animate(1, duration, spring, () => setSettled(true));
      }
    };
    return {
      interrupt,
      leave,
      enter() {
        if (!run.mounted || !latest.current.visible || run.entering || run.exiting) return;
        run.entering = true;
        setSettled(false);
        show(durations[latest.current.kind].enter, latest.current.kind === 'sheet');
      },
      exit(done: () => void) {
        if (!run.mounted || !latest.current.visible || run.exiting) return;
        run.exiting = true;
        keyboard.dismiss();
        if (latest.current.still) {
          interrupt();
          progress.value = 0;
          done();
          return;
        }
        run.pendingExit = done;
        setClosing(true);
        setSettled(false);
        animate(0, durations[latest.current.kind].exit, false, leave);
      },
      restore() {
        if (run.mounted && !run.exiting) show(0, true);
      },
    };
  }, [run, progress]);
  const { interrupt, leave, enter, exit, restore } = operations;

  useLayoutEffect(() => {
    latest.current = { visible, still, kind };
  });

  // A new showing begins from the start, whatever the last one was in the middle of.
  useLayoutEffect(() => {
    run.mounted = true;
    run.entering = false;
    run.exiting = false;
    setClosing(false);
    setSettled(latest.current.still);
    progress.value = !enabled || (visible && latest.current.still) ? 1 : 0;
    return () => {
      run.mounted = false;
      run.pendingExit = null;
      interrupt();
    };
  }, [visible, enabled, run, progress, interrupt]);

  const register = useContext(NavigationMotion);
  const pushes = visible && enabled && parallax;
  useLayoutEffect(() => (pushes ? register?.(progress) : undefined), [pushes, register, progress]);

  useLayoutEffect(() => {
    if (!reduced) return;
    interrupt();
    setSettled(run.pendingExit === null);
    progress.value = run.pendingExit || !latest.current.visible ? 0 : 1;
    leave();
  }, [reduced, run, progress, interrupt, leave]);

  return useMemo(
    () => ({ progress, closing, settled, enter, exit, interrupt, restore }),
    [progress, closing, settled, enter, exit, interrupt, restore],
  );
}
