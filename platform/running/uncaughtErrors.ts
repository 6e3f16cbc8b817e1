type Handler = (error: unknown, fatal?: boolean) => void;
type Runtime = { ErrorUtils?: { getGlobalHandler(): Handler; setGlobalHandler(handler: Handler): void } };

/** Tells the listener of each error that nobody has caught, but only whether it is fatal. */
export function watchUncaughtErrors(listener: (fatal: boolean) => void): void {
  const { ErrorUtils } = globalThis as Runtime;
  if (!ErrorUtils) return;
  const handle = ErrorUtils.getGlobalHandler();
  ErrorUtils.setGlobalHandler((error, fatal = false) => {
    try {
      listener(fatal);
    } finally {
      handle(error, fatal);
    }
  });
}
