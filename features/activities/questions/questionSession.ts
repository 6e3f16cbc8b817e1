import { snapshotCard } from '@/domain/activities/answers';
import { type PoolQuestion, questionCategory } from '@/domain/activities/questionCategories';
import type { DayStamp } from '@/domain/base/common';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { uid } from '@/store/newIds';
import { nextSessionId } from '@/store/sessions/beginnings';
import { dailyActivitySession } from './dailyActivitySession';

// The answers to one card live in a session of that one card. Whoever answers first starts it.

/** A card, and what it is asked as. */
export type Asked = {
  question: PoolQuestion;
  activityKind: 'question' | 'task';
  taskId?: string;
  sessionTitle?: string;
  /** The day whose task it belongs to. */
  taskDay?: DayStamp;
};

export function questionSession(
  state: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  { question, activityKind, taskId, taskDay }: Asked,
  now: number,
): ScenarioSession | undefined {
  if (taskDay) {
    return state.scenarioSessions.findLast(
      (session) =>
        session.taskDay === taskDay &&
        !session.cancelledAt &&
        (session.rewardGameId ?? session.gameId) === question.sourceGameId,
    );
  }
  const asksIt = (session: ScenarioSession) =>
    activityKind === 'task'
      ? session.taskId === taskId
      : session.cards.length === 1 && session.cards[0]?.id === question.id;
  return dailyActivitySession(
    state,
    (session) => !session.taskDay && session.activityKind === activityKind && asksIt(session),
    now,
  );
}

/** The task of the day is always for both. */
export function isOneWay({ question, taskDay }: Asked, session?: ScenarioSession): boolean {
  return !taskDay && !session?.taskDay && (session ?? question).interaction === 'one-way';
}

/** Only a daily task's id has a date in it: the partners may live in two zones, or answer before and after midnight. */
export function newQuestionSessionId(
  { scenarioSessions }: Pick<PairState, 'scenarioSessions'>,
  asked: Asked,
): string {
  const { question, activityKind, taskDay } = asked;
  if (isOneWay(asked)) return uid();
  const subject = taskDay ? ['daily', taskDay] : [activityKind];
  return nextSessionId(scenarioSessions, ...subject, question.id);
}

export function newQuestionSession(
  state: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  asked: Asked,
  id: string,
  now: number,
): ScenarioSession {
  const { question, activityKind, taskId, taskDay, sessionTitle } = asked;
  return {
    id,
    gameId: activityKind === 'task' ? `task:${taskId}` : `single-question:${question.id}`,
    title: sessionTitle ?? questionCategory(question.category)?.title ?? '',
    cards: [snapshotCard(question, state)],
    index: 0,
    answers: {},
    createdAt: now,
    activityKind,
    sourceQuestionId: question.id,
    questionCategory: question.category,
    ...(activityKind === 'question' && { rewardGameId: question.sourceGameId }),
    ...(isOneWay(asked) && { interaction: 'one-way', organizer: state.activePerson }),
    ...(taskDay && { taskDay }),
    ...(taskId && { taskId }),
  };
}

/** The message that stands for a card in the dialogue, also where it lies outside the loaded history. */
export function questionMessageId(
  { messages, chatPage }: Pick<PairState, 'messages' | 'chatPage'>,
  sessionId: string,
  cardId: string,
): string | undefined {
  const isCard = (session?: string, step?: string) => session === sessionId && (!step || step === cardId);
  const message =
    messages.findLast((line) => !line.forwardedFrom && isCard(line.scenarioSessionId, line.scenarioStepId)) ??
    chatPage?.activityRefs?.findLast(({ session, step }) => isCard(session, step));
  return message?.id;
}
