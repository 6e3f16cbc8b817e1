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
  // The one name that can't be assigned to.
  if ([map, entries].some((each) => Object.hasOwn(each, '__proto__'))) return { ...map, ...entries };
  return Object.assign(own?.has(map) ? map : made(copyOf(map)), entries);
}

/** In browsers, with many entries, this takes less than half as long as spreading. */
function copyOf<Value>(map: Record<string, Value>): Record<string, Value> {
  const copy: Record<string, Value> = {};
  for (const name in map) copy[name] = map[name] as Value;
  return copy;
}
