import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';
import { answeredElsewhere, wentOnIn } from '@/domain/activities/answeredQuestions';
import { encodeMediaAnswer, mediaAnswer } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActionOf } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';

/** An answer that a person has given to a card. */
export type SubmissionTarget = { sessionId: string; cardId: string; person: Person; answer: string };

export type SubmissionPhase = 'saved' | 'saving' | 'error';

/** As people see it: without a connection nothing has failed, it waits and then goes by itself. */
export type ShownPhase = SubmissionPhase | 'waiting';

/**
 * @param phaseIn one of the rules for how far something has come, which takes an outage for a failure
 */
export function shownPhase(
  { phase }: Pick<SyncStatus, 'phase'>,
  phaseIn: (status: Pick<SyncStatus, 'phase'>) => SubmissionPhase,
): ShownPhase {
  if (phase !== 'offline') return phaseIn({ phase });
  const connected = phaseIn({ phase: 'sending' });
  return connected === 'saving' ? 'waiting' : connected;
}

type Sessions = Pick<PairState, 'scenarioSessions'>;

const sessionIn = ({ scenarioSessions }: Sessions, { sessionId }: SubmissionTarget) =>
  scenarioSessions.find(({ id }) => id === sessionId);

function holds(state: Sessions, target: SubmissionTarget): boolean {
  const { cardId, person, answer } = target;
  const session = sessionIn(state, target);
  return session?.answers[cardId]?.[person] === answer && !session.skippedSteps?.[cardId]?.includes(person);
}

/** The session in which an answer has arrived: a question may have gone on in another one than it was answered in. */
export function arrivedIn(state: Sessions, target: SubmissionTarget): ScenarioSession | undefined {
  const session = sessionIn(state, target);
  return !session || holds(state, target) ? session : answeredElsewhere(state, session, target);
}

/** Whether this very answer stands in the person's own state. */
export function activitySubmissionAccepted(
  target: SubmissionTarget,
  state: Sessions & Pick<PairState, 'activePerson'>,
): boolean {
  return state.activePerson === target.person && holds(state, target);
}

/**
 * How far an answer has come.
 *
 * @param failed the caller knows of a failure
 * @param seenQueued the caller has seen the answer in the outbox before
 */
export function activitySubmissionPhase(
  target: SubmissionTarget,
  confirmed: Sessions | undefined,
  items: readonly OutboxItem[],
  { phase }: Pick<SyncStatus, 'phase'>,
  failed = false,
  seenQueued = false,
): SubmissionPhase {
  if (confirmed && holds(confirmed, target)) return 'saved';

  const queued = items.find(({ action }) => isAnswer(action) && answers(action, target));
  const blocked = queued && items.some(({ action, error }) => error && syncDependsOn(action, queued.action));
  if (seenQueued && !queued && confirmed && arrivedIn(confirmed, target)) return 'saved';
  // It has left the outbox, and the server has taken another one.
  const session = confirmed && sessionIn(confirmed, target);
  const taken = session?.answers[target.cardId]?.[target.person];
  const isTakenBack = session?.changedAt?.[target.cardId]?.[target.person];
  const isOther =
    taken === undefined
      ? isTakenBack || (session && wentOnIn(confirmed.scenarioSessions, session))
      : taken !== target.answer;
  const overtaken = seenQueued && !queued && isOther;
  if (failed || blocked || overtaken) return 'error';
  return queued && phase === 'offline' ? 'error' : 'saving';
}

type Answer = ActionOf<'SCENARIO_ANSWER'>;

const isAnswer = (action: OutboxItem['action']): action is Answer => action.type === 'SCENARIO_ANSWER';

const answers = ({ id, cardId, person }: Answer, target: SubmissionTarget) =>
  id === target.sessionId && cardId === target.cardId && person === target.person;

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
