import { type Check, isRecord } from '../domain/shapes';

/**
 * Notes, wishes and memories come whole, with an action or in a stored state, from any version. One field of
 * another kind than it should be is no reason to lose the rest: only that field is dropped.
 */
export function soundFields<Fields extends object>(
  value: unknown,
  checks: { [Name in keyof Fields]?: Check },
): Partial<Fields> {
  const fields = isRecord(value) ? value : {};
  const known = Object.entries(checks as Record<string, Check>);
  const broken = new Set(known.filter(([name, check]) => !check(fields[name])).map(([name]) => name));
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !broken.has(name))) as Partial<Fields>;
}

/** The records of a stored list that are any good, each id once. */
export function restoreRecords<Stored extends { id: string }>(
  stored: unknown,
  restore: (value: unknown) => Stored | undefined,
): Stored[] {
  const records = new Map<string, Stored>();
  for (const value of Array.isArray(stored) ? stored : []) {
    const record = restore(value);
    if (record && !records.has(record.id)) records.set(record.id, record);
  }
  return [...records.values()];
}
