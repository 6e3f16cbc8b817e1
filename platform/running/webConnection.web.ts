const SETTLED = 100;

let cutOff = false;

/** Whether the browser knows that it has no network: then nothing that it sends leaves it. */
export const isCutOff = () => cutOff;

/**
 * Calls `resume` when the page probably has a connection again: it is back online, or somebody looks at it again.
 * Several such events often come together, and lead to one call.
 */
export function watchWebConnectionRecovery(resume: () => void, offline: () => void = () => {}): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const schedule = () => {
    if (document.hidden || timer !== undefined) return;
    timer = setTimeout(() => {
      timer = undefined;
      if (!document.hidden) resume();
    }, SETTLED);
  };
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const lose = () => {
    cutOff = true;
    cancel();
    offline();
  };
  const connect = () => {
    cutOff = false;
  };
  const returns = ['online', 'focus', 'pageshow'];
  for (const event of returns) window.addEventListener(event, schedule);
  document.addEventListener('visibilitychange', schedule);
  window.addEventListener('offline', lose);
  window.addEventListener('online', connect);
  return () => {
    cancel();
    for (const event of returns) window.removeEventListener(event, schedule);
    document.removeEventListener('visibilitychange', schedule);
    window.removeEventListener('offline', lose);
    window.removeEventListener('online', connect);
  };
}
