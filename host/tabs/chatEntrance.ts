import { createContext, useEffect, useMemo, useRef, useState } from 'react';
import { useLatest } from '@/platform/running/useLatest';

/** Moves the dialogue with a finger that pulls it in from the left edge. */
export type EntranceDriver = {
  /** True from the beginning of the pull until the dialogue has come to rest. */
  active: boolean;
  begin(): void;
  move(dx: number): void;
  /** The finger has let go: the dialogue slides in all the way, or back out. */
  finish(open: boolean, onCancel: () => void, onCommit?: () => void): void;
};

export const ChatEntranceContext = createContext<EntranceDriver | null>(null);

/** Moves the dialogue to an offset and then calls `done`. The returned function keeps `done` from being called. */
type Animate = (to: number, done: () => void) => () => void;

/** @param set places the dialogue: 0 when it is in, minus the width when it is out */
export function useEntranceDriver(
  width: number,
  set: (offset: number) => void,
  animate: Animate,
): EntranceDriver {
  const latest = useLatest(() => ({ width, set, animate }));
  const [active, setActive] = useState(false);
  const cancel = useRef(() => {});
  useEffect(() => () => cancel.current(), []);

  return useMemo(
    () => ({
      active,
      begin() {
        cancel.current();
        latest().set(-latest().width);
        setActive(true);
      },
      move(dx) {
        const { width, set } = latest();
        set(Math.min(width, Math.max(0, dx)) - width);
      },
      finish(open, onCancel, onCommit) {
        cancel.current();
        let current = true;
        const stop = latest().animate(open ? 0 : -latest().width, () => {
          if (!current) return;
          if (open) onCommit?.();
          else onCancel();
          setActive(false);
        });
        cancel.current = () => {
          current = false;
          stop();
        };
      },
    }),
    [active, latest],
  );
}
