import { takeScriptsAnew } from './laterFiles';
import { findNewVersion } from './newVersion';

const LONGEST_WAIT = 15_000;

/**
 * For a part of the application that a browser fetches apart from the rest. On a bad line it tries until the part
 * has come. A page that was opened before the last update starts anew: its own parts are gone.
 */
export function untilLoaded<Part>(load: () => Promise<Part>): () => Promise<Part> {
  let loading: Promise<Part> | undefined;
  const attempt = async (wait = 1000): Promise<Part> => {
    try {
      return await load();
    } catch (error) {
      const isLost = error instanceof Error && error.name === 'AsyncRequireError';
      // Anything else is a fault of the part itself, if it has come at all.
      if (!isLost && !(await takeScriptsAnew())) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, wait));
    const newer = await findNewVersion().catch(() => undefined);
    newer?.start();
    return attempt(Math.min(2 * wait, LONGEST_WAIT));
  };
  return () => {
    loading ??= attempt();
    return loading;
  };
}
