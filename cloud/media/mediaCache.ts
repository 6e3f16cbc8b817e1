/** An address that can be shown now. */
type Shown = string;

export type FetchCopy = (owner: string, reference: string, url?: string) => Promise<Shown | null | undefined>;

/** The device fetches copies of what is on the screen, and must not be kept from anything else by them. */
const AT_ONCE = 2;

const isLocal = (address = '') => address !== '' && !/^https?:/.test(address);

/**
 * What every media reference is shown by: the address that the server gave, until the device has a copy of its
 * own. Answers that arrive for an earlier owner, or for a reference that is gone, change nothing.
 */
export function createMediaCache(fetchCopy: FetchCopy, releaseAddress: (address: Shown) => void) {
  let owner: string | null = null;
  /** Rises whenever the owner changes. */
  let generation = 0;
  let running = 0;
  let resolved = new Map<string, Shown>();
  let urls: Readonly<Record<string, string>> = {};
  let known = new Set<string>();
  /** The last `set` also named references without an address. */
  let hadMore = false;
  let queue: string[] = [];
  /** How many views show a reference. */
  const watched = new Map<string, number>();
  /** By reference: a token of the latest fetch. What earlier ones bring is dropped. */
  const inFlight = new Map<string, object>();
  const listeners = new Set<() => void>();

  const changed = () => {
    for (const listener of [...listeners]) listener();
  };
  const release = (address: Shown | null | undefined) => {
    if (address) releaseAddress(address);
  };
  const stillWanted = (reference: string, since: number) => generation === since && known.has(reference);

  function set(
    newOwner: string | null,
    map: Readonly<Record<string, string>> = {},
    more: readonly string[] = [],
    first: readonly string[] = Object.keys(map),
  ): void {
    // Nearly every reply brings the same map, and after years it has many thousands of files.
    if (newOwner !== owner || map !== urls || more.length > 0 || hadMore) takeOver(newOwner, map, more);
    queue = [...new Set([...watched.keys(), ...first])];
    fetchNext();
  }

  function takeOver(
    newOwner: string | null,
    map: Readonly<Record<string, string>>,
    more: readonly string[],
  ): void {
    const sameOwner = newOwner === owner;
    hadMore = more.length > 0;
    if (!sameOwner) {
      generation += 1;
      inFlight.clear();
    }
    owner = newOwner;
    urls = newOwner === null ? {} : map;
    known = new Set(newOwner === null ? [] : [...more, ...Object.keys(map)]);

    const previous = resolved;
    resolved = new Map();
    for (const reference of known) {
      const copy = sameOwner ? previous.get(reference) : undefined;
      const address = isLocal(copy) ? copy : urls[reference];
      if (address) resolved.set(reference, address);
    }
    let differs = previous.size !== resolved.size;
    for (const [reference, address] of previous) {
      if (resolved.get(reference) === address) continue;
      differs = true;
      release(address);
    }
    if (differs) changed();
  }

  function fetchNext(): void {
    while (owner !== null && running < AT_ONCE && queue.length) {
      const reference = queue.shift() as string;
      if (!known.has(reference) || isLocal(resolved.get(reference)) || inFlight.has(reference)) continue;
      void fetch(owner, reference);
    }
  }

  async function fetch(forOwner: string, reference: string): Promise<void> {
    const since = generation;
    const url = urls[reference];
    const token = {};
    inFlight.set(reference, token);
    running += 1;
    try {
      const copy = await fetchCopy(forOwner, reference, url || undefined);
      if (stillWanted(reference, since)) take(reference, copy);
      else release(copy);
    } catch {
      // The address that the server gave goes on being shown.
    }
    running -= 1;
    if (inFlight.get(reference) === token) {
      inFlight.delete(reference);
      const outdated = urls[reference] !== url && !isLocal(resolved.get(reference));
      if (stillWanted(reference, since) && outdated) queue.push(reference);
    }
    fetchNext();
  }

  function take(reference: string, copy: Shown | null | undefined): void {
    const before = resolved.get(reference);
    if (!copy || before === copy) return;
    release(before);
    resolved.set(reference, copy);
    changed();
  }

  return {
    /** Takes over what a user's snapshot says. Null forgets everything. */
    set,

    /** What a reference is shown by, looked up on the device if need be. Never downloads. */
    async resolve(reference: string): Promise<Shown | undefined> {
      const address = resolved.get(reference);
      if (address || owner === null || !known.has(reference)) return address;
      const since = generation;
      const copy = await fetchCopy(owner, reference);
      if (!copy) return undefined;
      if (!stillWanted(reference, since)) {
        release(copy);
        return undefined;
      }
      const arrived = resolved.get(reference);
      if (!arrived) take(reference, copy);
      else if (arrived !== copy) release(copy);
      return arrived ?? copy;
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

    /** "" when there is nothing to show yet. */
    get: (reference: string): Shown => resolved.get(reference) ?? '',

    /** Whether something is shown by this address. */
    isShown: (address: Shown): boolean => [...resolved.values()].includes(address),

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
