const { href, search } = location;

/** In milliseconds. A window that was opened for a sign-in is closed within this time by the window that opened it. */
const CLOSED_BY_THEN = 3000;

export const incomingLinks = {
  /**
   * A page always has an address. It counts as a link only if it has a query, and only once: whoever loads the page
   * again hasn't followed the link again, so the query is taken out of the address.
   */
  async launchLink(): Promise<string | null> {
    if (!search) return null;
    if (opener) await new Promise((resolve) => setTimeout(resolve, CLOSED_BY_THEN));
    if (location.search) history.replaceState(history.state, '', `/${location.hash}`);
    return href;
  },
  /** In a browser, another link loads another page. */
  watchLinks: (_listener: (link: string) => void) => () => {},
};
