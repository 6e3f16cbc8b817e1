/**
 * A delta: how one version of a long list or map is made from an earlier one. The server computes it, and the device that
 * holds the earlier one applies it. A map counts as the list of its `[key, value]`, in their order.
 */
export type SectionChange = {
  /** The tag of the earlier version. The change can't be applied to any other. */
  from: string;
  /** The new version from its beginning to its end. */
  parts: ChangePart[];
};

export type ChangePart =
  /** Entries of the earlier version, as `slice(start, end)` gives them. */
  | { kept: [start: number, end: number] }
  | { sent: unknown[] }
  /** A record without its value at `path`: the device takes that from the earlier version's entry at `place`. */
  | { lacking: unknown; path: string[]; place: number };

export function withValueAt(record: unknown, [field, ...rest]: string[], value: unknown): unknown {
  if (field === undefined) return value;
  return { ...(record as object), [field]: withValueAt(valueAt(record, [field]), rest, value) };
}

const valueAt = (record: unknown, path: string[]) =>
  path.reduce((value, field) => (value as Record<string, unknown>)[field], record);

/**
 * The list or map with the change applied. A record whose content is the same as before stays the same object, even if
 * the server has sent it again.
 */
export function changedSection(before: object, { parts }: SectionChange): object {
  const isList = Array.isArray(before);
  const held: unknown[] = isList ? before : entriesOf(before as Record<string, unknown>);
  const replaced = new Map(notKept(held, parts).map((entry) => [JSON.stringify(entry), entry]));
  const stretches = parts.map((part) => {
    if ('kept' in part) return held.slice(...part.kept);
    const sent =
      'sent' in part
        ? part.sent
        : [withValueAt(part.lacking, part.path, valueAt(held[part.place], part.path))];
    return sent.map((entry) => replaced.get(JSON.stringify(entry)) ?? entry);
  });
  const entries = ([] as unknown[]).concat(...stretches);
  return isList ? entries : Object.fromEntries(entries as [string, unknown][]);
}

/** With the tens of thousands of keys that years leave, `Object.entries` takes several times as long. */
const entriesOf = (map: Record<string, unknown>) => Object.keys(map).map((key) => [key, map[key]]);

function notKept(held: unknown[], parts: ChangePart[]): unknown[] {
  const kept = new Uint8Array(held.length);
  for (const part of parts) if ('kept' in part) kept.fill(1, ...part.kept);
  return held.filter((_, place) => !kept[place]);
}
