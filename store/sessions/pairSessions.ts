import { serverNow } from '@/domain/base/clocks';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, Reduce, SessionAction } from '@/store/actions';
import { answerOf, answerStep, nextStep, proposeAgreement } from './answerSession';
import { followStep } from './sessionRewards';
import { sendQuestion, startSession } from './startSession';

/**
 * Whatever both answer card by card: single questions, written tasks, activities of several steps. Answers
 * are final. A step opens when both have answered it, and whoever skips one ends the session for both.
 */
export function reducePairSessions(state: PairState, action: SessionAction, reduce: Reduce): PairState {
  const { now = serverNow() } = action;
  switch (action.type) {
    case 'SCENARIO_START':
      return startSession(state, action.session, now);
    case 'QUESTION_SEND':
      return sendQuestion(state, action.session, now);
    case 'SCENARIO_PROPOSE':
      return proposeAgreement(state, action);
    case 'SCENARIO_NEXT':
      return nextStep(state, action);
    case 'SCENARIO_ANSWER':
    case 'SCENARIO_SKIP':
      return takeStep(state, action, now, reduce);
    default:
      action satisfies never;
      return state;
  }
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
  if (next === state || !old || !session) return next;
  return followStep(state, next, { old, session, answer: answerOf(action), now }, reduce);
}
