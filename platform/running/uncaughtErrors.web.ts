export function watchUncaughtErrors(listener: (fatal: boolean) => void): void {
  window.addEventListener('error', ({ message }) => {
    // Browsers report this one for layouts that take two rounds, and nothing is wrong then.
    if (!message.startsWith('ResizeObserver loop')) listener(false);
  });
}
