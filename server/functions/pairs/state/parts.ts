/**
 * A long list or map lies in parts of some records each. A part never changes (copy-on-write): what is written anew
 * gets another key. So a server that has read the value before reads only the parts that are new.
 */
export type Part = {
  key: string;
  /** In characters of JSON. */
  length: number;
  /** How many records, or keys of a map, it has. */
  count: number;
};

export type Long = Record<string, unknown> | unknown[];

/** From how many characters of JSON on a part is full. Tests make it smaller. */
export const partSize = { full: 24_000 };

const known = new WeakMap<object, Part[]>();

/** The parts in which the value of a long field is stored; none for any other value. */
export const partsOf = (value: unknown): Part[] => known.get(Object(value)) ?? [];

export const liesIn = (value: Long, parts: Part[]): void => void known.set(value, parts);

/**
 * The JSON of a value, as a list of texts to be written one after the other. `contents` is the JSON of its parts, without
 * the brackets around each. Some pairs have a stored part that is empty.
 */
export const wholeText = (isList: boolean, contents: string[]): string[] => [
  isList ? '[' : '{',
  ...contents.filter(Boolean).flatMap((content, place) => (place > 0 ? [',', content] : content)),
  isList ? ']' : '}',
];

/** Puts a value together from its parts, each of them parsed by itself. */
export function joined(isList: boolean, pieces: Long[]): Long {
  if (isList) return (pieces as unknown[][]).flat();
  const whole: Record<string, unknown> = {};
  for (const piece of pieces as Record<string, unknown>[]) {
    // Assigning to `__proto__` would set the prototype.
    if (Object.hasOwn(piece, '__proto__'))
      return Object.fromEntries(pieces.flatMap((each) => Object.entries(each)));
    for (const name in piece) whole[name] = piece[name];
  }
  return whole;
}

/** The records of one part of this value. */
export function pieceOf(value: Long, parts: Part[], key: string): Long {
  let start = 0;
  for (const part of parts) {
    if (part.key === key) return rangeOf(value, start, start + part.count);
    start += part.count;
  }
  throw new Error('There is no such part');
}

function rangeOf(value: Long, start: number, end: number): Long {
  if (Array.isArray(value)) return value.slice(start, end);
  return Object.fromEntries(
    namesOf(value)
      .slice(start, end)
      .map((name) => [name, value[name]]),
  );
}

const names = new WeakMap<object, string[]>();

/** The names that have a value: JSON leaves out the others, so another server doesn't know of them. */
function namesOf(value: Record<string, unknown>): string[] {
  const found = names.get(value) ?? Object.keys(value).filter((name) => value[name] !== undefined);
  names.set(value, found);
  return found;
}

/** A part that isn't stored yet. `content` is the JSON of its `records`, without the outer brackets. */
export type NewPart = Part & { content: string; records: Long };

/** Divides a value into parts to be stored. Parts of `before` are kept where the value hasn't changed since. */
export function divide(value: Long, before: unknown): { parts: Part[]; added: NewPart[] } {
  const isList = Array.isArray(value);
  const old = Array.isArray(before) === isList ? partsOf(before) : [];
  const entries = isList ? value : namesOf(value);
  const former =
    old.length === 0 ? [] : isList ? (before as unknown[]) : namesOf(before as Record<string, unknown>);
  const isSame = (place: number, other: number) => {
    const entry = entries[place];
    if (entry !== former[other]) return false;
    return isList || (value as Record<string, unknown>)[entry as string] === Object(before)[entry as string];
  };
  const areSame = (start: number, count: number, shift: number) => {
    for (let place = start; place < start + count; place += 1)
      if (!isSame(place, place - shift)) return false;
    return true;
  };

  let first = 0;
  let start = 0;
  for (; first < old.length; first += 1) {
    const { count } = old[first] as Part;
    if (start + count > entries.length || !areSame(start, count, 0)) break;
    start += count;
  }
  let last = old.length;
  let end = entries.length;
  for (const shift = entries.length - former.length; last > first; last -= 1) {
    const { count } = old[last - 1] as Part;
    if (end - count < start || !areSame(end - count, count, shift)) break;
    end -= count;
  }
  if (end > start) {
    // A small part beside the new records is written anew with them. Otherwise each new record would become a part of
    // its own.
    const isSmall = (part?: Part) => part !== undefined && part.length < partSize.full / 2;
    if (first > 0 && isSmall(old[first - 1])) {
      first -= 1;
      start -= old[first]?.count ?? 0;
    } else if (last < old.length && isSmall(old[last])) {
      end += old[last]?.count ?? 0;
      last += 1;
    }
  }
  const added = fill(value, entries, start, end);
  const parts = [
    ...old.slice(0, first),
    ...added.map(({ key, length, count }) => ({ key, length, count })),
    ...old.slice(last),
  ];
  return { parts, added };
}

function fill(value: Long, entries: unknown[], start: number, end: number): NewPart[] {
  const added: NewPart[] = [];
  for (let place = start; place < end; ) {
    const from = place;
    const texts: string[] = [];
    for (let length = 0; place < end && length < partSize.full; place += 1) {
      const text = textOf(value, entries[place]);
      texts.push(text);
      length += text.length + 1;
    }
    const content = texts.join();
    const records = rangeOf(value, from, place);
    added.push({
      key: crypto.randomUUID().slice(-12),
      length: content.length,
      count: place - from,
      content,
      records,
    });
  }
  return added;
}

function textOf(value: Long, entry: unknown): string {
  if (Array.isArray(value)) return JSON.stringify(entry) ?? 'null';
  return `${JSON.stringify(entry)}:${JSON.stringify(value[entry as string])}`;
}
