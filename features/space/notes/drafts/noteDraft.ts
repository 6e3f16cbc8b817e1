import type { Visibility } from '@/domain/base/common';
import { fieldsOf, isRecord, isText } from '@/domain/base/shapes';
import { cutText } from '@/domain/language/cutText';
import type { Note, NoteBase } from '@/domain/records/notes';
import type { PageDocument } from '@/features/space/notes/editorPage/messages';
import { readDeviceJson } from '@/host/device/deviceValues';
import { uid } from '@/store/newIds';
import { isApartFrom, mergeNotes, noteBase, noteVersion, readNoteBase } from '@/store/notes/mergeNotes';
import {
  cleanNoteNodes,
  documentNote,
  hasRuns,
  legacyNodes,
  lineText,
  NOTE_TITLE_LIMIT,
} from '@/store/notes/noteDocument';
import { normalizeNote, noteContentKey } from '@/store/notes/noteOperations';
import type { DeviceValues } from '@/store/storeContext';

/** What has been written and not saved yet. It stays on this device. */
export type NoteDraft = {
  document: PageDocument;
  visibility: Visibility;
  /** The version of a stored note that the person began to change. A new note has none. */
  base?: NoteBase;
};

/** Added to a draft once it has been saved: the id of the note that it was saved as. */
export type SubmittedMark = { id: string };

export type RestoredDraft = {
  /** The note to edit, without the changes in `draft`. */
  base: Note;
  draft: NoteDraft;
  /** The device still had a draft, but it has been saved as a note already, and isn't needed any more. */
  consumed: boolean;
};

/** A new note gets another id each time the editor opens. So the key for a new note depends only on its kind. */
export function noteDraftKey(id: string, stored: boolean, kind: Note['kind'] = 'note'): string {
  return `draft:note:v1:${stored ? `existing:${encodeURIComponent(id)}` : `new:${kind}`}`;
}

export function writeNoteDraft({ document, visibility, base }: NoteDraft, submitted?: SubmittedMark): string {
  const { title, nodes } = document;
  return JSON.stringify({
    version: 1,
    document: { title, nodes: cleanNoteNodes(nodes) },
    visibility,
    base,
    submitted,
  });
}

function readNoteDraft(
  text: string | null | undefined,
): { draft: NoteDraft; mark?: SubmittedMark } | undefined {
  const stored = readDeviceJson(text);
  if (!isRecord(stored) || stored.version !== 1) return undefined;
  const { document, visibility, submitted } = stored;
  if (!isRecord(document) || !isText(document.title) || !Array.isArray(document.nodes)) return undefined;
  if (visibility !== 'private' && visibility !== 'shared') return undefined;
  const title = cutText(document.title, NOTE_TITLE_LIMIT);
  const base = readNoteBase(stored.base);
  const draft: NoteDraft = {
    document: { title, nodes: cleanNoteNodes(document.nodes) },
    visibility,
    ...(base && { base }),
  };
  const { id } = fieldsOf(submitted);
  return isText(id) ? { draft, mark: { id } } : { draft };
}

export const draftNote = (base: Note, { document, visibility }: NoteDraft): Note =>
  normalizeNote(documentNote({ ...base, visibility }, document));

/** Whether the draft was saved, and its note contains what the person wrote. The partner's words may be there too. */
function isSaved({ base, document }: NoteDraft, { id }: SubmittedMark, notes: readonly Note[]): boolean {
  return notes.some((note) => {
    if (note.id !== id && !isApartFrom(id, note)) return false;
    // The draft was of a new note, and that note is there.
    if (!base) return true;
    const written = noteVersion(documentNote(note, document));
    const merged = mergeNotes(base, written, noteVersion(note));
    return noteContentKey(documentNote(note, merged)) === noteContentKey(note);
  });
}

/** @param notes as this device shows them: what waits in the outbox is as good as saved */
export function restoreNoteDraft(
  text: string | null | undefined,
  base: Note,
  notes: readonly Note[] = [],
): RestoredDraft {
  const asStored: NoteDraft = {
    document: { title: base.title, nodes: legacyNodes(base) },
    visibility: base.visibility === 'private' ? 'private' : 'shared',
  };
  const { draft, mark } = readNoteDraft(text) ?? {};
  if (!draft || (mark && isSaved(draft, mark, notes))) {
    return { base, draft: asStored, consumed: draft !== undefined };
  }
  return { base: mark ? { ...base, id: mark.id } : base, draft: withSaved(draft, asStored), consumed: false };
}

/** The draft with what the partner has saved since it was begun. */
function withSaved(draft: NoteDraft, stored: NoteDraft): NoteDraft {
  const { base, document, visibility } = draft;
  if (!base) return draft;
  const merged = mergeNotes(base, document, stored.document);
  const isAccessKept = visibility === (base.visibility ?? 'shared');
  return isAccessKept ? { document: merged, visibility: stored.visibility } : { ...draft, document: merged };
}

export function dropSavedNoteDrafts(deviceValues: DeviceValues, notes: readonly Note[]): void {
  const keys = [noteDraftKey('', false, 'note'), noteDraftKey('', false, 'list')];
  for (const key of [...keys, ...notes.map(({ id }) => noteDraftKey(id, true))]) {
    const read = readNoteDraft(deviceValues.get(key));
    if (read?.mark && isSaved(read.draft, read.mark, notes)) deviceValues.set(key, null);
  }
}

/** Makes a private note of what somebody had typed into a note, but not saved, before the note was deleted. */
export function leftNote(text: string, gone: Note): Note | undefined {
  if (readNoteDraft(text)?.mark) return undefined;
  const { draft } = restoreNoteDraft(text, gone);
  const own = { id: uid(), title: '', text: '', color: gone.color };
  return hasUnsaved(draft, gone) ? draftNote(own, { ...draft, visibility: 'private' }) : undefined;
}

/** Whether the draft has something that would be lost with the note. */
export const hasUnsaved = (draft: NoteDraft, gone: Note): boolean =>
  noteHasContent(draft.document) && noteToCommit(gone, unaskedDraft(draft, gone), gone, true) !== undefined;

/**
 * Adds a photo to the draft under `key`. If there is no draft yet, it makes one from the stored note with this key, or
 * from an empty note.
 */
export function addPhotoToNoteDraft(
  deviceValues: DeviceValues,
  key: string,
  notes: readonly Note[],
  { id, uri }: { id: string; uri: string },
): void {
  const stored = notes.find((note) => noteDraftKey(note.id, true) === key);
  const base: Note = stored ?? { id: '', title: '', text: '', color: '' };
  const { draft } = restoreNoteDraft(deviceValues.get(key), base, notes);
  const { title, nodes } = draft.document;
  const document = { title, nodes: [...nodes, { id, type: 'image', uri, caption: '' } as const] };
  deviceValues.set(key, writeNoteDraft({ ...(stored && { base: noteBase(stored) }), ...draft, document }));
}

export function noteHasContent({ title, nodes }: PageDocument): boolean {
  return title.trim() !== '' || nodes.some((node) => !hasRuns(node) || lineText(node).trim() !== '');
}

/**
 * The draft as it is saved when nobody has asked for that: the partner never gets to read what they couldn't read before.
 *
 * @param before the note as it was saved last. Undefined if it never was
 */
export function unaskedDraft(draft: NoteDraft, before: Note | undefined): NoteDraft {
  const couldRead = before && before.visibility !== 'private';
  return couldRead ? draft : { ...draft, visibility: 'private' };
}

/**
 * The note to store. There is none for a new note that is empty, and for a saved one that has not changed.
 *
 * @param before the note as it was saved last
 * @param saved whether it ever was
 */
export function noteToCommit(base: Note, draft: NoteDraft, before: Note, saved: boolean): Note | undefined {
  if (!saved && !noteHasContent(draft.document)) return undefined;
  const note = draftNote(base, draft);
  return saved && noteContentKey(note) === noteContentKey(before) ? undefined : note;
}
