import { mediaAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, Reduce, SessionAction } from '@/store/actions';
import { answerOf, answerStep, nextStep, proposeAgreement } from './answerSession';
import { nextSessionId, sessionOfOtherVersion } from './beginnings';
import { followStep } from './sessionRewards';
import { sendQuestion, startSession } from './startSession';

/**
 * Whatever both answer card by card: single questions, written tasks, activities of several steps. A step opens when both
 * have answered it, and from then on the answers are final. Whoever skips one ends the session for both.
 */
export function reducePairSessions(state: PairState, sent: SessionAction, reduce: Reduce): PairState {
  const { now = serverNow() } = sent;
  const action = inSessionOfPartner(state, sent, now);
  switch (action.type) {
    case 'SCENARIO_START':
      return startSession(state, action.session, now);
    case 'QUESTION_SEND':
      return sendQuestion(state, action.session, now);
    case 'SCENARIO_PROPOSE':
      return proposeAgreement(state, action);
    case 'SCENARIO_NEXT':
      return nextStep(state, action);
    case 'SCENARIO_ANSWER': {
      const id = sessionWithRoom(state, action);
      if (id === action.id) return takeStep(state, action, now, reduce);
      const session = state.scenarioSessions.find((each) => each.id === action.id);
      const begun = startSession(state, { ...session, id, createdAt: now }, now);
      const next = takeStep(begun, { ...action, id }, now, reduce);
      return next === begun ? state : next;
    }
    case 'SCENARIO_SKIP':
      return takeStep(state, action, now, reduce);
    default:
      action satisfies never;
      return state;
  }
}

/** Two phones of different versions would begin a session each, and the partners wait for each other's answer. */
function inSessionOfPartner(state: PairState, action: SessionAction, now: number): SessionAction {
  const named = 'session' in action ? action.session : action;
  const met = sessionOfOtherVersion(state, `${named?.id}`, now);
  if (!met) return action;
  return 'session' in action
    ? { ...action, session: { ...action.session, id: met.id } }
    : { ...action, id: met.id };
}

/**
 * Somebody's phone may not know yet that they have answered a question on another one, and begins a session of the same id.
 * What they have written there must not be lost: it goes into the next session.
 */
function sessionWithRoom({ scenarioSessions }: PairState, action: ActionOf<'SCENARIO_ANSWER'>): string {
  const { id, cardId, person, change } = action;
  const session = scenarioSessions.find((each) => each.id === id);
  const given = session?.answers[cardId]?.[person];
  const answer = answerOf(action);
  // A photo that is still to be uploaded from here may have arrived already, under another address.
  const media = mediaAnswer(answer);
  const isSame = given === answer || (mediaAnswer(given) && media && !isRemoteMedia(media.uri));
  return session?.activityKind === 'question' && given && !isSame && !change
    ? nextSessionId(scenarioSessions, id)
    : id;
}

function takeStep(
  state: PairState,
  action: ActionOf<'SCENARIO_ANSWER' | 'SCENARIO_SKIP'>,
  now: number,
  reduce: Reduce,
): PairState {
  const next = answerStep(state, action, now);
  const sessionIn = ({ scenarioSessions }: PairState) => scenarioSessions.find(({ id }) => id === action.id);
  const [old, session] = [sessionIn(state), sessionIn(next)];
  // What is changed was paid when it was given.
  const changed = old?.answers[action.cardId]?.[action.person];
  if (next === state || !old || !session || changed) return next;
  return followStep(state, next, { old, session, answer: answerOf(action), now }, reduce);
}
