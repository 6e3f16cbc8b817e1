import { serverNow } from '@/domain/base/clocks';
import { fieldsOf, isFlag, isText } from '@/domain/base/shapes';
import {
  messageOf,
  messagesNamed,
  placeOfMessage,
  withMessage,
  withoutMessageAt,
} from '@/domain/dialogue/messages';
import { otherPerson } from '@/domain/pair/persons';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import type { ActionOf, NoteAction } from '@/store/actions';
import { withoutUnreadNews } from '@/store/dialogue/readMarks';
import { isLinkPreview } from '@/store/dialogue/storedMessages';
import { rewardContribution } from '@/store/rewards/contribution';
import {
  apartId,
  hasNewWords,
  hasSavedSince,
  isApartFrom,
  isBegunOn,
  isTooMuchForOne,
  mergedNote,
  noteVersion,
  readNoteBase,
} from './mergeNotes';
import {
  applyNoteLinkPreview,
  checkLines,
  normalizeNote,
  noteContentKey,
  noteShareText,
  toggleNoteCheck,
  withWriting,
} from './noteOperations';
import { restoreNote } from './restoreNotes';
import { noteCardId, noteShareMessage, withoutCards } from './sharedNotes';

export function reduceNote(state: PairState, action: NoteAction): PairState {
  if (action.type === 'NOTE_SAVE') return saveNote(state, action);

  const note = state.notes.find(({ id }) => id === action.id);
  if (!note || !canReadEntry(note, state.activePerson)) return state;
  switch (action.type) {
    case 'NOTE_DELETE':
      return withoutCards({ ...state, notes: state.notes.filter((other) => other !== note) }, [note]);
    case 'NOTE_CHECK':
      return replaceNote(state, note, tickNote(note, action));
    case 'NOTE_LINK_PREVIEW': {
      const { person, nodeId, url, preview } = action;
      if (person !== state.activePerson || !isLinkPreview(preview)) return state;
      return replaceNote(state, note, applyNoteLinkPreview(note, nodeId, url, preview));
    }
    default:
      action satisfies never;
      return state;
  }
}

function replaceNote(state: PairState, note: Note, next: Note): PairState {
  if (next === note) return state;
  return { ...state, notes: state.notes.map((other) => (other === note ? next : other)) };
}

/** The partner may have changed the list, or ticked the same item, before this action has arrived. */
function tickNote(note: Note, { index, item, line }: ActionOf<'NOTE_CHECK'>): Note {
  const { checks = [] } = note;
  const { text, done } = fieldsOf(item);
  const moved = isText(text) && checks[index]?.text !== text;
  // Goes by the id of the line where there is one, since two items may have the same text.
  const known = line === undefined ? -1 : checkLines(note).indexOf(line);
  const place = known >= 0 ? known : moved ? checks.findIndex((check) => check.text === text) : index;
  return isFlag(done) && checks[place]?.done !== done ? note : toggleNoteCheck(note, place);
}

const isPrivate = (note: Note) => note.visibility === 'private';
const hasContent = (note: Note) => noteShareText(note).trim() !== '';

/** @param isMoved whether the save was meant for another note, and goes into one that an earlier save has created */
function saveNote(state: PairState, action: ActionOf<'NOTE_SAVE'>, isMoved = false): PairState {
  const { activePerson } = state;
  const given = restoreNote(action.note);
  if (!given) return state;
  const base = readNoteBase(action.base);
  const stored = state.notes.find(({ id }) => id === given.id);
  const isTaken = stored !== undefined && !canReadEntry(stored, activePerson);
  if (isTaken && !base) return state;
  if (stored && base && (isTaken || !isBegunOn(base, stored))) {
    const readable = state.notes.filter((other) => canReadEntry(other, activePerson));
    const apart = readable.find((other) => isApartFrom(given.id, other) && isBegunOn(base, other));
    // An earlier save of the same writing has already become a note of its own, and this one goes on there.
    if (apart) return saveNote(state, { ...action, note: { ...given, id: apart.id } }, true);
    // The partner has made the note private while this save was waiting. The person who saves keeps their text as a
    // private note of their own.
    if (isTaken) return saveApart(state, action, { ...given, visibility: 'private', leftOver: true });
    if (isTooMuchForOne(base, noteVersion(given), noteVersion(stored)))
      return saveApart(state, action, given);
  }
  const written = stored && base ? mergedNote(base, given, stored) : given;
  const note = normalizeNote(stored ? withWriting(stored, written) : written);
  if (stored && noteContentKey(stored) === noteContentKey(note)) return state;

  const wasShared = stored !== undefined && !isPrivate(stored) && hasContent(stored);
  const announce = !stored?.sharedOnce && !wasShared && !isPrivate(note) && hasContent(note);
  const { now = serverNow() } = action;
  const saved: Note = {
    ...note,
    sharedOnce: stored?.sharedOnce || wasShared || announce,
    // With `leftOver`, the note is shown as the copy of a shared one. That ends as soon as its owner changes the note.
    leftOver: stored && !isMoved ? undefined : note.leftOver,
    owner: isPrivate(note) ? activePerson : (stored?.owner ?? activePerson),
    writtenAt: { ...stored?.writtenAt, [activePerson]: now },
    createdAt: stored?.createdAt ?? now,
    // This save may have waited for a connection, and the partner may have saved the note at a later time.
    updatedAt: Math.max(now, stored?.updatedAt ?? 0),
  };
  const next = stored ? replaceNote(state, stored, saved) : { ...state, notes: [saved, ...state.notes] };
  if (isPrivate(saved)) {
    const isTaken = stored && base && !isPrivate(stored) && hasNewWords(base, stored);
    const isTheirs = isTaken && hasSavedSince(otherPerson(activePerson), base, stored);
    return withoutReports(isTheirs ? leaveCopy(next, stored, now) : next, saved);
  }

  const message = noteShareMessage(saved, activePerson, now);
  const announced = !announce || messageOf(next, message.id);
  return rewardContribution(announced ? next : withMessage(next, message), now);
}

/**
 * Saves a text as a note of its own, since it can't go into the one for which it was meant. If that second note is
 * there already, it stays as it is: the partner may have written in it since.
 */
function saveApart(state: PairState, action: ActionOf<'NOTE_SAVE'>, given: Note): PairState {
  const note = { ...given, id: apartId(given) };
  const isThere = state.notes.some(({ id }) => id === note.id);
  return isThere ? state : saveNote(state, { ...action, note, base: undefined });
}

/**
 * Leaves the partner a private copy of the note that the person now makes private: the partner had written something
 * there that the person hadn't seen yet.
 */
function leaveCopy(state: PairState, stored: Note, now: number): PairState {
  const copy: Note = {
    ...normalizeNote(stored),
    id: apartId(stored),
    visibility: 'private',
    owner: otherPerson(state.activePerson),
    sharedOnce: false,
    leftOver: true,
    createdAt: now,
    updatedAt: now,
  };
  const isThere = state.notes.some(({ id }) => id === copy.id);
  return isThere ? state : { ...state, notes: [copy, ...state.notes] };
}

/**
 * Removes the application's messages about a note that is now private. If the partner hasn't read the message that
 * announced the note, that one is removed, too. `sharedOnce` is then false, so that the note is announced anew if it is
 * shared again.
 */
function withoutReports(state: PairState, note: Note): PairState {
  const reported = messagesNamed(state.messages, note.id)
    .filter(
      ({ from, eventKind, targetId }) => from === 'system' && eventKind === 'note' && targetId === note.id,
    )
    .reduce((next, { id }) => withoutMessageAt(next, placeOfMessage(next, id)), state);
  const unheard = withoutUnreadNews(reported, ({ id }) => id === noteCardId(note.id));
  return unheard === reported ? reported : replaceNote(unheard, note, { ...note, sharedOnce: false });
}
