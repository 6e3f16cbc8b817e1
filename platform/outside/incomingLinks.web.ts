const { href, search } = location;

/** A window that was opened for a sign-in hands its address to the one before, which then closes it. */
const CLOSED_BY_THEN = 3000;

export const incomingLinks = {
  /**
   * A page has an address in any case. It is a link only when it asks for something, and only once: nobody who
   * loads the page again has followed it again.
   */
  async launchLink(): Promise<string | null> {
    if (!search) return null;
    if (opener) await new Promise((resolve) => setTimeout(resolve, CLOSED_BY_THEN));
    if (location.search) history.replaceState(history.state, '', `/${location.hash}`);
    return href;
  },
  /** Another link means another page. */
  watchLinks: (_listener: (link: string) => void) => () => {},
};
