/**
 * The pair's state is never changed in place: whatever changes a list or a map makes a copy of it. Years of
 * messages and rewards take a while to copy, though, one action may touch them several times, and a queue that
 * is replayed does so for each of its actions. What comes out in between is wanted by nobody.
 *
 * So within `inOneGo` a long list or map is copied once, and the steps that follow go on with that copy.
 */
let own: WeakSet<object> | undefined;

/** Runs steps of which only the last result is kept, such as the replay of a queue. May be nested. */
export function inOneGo<Result>(work: () => Result): Result {
  if (own) return work();
  own = new WeakSet();
  try {
    return work();
  } finally {
    own = undefined;
  }
}

/** To be called before steps that may be taken back: what there is so far stays as it is. */
export function keepSoFar(): void {
  if (own) own = new WeakSet();
}

function made<Copy extends object>(copy: Copy): Copy {
  own?.add(copy);
  return copy;
}

export function withItem<Item extends object>(list: Item[], item: Item): Item[] {
  // With a long list, spreading it would take several times as long.
  if (!own?.has(list)) return made(list.concat(item));
  list.push(item);
  return list;
}

export function withItemAt<Item>(list: Item[], place: number, item: Item): Item[] {
  const copy = own?.has(list) ? list : made(list.slice());
  copy[place] = item;
  return copy;
}

export function withoutItemAt<Item>(list: Item[], place: number): Item[] {
  const copy = list.slice();
  copy.splice(place, 1);
  return copy;
}

export function withEntries<Value>(
  map: Record<string, Value>,
  entries: Record<string, Value>,
): Record<string, Value> {
  if (!own?.has(map)) return made({ ...map, ...entries });
  for (const [name, value] of Object.entries(entries)) {
    // Assigning to "__proto__" would do something else.
    Object.defineProperty(map, name, { value, enumerable: true, configurable: true, writable: true });
  }
  return map;
}
