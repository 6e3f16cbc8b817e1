import { type Check, type Checks, fieldsOf } from '@/domain/base/shapes';

/**
 * The fields of a record that are of the right type. Records come with actions and from stored states of any version.
 * If one field is wrong, only that is dropped, and not the whole record.
 */
export function soundFields<Fields extends object>(
  value: unknown,
  checks: Required<Checks<Fields>>,
): Partial<Fields> {
  const fields = fieldsOf(value);
  const known = Object.entries(checks as Record<string, Check>);
  const broken = new Set(known.filter(([name, check]) => !check(fields[name])).map(([name]) => name));
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !broken.has(name))) as Partial<Fields>;
}

/** The valid records of a stored list, each id once. `restore` mends what it can, and gives nothing for the others. */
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

/** As `restoreRecords`, but a record is either kept unchanged or dropped. */
export function soundRecords<Stored extends { id: string }>(
  stored: unknown,
  isSound: (value: unknown) => value is Stored,
): Stored[] {
  return restoreRecords(stored, (value) => (isSound(value) ? value : undefined));
}
