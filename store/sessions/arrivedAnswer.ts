import { answeredElsewhere, wentOnIn } from '@/domain/activities/answeredQuestions';
import { isInOwnWords } from '@/domain/activities/answers';
import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import type { Person } from '@/domain/base/common';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { StoreAction } from '@/store/actions';

export type SubmissionTarget = { sessionId: string; cardId: string; person: Person; answer: string };

type Sessions = Pick<PairState, 'scenarioSessions'>;

const sessionIn = ({ scenarioSessions }: Sessions, sessionId: string) =>
  scenarioSessions.find(({ id }) => id === sessionId);

export function holdsAnswer(
  state: Sessions,
  { sessionId, cardId, person, answer }: SubmissionTarget,
): boolean {
  const session = sessionIn(state, sessionId);
  return session?.answers[cardId]?.[person] === answer && !session.skippedSteps?.[cardId]?.includes(person);
}

/** The session that holds an answer now. It may be another one than the person answered in: see `answeredElsewhere`. */
export function arrivedIn(state: Sessions, target: SubmissionTarget): ScenarioSession | undefined {
  const session = sessionIn(state, target.sessionId);
  return !session || holdsAnswer(state, target) ? session : answeredElsewhere(state, session, target);
}

export const KEPT_ANSWER =
  'Ответ здесь уже не изменить. Твоя версия сохранена в заметках: её видишь только ты.';

export type Late = {
  notice: string;
  /** The answer, if it is in the person's own words. It is stored nowhere else, so the caller saves it as a note. */
  left?: { title: string; texts: string[] };
};

/**
 * What to do when an answer, or the deletion of one, has reached the server too late and changed nothing there.
 * Undefined if it was in time.
 *
 * @param state as the server has it after the action
 */
export function lateAnswer(state: Sessions, action: StoreAction): Late | undefined {
  if (action.type === 'SCENARIO_ANSWER') {
    const { id: sessionId, cardId, person, answer } = action;
    if (arrivedIn(state, { sessionId, cardId, person, answer })) return undefined;
    const session = sessionIn(state, sessionId);
    // `wentOnIn`: the question may have been answered by both in another session.
    const isOpen =
      session && (scenarioStepRevealed(session, cardId) || wentOnIn(state.scenarioSessions, session));
    const card = (isOpen || session?.endedAt) && session?.cards.find(({ id }) => id === cardId);
    if (card && isInOwnWords(card, answer)) {
      return { notice: KEPT_ANSWER, left: { title: card.prompt, texts: [answer] } };
    }
    return {
      notice: isOpen
        ? 'Ответы уже открылись, твой остался прежним.'
        : 'Ответ не сохранился: за это время здесь всё изменилось.',
    };
  }
  const taken = action.type === 'MESSAGE_DELETE' && action.withdraws;
  const session = taken && sessionIn(state, taken.id);
  return session && scenarioStepRevealed(session, taken.cardId)
    ? { notice: 'Ответы уже открылись, и сообщение осталось.' }
    : undefined;
}
