import type { Lifecycle } from '@/platform/running/lifecycle';
import { scattered } from './retryDelay';

export type LifecycleWatch = {
  lifecycle(): Lifecycle;
  watchLifecycle(listener: (state: Lifecycle) => void): () => void;
};

/** A refresh that repeats itself while the person is looking, and not otherwise. */
export type Polling = {
  /** Refreshes now. Dropped while nobody looks. */
  refresh(): void;
  /** What also happens by itself on every return to the foreground. */
  recover(): void;
  /** 0 ends the repetition. */
  setIntervalMs(milliseconds: number): void;
  stop(): void;
};

/** The interval while the server announces every change: an announcement may still get lost. */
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
      // When the server goes or comes back, many phones begin at once. A random first wait (jitter) keeps them apart.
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
