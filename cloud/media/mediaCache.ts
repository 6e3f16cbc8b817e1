/** An address that can be shown now. */
type Shown = string;

export type MediaCopies = {
  /** The device's own copy, if there is one. Answers at once. */
  find(owner: string, reference: string): Shown | undefined;
  /** The same, made from what lies at `url` if need be. */
  fetch(owner: string, reference: string, url: string): Promise<Shown | null>;
};

/** The device fetches copies of what is on the screen, and must not be kept from anything else by them. */
const AT_ONCE = 2;

/**
 * The one place that knows where the file of a media reference lies now: on the device, or else where the server has said.
 * What lies on the device needs neither a connection nor the server to know of it.
 */
export function createMediaCache(copies: MediaCopies) {
  let owner: string | null = null;
  let urls: Readonly<Record<string, string>> = {};
  /** By reference: the copy, or "" as long as there is none. */
  let found = new Map<string, Shown>();
  /** What is being fetched, by reference. Like `found` it is another one for each owner: late answers go into the old ones. */
  let fetching = new Map<string, Promise<void>>();
  let running = 0;
  let queue: string[] = [];
  /** How many views show a reference. */
  const watched = new Map<string, number>();
  const listeners = new Set<() => void>();

  const changed = () => {
    for (const listener of [...listeners]) listener();
  };

  function copyOf(reference: string): Shown {
    const known = found.get(reference);
    if (known !== undefined || owner === null) return known ?? '';
    const copy = copies.find(owner, reference) ?? '';
    found.set(reference, copy);
    return copy;
  }

  /** "" when there is nothing to show yet. */
  const get = (reference: string): Shown => copyOf(reference) || urls[reference] || '';

  function fetchNext(): void {
    while (running < AT_ONCE && queue.length) void fetch(queue.shift() as string);
  }

  function fetch(reference: string): Promise<void> | undefined {
    const url = urls[reference];
    if (owner === null || !url || copyOf(reference)) return undefined;
    const begun = fetching.get(reference) ?? fetchAnew(owner, reference, url);
    fetching.set(reference, begun);
    return begun;
  }

  async function fetchAnew(forOwner: string, reference: string, url: string): Promise<void> {
    const [ownFound, ownFetching] = [found, fetching];
    running += 1;
    const copy = await copies.fetch(forOwner, reference, url).catch(() => null);
    running -= 1;
    ownFetching.delete(reference);
    if (copy) {
      ownFound.set(reference, copy);
      changed();
    } else if (ownFound === found && urls[reference] !== url) queue.push(reference);
    fetchNext();
  }

  return {
    /** Takes over what a user's snapshot says. Null forgets everything. */
    set(
      newOwner: string | null,
      map: Readonly<Record<string, string>> = {},
      first: readonly string[] = Object.keys(map),
    ): void {
      const isNew = newOwner !== owner;
      if (isNew) [found, fetching] = [new Map(), new Map()];
      owner = newOwner;
      const before = urls;
      urls = newOwner === null ? {} : map;
      // Nearly every reply brings the same map.
      if (isNew || urls !== before) changed();
      queue = [...new Set([...watched.keys(), ...first])];
      fetchNext();
    },

    get,

    /** What a reference is shown by right now. Never downloads. */
    resolve: async (reference: string): Promise<Shown | undefined> => get(reference) || undefined,

    /** The same, but fetches a copy first if there is none. */
    async bring(reference: string): Promise<Shown | undefined> {
      await fetch(reference);
      return get(reference) || undefined;
    },

    /** Shows it by a file that lies here, as long as there is no copy. */
    showBy(file: Shown, forOwner: string, reference: string): void {
      if (forOwner !== owner || copyOf(reference)) return;
      found.set(reference, file);
      changed();
    },

    /** Has the copy fetched before others, as long as it is watched. */
    watch(reference: string): () => void {
      watched.set(reference, (watched.get(reference) ?? 0) + 1);
      if (!queue.includes(reference)) queue.unshift(reference);
      fetchNext();
      let watching = true;
      return () => {
        if (!watching) return;
        watching = false;
        const left = (watched.get(reference) ?? 1) - 1;
        if (left) watched.set(reference, left);
        else watched.delete(reference);
      };
    },

    /** Whether something is shown by this address. */
    isShown: (address: Shown): boolean => [...found.values()].includes(address),

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
