/** By signal, the function that restarts its timer. */
const renewals = new WeakMap<AbortSignal, (extra: number) => void>();

/**
 * A signal that fires after some time in which nothing has moved, or together with the caller's own. To be cleared
 * when the work ends.
 */
export function timeLimit(milliseconds: number, callers?: AbortSignal | null) {
  const controller = new AbortController();
  const abort = () => controller.abort();
  let timer = setTimeout(abort, milliseconds);
  renewals.set(controller.signal, (extra) => {
    clearTimeout(timer);
    timer = setTimeout(abort, milliseconds + extra);
  });
  if (callers?.aborted) abort();
  else callers?.addEventListener('abort', abort);
  return {
    signal: controller.signal,
    clear() {
      clearTimeout(timer);
      renewals.delete(controller.signal);
      callers?.removeEventListener('abort', abort);
    },
  };
}

/** What is timed has moved: its time begins anew, and is so much longer. */
export function renewLimit(signal: AbortSignal | null | undefined, extra = 0): void {
  if (signal) renewals.get(signal)?.(extra);
}
