import type { MomentSource, SavedMoment } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import { holdsAnswer, type MomentContent, writtenMomentContent } from '@/domain/space/moments';
import { apartSource, savedMomentId } from '@/domain/space/savedMomentId';
import type { Deed } from '@/ui/sync/fate';

/** What a capture is for: a moment of this source, or an answer to one that is saved already. */
export type CaptureSubject = { source: MomentSource } | { answerOnlyId: string };

/** A save that has been sent. `confirmedMoment` looks for it in the state that the server has confirmed. */
export type PendingSave = {
  id: string;
  /** Empty for a moment made from a question, since it shows the answers that were given to that question. */
  answer: string;
  photoIds: string[];
};

export const momentIdOf = (subject: CaptureSubject): string =>
  'source' in subject ? savedMomentId(subject.source) : subject.answerOnlyId;

const savedMoment = (state: PairState, id: string) => state.savedMoments.find((moment) => moment.id === id);

/** Null while there is nothing to save to, as when the partner has just deleted the moment. */
export function captureContent(state: PairState, subject: CaptureSubject): MomentContent | null {
  if ('source' in subject) return writtenMomentContent(state, subject.source);
  const saved = savedMoment(state, subject.answerOnlyId);
  return saved ? { question: saved.question, paired: saved.paired } : null;
}

/** What the person has written for this moment before. A moment made from a question only shows the answers to it. */
export function earlierAnswer(state: PairState, subject: CaptureSubject): string {
  const saved = savedMoment(state, momentIdOf(subject));
  return saved?.source.kind === 'question' ? '' : (saved?.answers[state.activePerson] ?? '');
}

/**
 * The saved moment, or undefined until the server has it with the answer and every photo.
 *
 * @param left whether the save has left the outbox. If photos are missing then, they have been deleted since
 */
export function confirmedMoment(
  confirmed: PairState,
  pending: PendingSave,
  left = false,
): SavedMoment | undefined {
  const apart = savedMomentId(apartSource(pending.id, confirmed.activePerson));
  const saved = savedMoment(confirmed, pending.id) ?? savedMoment(confirmed, apart);
  if (!saved || (pending.answer && !holdsAnswer(saved, confirmed.activePerson, pending.answer)))
    return undefined;
  if (left) return saved;
  // Saving sends each photo to the dialogue, as a message with the photo's id. The memory made of that message names it
  // in `sourceMessageId`.
  const arrived = confirmed.memories.filter(({ id }) => saved.mediaIds.includes(id));
  return pending.photoIds.every((id) => arrived.some((memory) => memory.sourceMessageId === id))
    ? saved
    : undefined;
}

/** How `fateOf` finds this save in the outbox and in the confirmed state, to tell what has become of it. */
export const saveOf = (pending: PendingSave): Deed => ({
  isIn(action) {
    if (action.type === 'MOMENT_SAVE') return savedMomentId(action.source) === pending.id;
    return action.type === 'MOMENT_ANSWER' && action.id === pending.id;
  },
  isConfirmed: (confirmed) => confirmedMoment(confirmed, pending) !== undefined,
});
