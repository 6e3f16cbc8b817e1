import { answeredElsewhere } from '@/domain/activities/answeredQuestions';
import { encodeMediaAnswer, mediaAnswer } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { StoreAction } from '@/store/actions';
import { type Fate, fateOf } from '@/ui/sync/fate';
import type { Sync } from '@/ui/sync/syncContext';

/** An answer that a person has given to a card. */
export type SubmissionTarget = { sessionId: string; cardId: string; person: Person; answer: string };

type Sessions = Pick<PairState, 'scenarioSessions'>;

function holds({ scenarioSessions }: Sessions, target: SubmissionTarget): boolean {
  const { sessionId, cardId, person, answer } = target;
  const session = scenarioSessions.find(({ id }) => id === sessionId);
  return session?.answers[cardId]?.[person] === answer && !session.skippedSteps?.[cardId]?.includes(person);
}

/** The session in which an answer has arrived: a question may have gone on in another one than it was answered in. */
export function arrivedIn(state: Sessions, target: SubmissionTarget): ScenarioSession | undefined {
  const session = state.scenarioSessions.find(({ id }) => id === target.sessionId);
  return !session || holds(state, target) ? session : answeredElsewhere(state, session, target);
}

/** Whether this very answer stands in the person's own state. */
export function activitySubmissionAccepted(
  target: SubmissionTarget,
  state: Sessions & Pick<PairState, 'activePerson'>,
): boolean {
  return state.activePerson === target.person && holds(state, target);
}

/** Whether an action gives an answer to this card. */
export const answers =
  ({ sessionId, cardId, person }: SubmissionTarget) =>
  (action: StoreAction): boolean =>
    action.type === 'SCENARIO_ANSWER' &&
    action.id === sessionId &&
    action.cardId === cardId &&
    action.person === person;

/** How far an answer has come. */
export function activitySubmissionPhase(target: SubmissionTarget, sync: Sync): Fate {
  const isConfirmed = (confirmed: PairState) => holds(confirmed, target);
  const fate = fateOf({ isIn: answers(target), isConfirmed }, sync);
  return fate === 'overtaken' && arrivedIn(sync.confirmedState, target) ? 'saved' : fate;
}

/**
 * The answer as the server has it: a photo or recording gets the address that it was uploaded to.
 *
 * @param uploadedAddress finds that address by the local one
 */
export async function canonicalActivityAnswer(
  answer: string,
  uploadedAddress: (uri: string) => Promise<string | null | undefined>,
): Promise<string> {
  const media = mediaAnswer(answer);
  if (!media || isRemoteMedia(media.uri)) return answer;
  const uri = await uploadedAddress(media.uri);
  return isRemoteMedia(uri) ? encodeMediaAnswer({ ...media, uri }) : answer;
}
