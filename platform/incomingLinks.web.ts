/** A page has an address in any case. It is a link only when it asks for something. */
const { href, search } = location;

export const incomingLinks = {
  launchLink: async (): Promise<string | null> => (search ? href : null),
  /** Another link means another page. */
  watchLinks: (_listener: (link: string) => void) => () => {},
};
