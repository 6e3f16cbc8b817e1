/*
 * Turns values of unknown type into memories and saved moments. Both are read field by field: what
 * has the wrong type is left out, defaults fill some of the gaps, and a record lacking an
 * essential field is dropped. The reducer applies some of the same checks to the actions it gets,
 * so a change here affects new data as well as stored data.
 */
import {
  fields,
  isFiniteNumber,
  isFlag,
  isPerson,
  isRecord,
  isText,
  listOf,
  oneOf,
  optional,
} from '@/domain/base/shapes';
import type { Memory, MomentSource, SavedMoment } from '@/domain/records/moments';
import { memoryDay, normalizeSharedMemory } from '@/domain/space/memories';
import { restoreRecords, soundFields } from '@/store/restoreRecords';

export function restoreMemories(stored: unknown): Memory[] {
  return restoreRecords(stored, restoreMemory).map((memory) => {
    // `||` also passes over an empty `isoDate`. The day is then taken from the written date, as
    // 2024-02-14 from "14 Февраля 2024".
    const isoDate = memory.isoDate || memoryDay(memory);
    return normalizeSharedMemory(isoDate ? { ...memory, isoDate } : memory);
  });
}

/** Reads a memory from any version of the application, and adds missing fields. Undefined if it has no id. */
export function restoreMemory(value: unknown): Memory | undefined {
  // The defaults stand before `more`, so they count only for fields that are absent or were
  // dropped.
  const { id, ...more } = memoryFields(value);
  return id ? { id, title: '', date: '', imageKey: '', ...more } : undefined;
}

/** The fields of a memory that `value` has, without those of a wrong type. */
export function memoryFields(value: unknown): Partial<Memory> {
  return soundFields<Memory>(value, {
    id: isText,
    title: isText,
    date: isText,
    isoDate: isText,
    sourceMessageId: isText,
    captured: isFlag,
    imageKey: isText,
    uri: isText,
    drawing: listOf(isText),
    visibility: oneOf('shared', 'private'),
    owner: isPerson,
    createdAt: isFiniteNumber,
    updatedAt: isFiniteNumber,
  });
}

export const isMomentSource = fields<MomentSource>({
  kind: oneOf('own', 'date', 'wish', 'game', 'question'),
  id: isText,
  cardId: optional(isText),
  round: optional(isFiniteNumber),
});

export function restoreSavedMoments(stored: unknown): SavedMoment[] {
  return restoreRecords(stored, (value) => {
    const { id, source, createdAt, isoDate, owner, answers, ...more } = soundFields<SavedMoment>(value, {
      id: isText,
      source: isMomentSource,
      question: isText,
      gameId: isText,
      adult: isFlag,
      paired: isFlag,
      title: isText,
      cover: fields<NonNullable<SavedMoment['cover']>>({ imageKey: isText, uri: optional(isText) }),
      mediaIds: listOf(isText),
      createdAt: isFiniteNumber,
      isoDate: isText,
      owner: isPerson,
      answers: isRecord,
    });
    // The time is compared with undefined because 0 is a valid one, whereas an empty id or day is
    // refused.
    if (!id || !source || createdAt === undefined || !isoDate || !owner) return undefined;
    // Checked one by one, so that a broken answer from one partner doesn't cost the other's.
    const sound = soundFields<SavedMoment['answers']>(answers, { me: isText, partner: isText });
    return { id, source, paired: false, mediaIds: [], ...more, answers: sound, createdAt, isoDate, owner };
  });
}
