import { skippedAnswer } from '@/domain/activities/answers';
import type { DayStamp, Person } from '@/domain/base/common';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import type { TripletBatch } from './tripletBatches';

/** The progress in a batch isn't stored. It follows from the sessions: their ids name the batch and the place in it. */

export type Answering = Pick<PairState, 'scenarioSessions' | 'activePerson'>;

/**
 * `rubyAwards.ts` also parses this id, so a change of its form needs a change there. In a "one-way" material, one
 * person does something for the other, so each of the two has a session of their own.
 */
export function tripleSessionId(
  batch: TripletBatch,
  day: DayStamp,
  round: number,
  index: number,
  person: Person,
): string {
  const id = `three:${batch.id}:${day}:${round}:${index}`;
  return catalogueMaterial(batch.materialIds[index] ?? '')?.interaction === 'one-way'
    ? `${id}:${person}`
    : id;
}

export function readTripleSessionId(
  id: string,
): { batchId: string; day: DayStamp; round: number } | undefined {
  const [, batchId, day, round] =
    /^three:(.+):(\d{4}-\d\d-\d\d):(\d+):\d+(?::(?:me|partner))?$/.exec(id) ?? [];
  return batchId && day ? { batchId, day, round: Number(round) } : undefined;
}

/** Whether the active person has answered every card of the batch's material at `index`, skipping none. */
export function tripleAnswered(
  { scenarioSessions, activePerson }: Answering,
  batch: TripletBatch,
  day: DayStamp,
  round: number,
  index: number,
): boolean {
  const sessionId = tripleSessionId(batch, day, round, index, activePerson);
  const session = scenarioSessions.find(({ id }) => id === sessionId);
  if (!session || session.cancelledAt) return false;
  return session.cards.every(({ id }) => {
    const answer = session.answers[id]?.[activePerson];
    return Boolean(answer) && answer !== skippedAnswer;
  });
}

export const tripleComplete = (
  state: Answering,
  batch: TripletBatch,
  day: DayStamp,
  round: number,
): boolean => batch.materialIds.every((_, index) => tripleAnswered(state, batch, day, round, index));
