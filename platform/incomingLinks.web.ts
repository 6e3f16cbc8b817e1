const { href, search } = location;

export const incomingLinks = {
  /**
   * A page has an address in any case. It is a link only when it asks for something, and only once: nobody who
   * loads the page again has followed it again.
   */
  async launchLink(): Promise<string | null> {
    if (!search) return null;
    history.replaceState(history.state, '', location.pathname + location.hash);
    return href;
  },
  /** Another link means another page. */
  watchLinks: (_listener: (link: string) => void) => () => {},
};
