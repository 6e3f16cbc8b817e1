import { sameContent } from './sameContent';
import { isRecord, isText, listOf, fields as shape } from './shapes';

/**
 * What somebody has changed in a record. With it a save leaves alone what the partner has changed meanwhile, also
 * when it comes late.
 */
export type Edit = {
  /** Names of the fields. */
  fields: string[];
  /** What the words among them were. */
  words: Record<string, string>;
};

export const isEdit = shape<Edit>({ fields: listOf(isText), words: isRecord });

/** Somebody has pressed «Сохранить» without having changed anything, which brings nothing back that is gone. */
export const isIdleEdit = (edit: unknown): boolean => isEdit(edit) && edit.fields.length === 0;

const fieldOf = (record: object, field: string): unknown => (record as Record<string, unknown>)[field];

/**
 * @param written the fields in which people write
 * @param others all else that can be edited
 */
export function editBetween<Entry extends object>(
  before: Entry,
  after: Entry,
  written: readonly (keyof Entry & string)[],
  others: readonly (keyof Entry & string)[],
): Edit {
  const changed = [...written, ...others].filter((field) => !sameContent(before[field], after[field]));
  const words = changed
    .filter((field) => written.includes(field))
    .map((field) => [field, before[field] ?? '']);
  return { fields: changed, words: Object.fromEntries(words) };
}

/**
 * The record as the other one has left it, with the edit.
 *
 * @param longText gets what the other one has written in the same fields, so that no words are lost
 */
export function withEdit<Entry extends object>(
  stored: Entry,
  given: Entry,
  { fields, words }: Edit,
  longText: keyof Entry & string,
): Entry {
  const changes = Object.fromEntries(fields.map((field) => [field, fieldOf(given, field)]));
  const lost = fields.flatMap((field) => {
    const theirs = fieldOf(stored, field);
    if (!Object.hasOwn(words, field) || typeof theirs !== 'string' || !theirs.trim()) return [];
    return theirs === words[field] || theirs === fieldOf(given, field) ? [] : [theirs];
  });
  const merged = { ...stored, ...changes };
  if (lost.length === 0) return merged;
  return { ...merged, [longText]: [fieldOf(merged, longText), ...lost].filter(Boolean).join('\n') };
}
