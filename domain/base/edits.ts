import { mergeTexts } from './mergeTexts';
import { sameContent } from './sameContent';
import { isRecord, isText, listOf, oneOf, optional, fields as shape } from './shapes';

/**
 * What somebody has changed in a record. It is sent with their save, which then replaces only these `fields`. So what
 * the partner has changed in other fields meanwhile stays.
 */
export type Edit = {
  fields: string[];
  /** By field name, the earlier text of those changed fields that people write in. */
  words: Record<string, string>;
  /** The record is new, unless the partner has made the same one at the same time. */
  isNew?: true;
};

export const isEdit = shape<Edit>({ fields: listOf(isText), words: isRecord, isNew: optional(oneOf(true)) });

/** Whether nothing was changed before «Сохранить» was pressed. Such a save doesn't bring back a deleted record. */
export const isIdleEdit = (edit: unknown): boolean => isEdit(edit) && edit.fields.length === 0;

export const fieldOf = (record: object, field: string): unknown => (record as Record<string, unknown>)[field];

/**
 * How edits and deletions treat each field of a record:
 *
 * - "words" are written by people. An edit keeps what the partner has written there meanwhile, and whoever hasn't seen
 *   those words yet can't delete the record.
 * - "photo" is replaced by an edit. Whoever hasn't seen that there is a photo can't delete the record either.
 * - "whole" is replaced by an edit, too, but doesn't protect the record from being deleted.
 * - "apart" is left out by `editBetween`, and doesn't protect the record either.
 */
export type WrittenFields<Entry> = Record<NameIn<Entry>, 'words' | 'photo' | 'whole' | 'apart'>;

/** The field names of all kinds of records in a union. A plain `keyof` has only those that they share. */
type NameIn<Entry> = Entry extends unknown ? keyof Entry & string : never;

/** The fields that an edit may name. */
export type EditedIn<Fields> = {
  [Field in keyof Fields]: Fields[Field] extends 'apart' ? never : Field;
}[keyof Fields];

export function editBetween<Entry extends object>(
  before: Entry,
  after: Entry,
  written: WrittenFields<Entry>,
): Edit {
  const changed = Object.entries(written).filter(
    ([field, how]) => how !== 'apart' && !sameContent(fieldOf(before, field), fieldOf(after, field)),
  );
  const words = changed.flatMap(([field, how]) =>
    how === 'words' ? [[field, fieldOf(before, field) ?? '']] : [],
  );
  return { fields: changed.map(([field]) => field), words: Object.fromEntries(words) };
}

/**
 * Joins the edits of two saves of which only the second is sent. If one of the two has no edit, the result is
 * undefined, and the save that is sent replaces the whole record.
 */
export function joinedEdit(first: Edit | undefined, then: Edit | undefined): Edit | undefined {
  if (!first || !then) return undefined;
  return {
    fields: [...new Set([...first.fields, ...then.fields])],
    words: { ...then.words, ...first.words },
  };
}

/**
 * Applies an edit to the stored record, which the partner may have changed since. Applying it again changes nothing.
 *
 * @param longText the field that is merged line by line. If the edit replaces words of the partner in another field,
 * they are added at the end of this one.
 */
export function withEdit<Entry extends object>(
  stored: Entry,
  given: Entry,
  { fields, words }: Edit,
  longText: keyof Entry & string,
): Entry {
  const changes: Record<string, unknown> = {};
  const lost: string[] = [];
  for (const field of new Set(fields)) {
    const mine = fieldOf(given, field);
    const theirs = fieldOf(stored, field);
    changes[field] = mine;
    const before = Object.hasOwn(words, field) ? words[field] : undefined;
    if (!isText(before) || !isText(theirs) || !theirs.trim() || theirs === before || theirs === mine)
      continue;
    if (field !== longText) lost.push(theirs);
    else changes[field] = mergeTexts(before, isText(mine) ? mine : '', theirs) || mine;
  }
  const merged = { ...stored, ...changes };
  if (lost.length === 0) return merged;
  return { ...merged, [longText]: [fieldOf(merged, longText), ...lost].filter(Boolean).join('\n') };
}
