import { deviceNow, timeSince } from '@/domain/base/clocks';
import { createWatchedState } from '@/domain/base/watchedState';

export const MINUTE = 60;
const CHECK_MS = 200;

export type Countdown = ReturnType<typeof createCountdown>;

/** A minute that can be paused. */
export function createCountdown() {
  const { get, change, subscribe, run } = createWatchedState({ seconds: MINUTE, running: false });
  /** The time that is left, in milliseconds. */
  let left = MINUTE * 1000;

  /** Works out the time left from the moment of the start, since timers stop while the phone sleeps. */
  function start() {
    const [whole, started] = [left, deviceNow()];
    const count = () => {
      left = Math.max(0, whole - timeSince(started));
    };
    const check = () => {
      count();
      change({ seconds: Math.ceil(left / 1000), running: left > 0 });
    };
    const timer = setInterval(check, CHECK_MS);
    return () => {
      count();
      clearInterval(timer);
    };
  }

  return {
    view: get,
    subscribe,
    /** A minute that has run out begins anew. */
    toggle() {
      if (left === 0) left = MINUTE * 1000;
      change({ seconds: Math.ceil(left / 1000), running: !get().running });
    },
    /** Counts down until the returned function is called. Then the time stands still, and goes on at the next `run`. */
    run: () => run([{ key: ({ running }) => (running ? 'running' : undefined), start }]),
  };
}
