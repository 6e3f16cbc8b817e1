import { localClock } from '@/domain/base/localTime';
import { messageOf, messagesNamed, withoutHeld } from '@/domain/dialogue/messages';
import { cutText } from '@/domain/language/cutText';
import type { ChatMessage, SharedNoteSnapshot } from '@/domain/records/dialogue';
import type { Note, NoteNode } from '@/domain/records/notes';
import type { PairState, Person } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { cleanNoteNodes, hasRuns, legacyNodes, lineText } from './noteDocument';
import { PLAIN_NOTE_COLOR } from './restoreNotes';

/** Copies of notes in the dialogue: how a note gets there, what its card shows, and what the card opens. */

const UNTITLED = 'Запись';
const EXCERPT_LENGTH = 160;

export function sharedNoteSnapshot(note: Note): SharedNoteSnapshot {
  return { sourceId: note.id, title: note.title, nodes: cleanNoteNodes(legacyNodes(note)) };
}

export function sharedNoteLabel(snapshot: Pick<SharedNoteSnapshot, 'title'>): string {
  return `Заметка: ${snapshot.title || UNTITLED}`;
}

export const noteCardId = (noteId: string) => `shared-note:${noteId}`;

/** Whether somebody has sent a copy of the note into the dialogue, where it stays when the note is hidden or deleted. */
export const isPassedOn = ({ messages }: Pick<PairState, 'messages'>, noteId: string): boolean =>
  messages.some(({ id, sharedNote }) => sharedNote?.sourceId === noteId && id !== noteCardId(noteId));

/** The message that announces a note. Its id is made from the note's, so that there is only one such message. */
export function noteShareMessage(note: Note, from: Person, createdAt: number): ChatMessage {
  const sharedNote = sharedNoteSnapshot(note);
  return {
    id: noteCardId(note.id),
    from,
    text: sharedNoteLabel(sharedNote),
    sharedNote,
    createdAt,
    time: localClock(createdAt),
  };
}

/**
 * For notes that are being deleted: if a note is private by now, removes the message that announced it. Without the
 * note, nothing would tell that this message has to stay hidden from the partner.
 */
export function withoutCards<State extends Pick<PairState, 'messages'>>(state: State, notes: Note[]): State {
  const cards = new Set(
    notes.flatMap(({ id, visibility }) => (visibility === 'private' ? noteCardId(id) : [])),
  );
  const isGone = ({ id }: ChatMessage) => cards.has(id);
  return cards.size > 0 && messagesNamed(state.messages, ...cards).some(isGone)
    ? withoutHeld(state, isGone)
    : state;
}

/** The beginning of the note in one line, after the line that is its title. */
export function sharedNoteExcerpt(snapshot: Partial<Pick<SharedNoteSnapshot, 'nodes' | 'title'>>): string {
  let excerpt = '';
  const [first, ...others] = cleanNoteNodes(snapshot.nodes);
  const repeats = first && lineText(first).trim() === snapshot.title;
  for (const node of first && !repeats ? [first, ...others] : others) {
    for (const piece of nodeTexts(node)) {
      excerpt = `${excerpt}${piece}`.replace(/\s+/g, ' ');
      if (excerpt.length >= EXCERPT_LENGTH) {
        return `${cutText(excerpt.trim(), EXCERPT_LENGTH - 1).trimEnd()}…`;
      }
    }
    excerpt += ' ';
  }
  return excerpt.trim();
}

function nodeTexts(node: NoteNode): string[] {
  if (hasRuns(node)) return node.runs.map((run) => run.text);
  return [node.type === 'link' ? node.title : node.caption];
}

type Dialogue = Pick<PairState, 'activePerson' | 'notes' | 'messages'>;

const readableNote = (state: Pick<Dialogue, 'activePerson' | 'notes'>, id: string): Note | undefined =>
  state.notes.find((note) => note.id === id && canReadEntry(note, state.activePerson));

/**
 * The content for a message with a note: the note as it is now. A forwarded message gets the copy in the message that
 * was forwarded (`sourceMessageId`) instead. Undefined if that note or message is gone, or the person may not read the
 * note.
 */
export function sharedNoteSource(
  state: Dialogue,
  { sourceId, sourceMessageId }: SharedNoteSnapshot,
): SharedNoteSnapshot | undefined {
  if (!sourceMessageId) {
    const note = readableNote(state, sourceId);
    return note && sharedNoteSnapshot(note);
  }
  const source = messageOf(state, sourceMessageId)?.sharedNote;
  const isCopy = source?.sourceId === sourceId && Array.isArray(source.nodes);
  return isCopy ? { ...source, nodes: cleanNoteNodes(source.nodes) } : undefined;
}

/** What a message shows of its note. Until the server has the message, it holds only ids, and no copy of the note. */
export function sharedNoteView(state: Dialogue, reference: SharedNoteSnapshot): SharedNoteSnapshot {
  if (Array.isArray(reference.nodes)) return { ...reference, nodes: cleanNoteNodes(reference.nodes) };
  const source = sharedNoteSource(state, reference);
  return source ?? { ...reference, title: reference.title || UNTITLED, nodes: [] };
}

/** What opens from a message with a note: the note itself, or else the message's copy of it, which can only be read. */
export function sharedNoteTarget(
  state: Pick<PairState, 'activePerson' | 'notes'>,
  reference: SharedNoteSnapshot,
  messageId: string,
): { note: Note; readOnly: boolean } {
  const note = readableNote(state, reference.sourceId);
  return note
    ? { note, readOnly: false }
    : { note: sharedNoteDocument(reference, messageId), readOnly: true };
}

export function sharedNoteDocument(snapshot: SharedNoteSnapshot, messageId: string): Note {
  return {
    id: `shared-note:${messageId}`,
    title: snapshot.title || UNTITLED,
    text: '',
    color: PLAIN_NOTE_COLOR,
    visibility: 'shared',
    document: cleanNoteNodes(snapshot.nodes),
  };
}
