import { messageOf, withMessage } from '@/domain/dialogue/messages';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import type { ActionOf, NoteAction } from '@/store/actions';
import { isLinkPreview } from '@/store/dialogue/storedMessages';
import { rewardContribution } from '@/store/rewards/contribution';
import {
  applyNoteLinkPreview,
  normalizeNote,
  noteContentKey,
  noteShareText,
  toggleNoteCheck,
} from './noteOperations';
import { restoreNote } from './restoreNotes';
import { noteShareMessage } from './sharedNotes';

export function reduceNote(state: PairState, action: NoteAction): PairState {
  if (action.type === 'NOTE_SAVE') return saveNote(state, action);

  const note = state.notes.find(({ id }) => id === action.id);
  if (!note || !canReadEntry(note, state.activePerson)) return state;
  switch (action.type) {
    case 'NOTE_DELETE':
      return { ...state, notes: state.notes.filter((other) => other !== note) };
    case 'NOTE_CHECK':
      return replaceNote(state, note, toggleNoteCheck(note, action.index));
    case 'NOTE_LINK_PREVIEW': {
      const { person, nodeId, url, preview } = action;
      if (person !== state.activePerson || !isLinkPreview(preview)) return state;
      return replaceNote(state, note, applyNoteLinkPreview(note, nodeId, url, preview));
    }
    default:
      return state;
  }
}

function replaceNote(state: PairState, note: Note, next: Note): PairState {
  if (next === note) return state;
  return { ...state, notes: state.notes.map((other) => (other === note ? next : other)) };
}

const isPrivate = (note: Note) => note.visibility === 'private';
const hasContent = (note: Note) => noteShareText(note).trim() !== '';

function saveNote(state: PairState, action: ActionOf<'NOTE_SAVE'>): PairState {
  const { activePerson } = state;
  const given = restoreNote(action.note);
  if (!given) return state;
  const stored = state.notes.find(({ id }) => id === given.id);
  if (stored && !canReadEntry(stored, activePerson)) return state;
  const note = normalizeNote(given);
  if (stored && noteContentKey(stored) === noteContentKey(note)) return state;

  const wasShared = stored !== undefined && !isPrivate(stored) && hasContent(stored);
  const announce = !stored?.sharedOnce && !wasShared && !isPrivate(note) && hasContent(note);
  const now = Date.now();
  const saved: Note = {
    ...note,
    sharedOnce: stored?.sharedOnce || wasShared || announce,
    owner: isPrivate(note) ? activePerson : (stored?.owner ?? activePerson),
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
  };
  const next = stored ? replaceNote(state, stored, saved) : { ...state, notes: [saved, ...state.notes] };
  if (isPrivate(saved)) return withoutReports(next, saved.id);

  const message = noteShareMessage(saved, activePerson, now);
  const announced = !announce || messageOf(next, message.id);
  return rewardContribution(announced ? next : withMessage(next, message), now);
}

/** What the application told about a note says too much once the note is private. */
function withoutReports(state: PairState, noteId: string): PairState {
  const messages = state.messages.filter(
    ({ from, eventKind, targetId }) => from !== 'system' || eventKind !== 'note' || targetId !== noteId,
  );
  return messages.length === state.messages.length ? state : { ...state, messages };
}
