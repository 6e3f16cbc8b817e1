import { takeScriptsAnew } from './laterFiles';
import { findNewVersion } from './newVersion';

const LONGEST_WAIT = 15_000;

/**
 * Wraps the `import()` of a part of the application that a browser fetches separately. When the connection fails, it
 * tries again until the part has come. When the server has only a newer build, it reloads the page.
 */
export function untilLoaded<Part>(load: () => Promise<Part>): () => Promise<Part> {
  let loading: Promise<Part> | undefined;
  const attempt = async (wait = 1000): Promise<Part> => {
    try {
      return await load();
    } catch (error) {
      const isLost = error instanceof Error && error.name === 'AsyncRequireError';
      // Any other error is a fault in the part itself. But a browser may also have stored a web page in place of the
      // script, such as the sign-in of a hotel's network. `takeScriptsAnew` then fetches it again.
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
