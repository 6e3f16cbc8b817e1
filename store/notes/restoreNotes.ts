/*
 * Builds notes out of data of unknown shape. `restoreNote` checks the fields of the note itself
 * and hands each block to `restoreBlock`, which answers undefined for a block it can't use;
 * `flatMap` then leaves that one out, so a bad block doesn't cost the whole note. Saving a note
 * goes through `restoreNote` as well, so what is dropped here doesn't reach the saved note either.
 */
import {
  fields,
  isFiniteNumber,
  isFlag,
  isPerson,
  isRecord,
  isText,
  oneOf,
  optional,
} from '@/domain/base/shapes';
import type { Note, NoteBlock, NoteImage, NoteLink } from '@/domain/records/notes';
import { restoreRecords, soundFields } from '@/store/restoreRecords';
import { cleanNoteNodes } from './noteDocument';

/**
 * Also colors the read-only note made from a message's copy, since such a copy holds no color.
 */
export const PLAIN_NOTE_COLOR = '#30232F';

export function restoreNotes(stored: unknown): Note[] {
  return restoreRecords(stored, restoreNote);
}

/** Reads a note from any version of the application, and adds missing fields. Undefined if it has no id or title. */
export function restoreNote(value: unknown): Note | undefined {
  const { id, title, document, blocks, checks, ...more } = soundFields<Note>(value, {
    id: isText,
    title: isText,
    color: isText,
    document: Array.isArray,
    blocks: Array.isArray,
    text: isText,
    checks: Array.isArray,
    kind: oneOf('note', 'list'),
    visibility: oneOf('shared', 'private'),
    collection: isText,
    owner: isPerson,
    sharedOnce: isFlag,
    leftOver: isFlag,
    writtenAt: fields<NonNullable<Note['writtenAt']>>({
      me: optional(isFiniteNumber),
      partner: optional(isFiniteNumber),
    }),
    createdAt: isFiniteNumber,
    updatedAt: isFiniteNumber,
  });
  // An empty id is refused, but an empty title is kept: cards put a title of their own in its
  // place.
  if (!id || title === undefined) return undefined;
  // The defaults stand before `...more`, so that a stored color or text replaces them. Lists are
  // added only where the note has them.
  return {
    id,
    title,
    color: PLAIN_NOTE_COLOR,
    text: '',
    ...more,
    ...(document && { document: cleanNoteNodes(document) }),
    ...(blocks && { blocks: blocks.flatMap((block) => restoreBlock(block) ?? []) }),
    ...(checks && { checks: writtenItems(checks).map(({ text, done }) => ({ text, done: Boolean(done) })) }),
  };
}

type Fields = Record<string, unknown>;

const writtenItems = (items: unknown): (Fields & { text: string })[] =>
  Array.isArray(items) ? items.filter((item) => isRecord(item) && isText(item.text)) : [];

function restoreBlock(value: unknown): NoteBlock | undefined {
  if (!isRecord(value) || !isText(value.id)) return undefined;
  const { id, type } = value;
  switch (type) {
    case 'text':
      return isText(value.text) ? { id, type, text: value.text } : undefined;
    case 'checklist': {
      // An item without an id gets one from its block and its place among the items that are kept:
      // in block "b", `[{ text: 'x' }, 5, { text: 'y' }]` gives "b:0" and "b:1".
      const items = writtenItems(value.items).map(({ text, done, ...item }, index) => ({
        id: isText(item.id) ? item.id : `${id}:${index}`,
        text,
        done: Boolean(done),
      }));
      return { id, type, items };
    }
    case 'image': {
      const image = soundFields<Omit<NoteImage, 'id' | 'type'>>(value, {
        caption: isText,
        uri: isText,
        imageKey: isText,
      });
      // An image stays even with neither `uri` nor `imageKey`, unlike a link, which is dropped
      // without its `url`.
      return { caption: '', ...image, id, type };
    }
    case 'link': {
      const { url, ...link } = soundFields<Omit<NoteLink, 'id' | 'type'>>(value, {
        url: isText,
        title: isText,
        description: isText,
        imageUri: isText,
        imageKey: isText,
        preview: oneOf('ready', 'unavailable'),
      });
      return url === undefined ? undefined : { title: '', ...link, url, id, type };
    }
    default:
      return undefined;
  }
}
