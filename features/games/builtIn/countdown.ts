import { createWatchedState } from '@/domain/base/watchedState';

export const MINUTE = 60;

export type Countdown = ReturnType<typeof createCountdown>;

/** A minute that can be paused. */
export function createCountdown() {
  const { get, change, subscribe, run } = createWatchedState({ seconds: MINUTE, running: false });
  const tick = () => change({ seconds: get().seconds - 1, running: get().seconds > 1 });
  return {
    view: get,
    subscribe,
    /** A minute that has run out begins anew. */
    toggle: () => change({ seconds: get().seconds || MINUTE, running: !get().running }),
    /** Lets time pass until the returned function is called. Outside that it stands still without being paused. */
    run: () =>
      run([
        {
          key: ({ running }) => (running ? 'running' : undefined),
          start() {
            const timer = setInterval(tick, 1000);
            return () => clearInterval(timer);
          },
        },
      ]),
  };
}
