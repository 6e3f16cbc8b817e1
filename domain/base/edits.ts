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
 * How an edit takes each field of a record: with its words, as a whole, or not by itself. A field that is new has to
 * stand here, or what people change in it would not be saved.
 */
export type EditedFields<Entry> = Record<keyof Entry & string, 'words' | 'whole' | 'apart'>;

export function editBetween<Entry extends object>(
  before: Entry,
  after: Entry,
  edited: EditedFields<Entry>,
): Edit {
  const changed = Object.entries(edited).filter(
    ([field, how]) => how !== 'apart' && !sameContent(fieldOf(before, field), fieldOf(after, field)),
  );
  const words = changed.flatMap(([field, how]) =>
    how === 'words' ? [[field, fieldOf(before, field) ?? '']] : [],
  );
  return { fields: changed.map(([field]) => field), words: Object.fromEntries(words) };
}

/** Both edits as one, for a record that never got the first. Without an edit, a save is of the record as a whole. */
export function joinedEdit(first: Edit | undefined, then: Edit | undefined): Edit | undefined {
  if (!first || !then) return undefined;
  return {
    fields: [...new Set([...first.fields, ...then.fields])],
    words: { ...then.words, ...first.words },
  };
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
