/** The address of a photo or recording that can be shown or played at once, unlike its reference. */
type Shown = string;

export type MediaCopies = {
  /** The device's own copy, if there is one. Answers at once. */
  find(owner: string, reference: string): Shown | undefined;
  /** The device's own copy. If there is none, it is downloaded from `url`. */
  fetch(owner: string, reference: string, url: string): Promise<Shown | null>;
};

/** How many copies are fetched at once. More of them could slow down whatever else the device asks the server for. */
const AT_ONCE = 2;

/**
 * Finds for a media reference the address at which it can be shown now: that of the device's own copy, or else the one
 * that the server has told. A copy is also found without a connection.
 */
export function createMediaCache(copies: MediaCopies) {
  let owner: string | null = null;
  let urls: Readonly<Record<string, string>> = {};
  /** By reference: the copy, or "" as long as there is none. */
  let found = new Map<string, Shown>();
  /**
   * What is being fetched, by reference. This map and `found` are replaced when another user signs in, so that copies
   * which still arrive for the last one change nothing.
   */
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

  /** The address at which a reference can be shown now, or "" while there is none. */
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
    /**
     * Takes over the addresses from a user's snapshot. Copies of the references in `first` are fetched before others.
     * Null forgets everything.
     */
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
      // Most snapshots come with the same map, and then the views needn't be told.
      if (isNew || urls !== before) changed();
      queue = [...new Set([...watched.keys(), ...first])];
      fetchNext();
    },

    get,

    /** The address at which a reference can be shown now. Downloads nothing. */
    resolve: async (reference: string): Promise<Shown | undefined> => get(reference) || undefined,

    /** Like `resolve`, but if the device has no copy, one is fetched first. */
    async bring(reference: string): Promise<Shown | undefined> {
      await fetch(reference);
      return get(reference) || undefined;
    },

    /** From now on, this file on the device is shown for the reference, unless there is a copy already. */
    showBy(file: Shown, forOwner: string, reference: string): void {
      if (forOwner !== owner || copyOf(reference)) return;
      found.set(reference, file);
      changed();
    },

    /** For a view that shows the reference: its copy is fetched before others until the returned function is called. */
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

    /** Whether this file of the device is shown for some reference, and so has to stay. */
    isShown: (address: Shown): boolean => [...found.values()].includes(address),

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
