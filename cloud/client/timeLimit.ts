/** By signal, the function that restarts its timer. */
const renewals = new WeakMap<AbortSignal, (extra: number) => void>();

/**
 * Makes a signal for one request. It aborts the request when no data has moved for some time, or when `callers`, the
 * caller's own signal, is aborted. Has to be cleared when the request has ended.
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

/** Data has moved: restarts the time limit behind this signal. This time it lasts `extra` milliseconds longer. */
export function renewLimit(signal: AbortSignal | null | undefined, extra = 0): void {
  if (signal) renewals.get(signal)?.(extra);
}
