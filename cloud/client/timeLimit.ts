/** A signal that fires after some time, or together with the caller's own. To be cleared when the work ends. */
export function timeLimit(milliseconds: number, callers?: AbortSignal | null) {
  const controller = new AbortController();
  const abort = () => controller.abort();
  const timer = setTimeout(abort, milliseconds);
  if (callers?.aborted) abort();
  else callers?.addEventListener('abort', abort);
  return {
    signal: controller.signal,
    clear() {
      clearTimeout(timer);
      callers?.removeEventListener('abort', abort);
    },
  };
}
