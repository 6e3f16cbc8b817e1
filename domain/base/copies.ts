/**
 * Copy-on-write for the pair's long lists and maps: a change makes a new list, and the old state stays as it is.
 * **Within `inOneGo`, only the first change of a list copies it**, and the next ones change that copy in place.
 * Otherwise one action that touches the messages three times would copy the messages of years three times. Only
 * `withoutItemAt` makes a copy every time.
 *
 * If a step within `inOneGo` may have to be undone, call `keepSoFar` before it. Then the state before that step stays.
 */
let own: WeakSet<object> | undefined;

/** Runs steps of which only the last result is kept, such as those of one action. May be nested. */
export function inOneGo<Result>(work: () => Result): Result {
  if (own) return work();
  own = new WeakSet();
  try {
    return work();
  } finally {
    own = undefined;
  }
}

/** Call this before steps that may be rolled back. They then copy each list anew and leave the old state as it is. */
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
  // `Object.assign` can't store a field with this name.
  if ([map, entries].some((each) => Object.hasOwn(each, '__proto__'))) return { ...map, ...entries };
  return Object.assign(own?.has(map) ? map : made(copyOf(map)), entries);
}

/** In browsers, with many entries, this takes less than half as long as spreading. */
function copyOf<Value>(map: Record<string, Value>): Record<string, Value> {
  const copy: Record<string, Value> = {};
  for (const name in map) copy[name] = map[name] as Value;
  return copy;
}
