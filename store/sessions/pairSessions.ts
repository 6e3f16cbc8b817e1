import { answeredElsewhere, isSameAnswer, isWanted, wentOnIn } from '@/domain/activities/answeredQuestions';
import { serverNow } from '@/domain/base/clocks';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActionOf, Reduce, SessionAction } from '@/store/actions';
import {
  answerOf,
  answerStep,
  isAnotherAnswer,
  isOvertaken,
  movedAnswer,
  nextStep,
  proposeAgreement,
} from './answerSession';
import { isForBoth, nextSessionId, sessionOfPartner } from './beginnings';
import { followStep } from './sessionRewards';
import { sendQuestion, startSession } from './startSession';

/**
 * Whatever both answer card by card: single questions, written tasks, activities of several steps. Once both have
 * answered a step, they see each other's answers and can't change them any more. Whoever skips a step ends the session
 * for both.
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
    case 'SCENARIO_ANSWER': {
      const session = state.scenarioSessions.find(({ id }) => id === action.id);
      const isQuestion = session?.activityKind === 'question' && session.cards[0]?.id === action.cardId;
      if (!isQuestion) return takeStep(state, action, now, reduce);
      const moved = action.change && movedAnswer(state, session, action);
      if (moved) {
        return takeStep(state, { ...action, id: moved.session.id, cardId: moved.card.id }, now, reduce);
      }
      // Whether the session now holds another answer than the one that this action changes, because the person has also
      // answered on another phone. Then both answers are kept.
      const isAnother =
        !session.endedAt && isAnotherAnswer(session, action) && !isOvertaken(session, action, now);
      if (!action.change || isAnother) return answerQuestion(state, action, session, now, reduce);
      // If both have answered in another session meanwhile, they can read the answers, and no change counts any more.
      return wentOnIn(state.scenarioSessions, session) ? state : takeStep(state, action, now, reduce);
    }
    case 'SCENARIO_SKIP':
      return takeStep(state, action, now, reduce);
    default:
      action satisfies never;
      return state;
  }
}

/**
 * Stores an answer to a question. If phones that hadn't heard of each other have begun the question in two sessions,
 * the answer goes into the one in which the partner waits for it. If the person has given another answer on another
 * phone, both answers are kept, each in a session of its own.
 */
function answerQuestion(
  state: PairState,
  action: ActionOf<'SCENARIO_ANSWER'>,
  session: ScenarioSession,
  now: number,
  reduce: Reduce,
): PairState {
  const answerIn = (place: ScenarioSession) => {
    const [card] = place.cards;
    return takeStep(state, { ...action, id: place.id, cardId: card?.id ?? '' }, now, reduce);
  };
  const given = session.answers[action.cardId]?.[action.person];
  if (!given && !isForBoth(session)) return answerIn(session);
  // The answer has arrived already: a phone applies its actions again until it hears that the server has them.
  if (answeredElsewhere(state, session, { ...action, now })) return state;
  if (isWanted(session, action.person) || isSameAnswer(given, answerOf(action))) return answerIn(session);
  const met = sessionOfPartner(state, session, now);
  if (met || !given) return answerIn(met ?? session);

  const id = nextSessionId(state.scenarioSessions, session.id);
  const begun = startSession(state, { ...session, id, createdAt: now }, now);
  const next = takeStep(begun, { ...action, id }, now, reduce);
  return next === begun ? state : next;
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
  // A changed answer earns nothing: it was paid when the person first gave it.
  const changed = old?.answers[action.cardId]?.[action.person];
  if (next === state || !old || !session || changed) return next;
  return followStep(state, next, { old, session, answer: answerOf(action), now }, reduce);
}
