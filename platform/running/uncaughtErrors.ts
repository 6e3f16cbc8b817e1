type Handler = (error: unknown, fatal?: boolean) => void;
type Runtime = { ErrorUtils?: { getGlobalHandler(): Handler; setGlobalHandler(handler: Handler): void } };

/** Calls the listener with every error that nobody has caught, before the runtime deals with it. */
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
