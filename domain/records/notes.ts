import type { Person, Visibility } from '@/domain/base/common';

/** A style that a run doesn't have is absent, not false: notes are compared by their content. */
export type NoteRun = { text: string; bold?: boolean; italic?: boolean; underline?: boolean };

export type NoteTextNode = { id: string; type: 'paragraph' | 'heading'; runs: NoteRun[] };

export type NoteCheckNode = { id: string; type: 'check'; runs: NoteRun[]; done: boolean };

/** Has at least one of `uri` and `imageKey`. */
export type NoteImage = {
  id: string;
  type: 'image';
  caption: string;
  uri?: string;
  /** Names one of the photos that come with the application. It shows if there is no `uri`. */
  imageKey?: string;
};

export type NoteLink = {
  id: string;
  type: 'link';
  url: string;
  title: string;
  description?: string;
  imageUri?: string;
  imageKey?: string;
  preview?: 'ready' | 'unavailable';
};

export type NoteNode = NoteTextNode | NoteCheckNode | NoteImage | NoteLink;

/** What the rich-text editor writes: at most 500 nodes in reading order. */
export type NoteDocument = NoteNode[];

export type NoteTextBlock = { id: string; type: 'text'; text: string };

export type NoteChecklistItem = { id: string; text: string; done: boolean };

export type NoteChecklist = { id: string; type: 'checklist'; items: NoteChecklistItem[] };

/** Successive lines of text are one block together, and so are successive check items. */
export type NoteBlock = NoteTextBlock | NoteChecklist | NoteImage | NoteLink;

export type NoteCheck = { text: string; done: boolean };

/**
 * The content of a note is its `document`. Older notes have only `blocks`, and the oldest only `text` and `checks`.
 * Every save also writes the older forms, for readers that need only plain text, such as lists and the search.
 */
export type Note = {
  id: string;
  title: string;
  /** "#" and six hexadecimal digits. */
  color: string;
  document?: NoteDocument;
  blocks?: NoteBlock[];
  text: string;
  /** Absent when the note has nothing to tick. */
  checks?: NoteCheck[];
  kind?: 'note' | 'list';
  visibility?: Visibility;
  /** New notes have none. An older note with "wishes" here gets a heart in the list of notes. */
  collection?: string;
  /** The author; of a private note, who made it private. */
  owner?: Person;
  /** The note has been announced in the dialogue, which happens once. */
  sharedOnce?: boolean;
  /** A copy of what was a shared note, for the person who had written in it when the partner made it private. */
  leftOver?: boolean;
  /** When each of the two has saved it last. Absent in older notes. */
  writtenAt?: Partial<Record<Person, number>>;
  createdAt?: number;
  updatedAt?: number;
};

/** The part of a note that people change in the editor. */
export type NoteVersion = { title: string; nodes: NoteNode[] };

/** A line of a `NoteBase`: its id and type, and what people write or tick in it. */
export type NoteBaseLine = {
  id: string;
  type: NoteNode['type'];
  runs?: NoteRun[];
  done?: boolean;
  caption?: string;
};

/**
 * The version of a note with which a person began to write. It is sent along with their save, so that the changes of
 * both stay if the partner has saved in between.
 */
export type NoteBase = Pick<Note, 'title' | 'visibility' | 'writtenAt'> & { lines: NoteBaseLine[] };
