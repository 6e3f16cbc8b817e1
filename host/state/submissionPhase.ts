import { encodeMediaAnswer, mediaAnswer } from '@/domain/activities/answers';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { arrivedIn, holdsAnswer, type SubmissionTarget } from '@/store/sessions/arrivedAnswer';
import { type Fate, fateOf } from '@/ui/sync/fate';
import type { Sync } from '@/ui/sync/syncContext';

/** Whether `state` is that of the person who has answered, and has this very answer. */
export function activitySubmissionAccepted(
  target: SubmissionTarget,
  state: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
): boolean {
  return state.activePerson === target.person && holdsAnswer(state, target);
}

export const answers =
  ({ sessionId, cardId, person }: SubmissionTarget) =>
  (action: StoreAction): boolean =>
    action.type === 'SCENARIO_ANSWER' &&
    action.id === sessionId &&
    action.cardId === cardId &&
    action.person === person;

/** What has become of an answer on its way to the server. */
export function activitySubmissionPhase(target: SubmissionTarget, sync: Sync): Fate {
  const isConfirmed = (confirmed: PairState) => holdsAnswer(confirmed, target);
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
