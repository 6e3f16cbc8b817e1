import {
  fields,
  isFiniteNumber,
  isId,
  isPerson,
  isRecord,
  isText,
  listOf,
  oneOf,
  optional,
  whole,
} from '@/domain/base/shapes';
import { isKnownMood, normalizeMoodNeed } from '@/domain/moods/moodRules';
import type {
  MaterialReference,
  MoodFeedbackEntry,
  MoodProposal,
  MoodRecord,
  MoodRotation,
} from '@/domain/records/moods';
import { soundRecords } from '@/store/restoreRecords';
import { FEEDBACK_LENGTH } from './moodProposals';

/** Reads moods from a state that an older version has stored. Not in use so far: see `store/hydrate.ts`. */

export function restoreMood(stored: unknown): MoodRecord | null {
  if (!isRecord(stored)) return null;
  const { value, at, care, offset } = stored;
  if (!isKnownMood(value) || !isFiniteNumber(at)) return null;
  const need = normalizeMoodNeed(value, stored.need);
  return {
    value,
    at,
    ...((care === 'space' || care === 'support') && { care }),
    ...(need && { need }),
    ...(isFiniteNumber(offset) && { offset }),
  };
}

const isRotation = fields<MoodRotation>({ context: isText, index: whole(0) });

export function restoreMoodRotation(stored: unknown): MoodRotation | undefined {
  return isRotation(stored) ? stored : undefined;
}

const isProposal = fields<MoodProposal>({
  id: isId,
  by: isPerson,
  day: isText,
  context: isText,
  material: fields<MaterialReference>({ kind: isText, id: isText, itemId: optional(isText) }),
  signature: isText,
  preparationBy: optional(isPerson),
  status: oneOf('pending', 'accepted', 'alternative', 'declined', 'completed', 'expired'),
  confirmedBy: listOf(isPerson, 0, 2),
  createdAt: isFiniteNumber,
});

export function restoreMoodProposals(stored: unknown): MoodProposal[] {
  return soundRecords(stored, isProposal);
}

const isFeedback = fields<MoodFeedbackEntry>({
  proposalId: isText,
  person: isPerson,
  materialKey: isText,
  choice: oneOf('repeat', 'different'),
  at: isFiniteNumber,
});

/** Of several answers that a person has given to one proposal, only the last is kept. */
export function restoreMoodFeedback(stored: unknown): MoodFeedbackEntry[] {
  const answers = new Map<string, MoodFeedbackEntry>();
  for (const value of Array.isArray(stored) ? stored : []) {
    if (!isFeedback(value)) continue;
    const key = `${value.person}:${value.proposalId}`;
    // Deleted first, so that it moves to the end.
    answers.delete(key);
    answers.set(key, value);
  }
  return [...answers.values()].slice(-FEEDBACK_LENGTH);
}
