import { Problem } from '@/server/local/problem';

/**
 * Runs the work of a command. Ctrl+C aborts the signal, and the work then ends in its own time; a second
 * Ctrl+C ends it at once. A `Problem` is shown as its one sentence.
 */
export async function command(work: (stopped: AbortSignal) => Promise<void>) {
  const stop = new AbortController();
  for (const name of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(name, () => stop.abort());
  try {
    await work(stop.signal);
  } catch (error) {
    if (!(error instanceof Problem)) throw error;
    console.error(error.message);
    process.exitCode = 1;
  }
}

/** Waits until somebody ends the command, for example by Ctrl+C. */
export function untilStopped(stopped: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    if (stopped.aborted) resolve();
    else stopped.addEventListener('abort', () => resolve(), { once: true });
  });
}
