import type { Lifecycle } from '@/platform/running/lifecycle';
import { scattered } from './retryDelay';

export type LifecycleWatch = {
  lifecycle(): Lifecycle;
  watchLifecycle(listener: (state: Lifecycle) => void): () => void;
};

/** Repeats a refresh as long as the application is in the foreground. */
export type Polling = {
  /** Refreshes now. Does nothing in the background. */
  refresh(): void;
  /** Calls the given `recover` function, as every return to the foreground does. Does nothing in the background. */
  recover(): void;
  /** 0 ends the repetition. */
  setIntervalMs(milliseconds: number): void;
  stop(): void;
};

/** Milliseconds between two refreshes while the server reports every change by itself, in case a report gets lost. */
export const POLLING_WHILE_TOLD = 120_000;

export type ForegroundPolling = (refresh: () => void, intervalMs: number, recover?: () => void) => Polling;

export const createForegroundPolling =
  ({ lifecycle, watchLifecycle }: LifecycleWatch): ForegroundPolling =>
  (refresh, intervalMs, recover = refresh) => {
    let foreground = lifecycle() === 'active';
    let interval = intervalMs;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const polling: Polling = {
      refresh: () => {
        if (foreground) refresh();
      },
      recover: () => {
        if (foreground) recover();
      },
      setIntervalMs: (milliseconds) => {
        if (milliseconds === interval) return;
        interval = milliseconds;
        restart();
      },
      stop: () => {
        foreground = false;
        clearTimeout(timer);
        stopWatching();
      },
    };
    const refreshAfter = (milliseconds: number) => {
      timer = setTimeout(() => {
        refreshAfter(interval);
        polling.refresh();
      }, milliseconds);
    };
    const restart = () => {
      clearTimeout(timer);
      // When the server fails or comes back, many phones restart their timers in the same second. A random first wait
      // (jitter) spreads their requests.
      if (foreground && interval > 0) refreshAfter(scattered(interval));
    };
    const stopWatching = watchLifecycle((state) => {
      const active = state === 'active';
      if (active === foreground) return;
      foreground = active;
      restart();
      polling.recover();
    });
    restart();
    return polling;
  };
