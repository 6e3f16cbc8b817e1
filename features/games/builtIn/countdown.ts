import { deviceNow, timeSince } from '@/domain/base/clocks';
import { createWatchedState } from '@/domain/base/watchedState';

export const MINUTE = 60;
const CHECK_MS = 200;

export type Countdown = ReturnType<typeof createCountdown>;

/** A minute that can be paused. */
export function createCountdown() {
  const { get, change, subscribe, run } = createWatchedState({ seconds: MINUTE, running: false });
  /** Milliseconds. */
  let left = MINUTE * 1000;

  /** Counts from a time: ticks stand still while the phone sleeps. */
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
    /** Lets time pass until the returned function is called. Outside that it stands still without being paused. */
    run: () => run([{ key: ({ running }) => (running ? 'running' : undefined), start }]),
  };
}
