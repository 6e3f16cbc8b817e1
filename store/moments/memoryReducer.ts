/*
 * Applies the actions on photos, memories and saved moments to a pair's state. Photos take a
 * detour: they are sent as messages through the `reduce` that is passed in, and the memories that
 * come back are marked as captured. Saved moments use the same route by handing `capturePhotos` to
 * `reduceSavedMoments`. Direct edits go through `addMemory` and `replaceMemory`, which set the
 * times themselves. What the checks here refuse gives back the same state object, so identity
 * tells that nothing has changed.
 */
import { serverNow } from '@/domain/base/clocks';
import { localClock } from '@/domain/base/localTime';
import { fields, isText } from '@/domain/base/shapes';
import { validDate } from '@/domain/calendar/calendarRules';
import { messagesNamed } from '@/domain/dialogue/messages';
import type { Memory } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import { normalizeSharedMemory, removeMoment, restoreMomentFromMessage } from '@/domain/space/memories';
import { type MomentPhoto, reduceSavedMoments, writtenMomentContent } from '@/domain/space/moments';
import { apartSource, savedMomentId } from '@/domain/space/savedMomentId';
import type { ActionOf, MemoryAction, MomentAction, Reduce } from '@/store/actions';
import { isMomentSource, memoryFields, restoreMemory } from './restoreMoments';

/**
 * What the pair wants to remember: its photos and drawings, and the moments saved with them.
 *
 * What a person writes about a moment may arrive after the partner has deleted that moment. It isn't lost, but becomes a
 * moment of the writer's own (`apartSource`).
 */
export function reduceMemory(
  state: PairState,
  action: MemoryAction | MomentAction,
  reduce: Reduce,
): PairState {
  switch (action.type) {
    case 'MOMENTS_CAPTURE':
      // The messages are sent in the name of `activePerson`, so photos said to be from the other
      // partner would end up under the wrong name.
      if (action.person !== state.activePerson) return state;
      return capturePhotos(state, soundPhotos(action.photos), action.now ?? serverNow(), reduce);
    case 'MOMENT_SAVE': {
      if (!isMomentSource(action.source)) return state;
      // An answer that isn't text counts as empty, so that the photos sent with it are still
      // passed on.
      const answer = isText(action.answer) ? action.answer : '';
      const { type, before, now } = action;
      const source = writtenMomentContent(state, action.source)
        ? action.source
        : apartSource(savedMomentId(action.source), state.activePerson);
      const moment = { type, source, answer, before, photos: soundPhotos(action.photos), now };
      return reduceSavedMoments(state, moment, (current, photos, time, takenAt) =>
        capturePhotos(current, photos, time, reduce, takenAt),
      );
    }
    case 'MOMENT_ANSWER': {
      const { id, answer, before, now } = action;
      if (!isText(answer)) return state;
      if (state.savedMoments.some((moment) => moment.id === id)) {
        return reduceSavedMoments(state, action, (unchanged) => unchanged);
      }
      const source = apartSource(id, state.activePerson);
      // Goes one level deep at most, because the case `MOMENT_SAVE` doesn't lead back to this one.
      return reduceMemory(state, { type: 'MOMENT_SAVE', source, answer, before, photos: [], now }, reduce);
    }
    case 'MOMENT_DELETE':
      return reduceSavedMoments(state, action, (unchanged) => unchanged);
    case 'MOMENT_FROM_MESSAGE':
      return restoreMomentFromMessage(state, action.id);
    case 'MEMORY_ADD':
      return addMemory(state, action.memory, action.now);
    case 'MEMORY_SAVE':
      return saveMemory(state, action.memory, action.now);
    case 'MEMORIES_SAVE':
      // Each memory is saved into the result of the one before. A refused one leaves that result
      // as it is, and the others still count.
      return Array.isArray(action.memories)
        ? action.memories.reduce((next, memory) => saveMemory(next, memory, action.now), state)
        : state;
    case 'MEMORY_CAPTION':
      return captionMemory(state, action);
    case 'MEMORY_DELETE':
      return removeMoment(state, action.id);
    default:
      // Stops compiling when a new type of action has no case. At run time, an unknown action
      // leaves the state alone.
      action satisfies never;
      return state;
  }
}

// --- Sending photos to the dialogue, which makes memories of them

const isPhoto = fields<MomentPhoto>({ id: isText, uri: isText });

function soundPhotos(photos: unknown): MomentPhoto[] {
  // `isPhoto` has to come first, since `trim` would throw on a uri that isn't text. Repeated ids
  // stay in the list.
  return Array.isArray(photos) ? photos.filter(isPhoto).filter(({ id, uri }) => id && uri.trim()) : [];
}

function capturePhotos(
  state: PairState,
  photos: MomentPhoto[],
  now: number,
  reduce: Reduce,
  takenAt?: string,
): PairState {
  const { activePerson: from } = state;
  // Asks for all these messages at once. The server loads a message only when it is asked for, and then runs the
  // reducer from the beginning: without this line, it would do so for each photo.
  messagesNamed(state.messages, ...photos.map(({ id }) => id));
  const next = photos.reduce((current, { id, uri }) => {
    const message = { id, from, text: '', time: localClock(now), imageUri: uri, createdAt: now, takenAt };
    return reduce(current, { type: 'MESSAGE', message, now });
  }, state);
  if (next.memories === state.memories) return next;
  // New memories are told apart by object identity: with [a] before and [b, a] after, b alone gets
  // `captured`. If the reducer returned a copy of a, that would be marked as well.
  const known = new Set(state.memories);
  const marked = (memory: Memory) => (known.has(memory) ? memory : { ...memory, captured: true });
  return { ...next, memories: next.memories.map(marked) };
}

// --- Adding memories, and changing them

const hasBrokenDate = ({ isoDate }: Partial<Memory>) => Boolean(isoDate) && !validDate(isoDate ?? '');

function addMemory(state: PairState, given: unknown, now = serverNow()): PairState {
  const memory = restoreMemory(given);
  if (!memory || hasBrokenDate(memory)) return state;
  const { id, sourceMessageId } = memory;
  // The source is compared only if there is one; otherwise any two memories without a source
  // message would count as the same.
  const known = state.memories.some(
    (other) => other.id === id || (sourceMessageId && other.sourceMessageId === sourceMessageId),
  );
  if (known) return state;
  // `owner` and `createdAt` come after the spread and so override whatever was given.
  const added = normalizeSharedMemory({ ...memory, owner: state.activePerson, createdAt: now });
  return { ...state, memories: [added, ...state.memories] };
}

/** Changes only those fields of a memory that `given` has. */
function saveMemory(state: PairState, given: unknown, now?: number): PairState {
  const changes = memoryFields(given);
  const stored = state.memories.find(({ id }) => id === changes.id);
  // Input without an id also lands here, and `addMemory` then refuses it.
  if (!stored) return addMemory(state, given, now);
  if (hasBrokenDate(changes)) return state;
  // Later lines win: the changes go over the stored fields, but the creation time and the owner
  // stay. A memory that has no owner yet gets the person who edits it.
  const next = {
    ...stored,
    ...changes,
    owner: stored.owner ?? state.activePerson,
    createdAt: stored.createdAt,
  };
  return replaceMemory(state, stored, next, now);
}

function captionMemory(state: PairState, { id, title, now }: ActionOf<'MEMORY_CAPTION'>): PairState {
  const stored = state.memories.find((memory) => memory.id === id);
  if (!stored || !isText(title) || stored.title === title) return state;
  return replaceMemory(state, stored, { ...stored, title }, now);
}

/**
 * `stored` must be the very object from `state.memories`, since it is found by identity; a copy
 * would replace nothing.
 */
function replaceMemory(state: PairState, stored: Memory, next: Memory, now = serverNow()): PairState {
  const memory = normalizeSharedMemory({ ...next, updatedAt: now });
  return { ...state, memories: state.memories.map((other) => (other === stored ? memory : other)) };
}
