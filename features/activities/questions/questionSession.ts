import {
  askedMaterialId,
  asking,
  isAboutToday,
  isWanted,
  wentOnIn,
} from '@/domain/activities/answeredQuestions';
import { snapshotCard } from '@/domain/activities/answers';
import { assignedTask, dailyTaskMaterialIds, dailyTaskSession } from '@/domain/activities/dailyTasks';
import { type PoolQuestion, questionCategory } from '@/domain/activities/questionCategories';
import type { DayStamp } from '@/domain/base/common';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { rubyDay } from '@/domain/rewards/rubies';
import { uid } from '@/store/newIds';
import { isForBoth, nextSessionId } from '@/store/sessions/beginnings';
import { awaits, dailyActivitySession } from './dailyActivitySession';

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

type Tasks = Pick<PairState, 'dailyTasks' | 'rewardCounts'>;

/** Whoever comes across the question of the day elsewhere does the task all the same, and meets the partner in it. */
export function asTaskOfDay(state: Tasks, asked: Asked, now: number): Asked {
  const { question, activityKind } = asked;
  if (asked.taskDay || activityKind === 'task' || isOneWay(asked)) return asked;
  const taskDay = rubyDay(state, now);
  const record = state.dailyTasks[taskDay];
  const isTask =
    record && dailyTaskMaterialIds(assignedTask(taskDay, record)).includes(question.sourceGameId);
  return isTask ? { ...asked, taskDay } : asked;
}

/** The session in which this person answers a card, or has answered it. */
export function questionSession(
  state: Pick<PairState, 'scenarioSessions' | 'activePerson' | 'rewardCounts'>,
  { question, activityKind, taskId, taskDay }: Asked,
  now: number,
): ScenarioSession | undefined {
  const ofTask =
    taskDay &&
    (dailyTaskSession(state, taskDay, question.sourceGameId, state.activePerson) ??
      state.scenarioSessions.findLast(
        (session) =>
          session.taskDay === taskDay &&
          isWanted(session, state.activePerson) &&
          askedMaterialId(session) === question.sourceGameId,
      ));
  if (ofTask) return ofTask;
  const isTask = (session: ScenarioSession) => session.activityKind === 'task' && session.taskId === taskId;
  const asksIt = activityKind === 'task' ? isTask : asking(question);
  // Past midnight the answers of the evening are still open, but the new day's task is yet to be done.
  const isOver = (session: ScenarioSession) => session.endedAt || wentOnIn(state.scenarioSessions, session);
  return dailyActivitySession(state, (session) => asksIt(session) && !(taskDay && isOver(session)), now);
}

/**
 * Where a card goes on that is open. Two who sit before the same one would start a session each, and wait for each other for
 * ever, so until it has one, it looks for that of the partner.
 */
export function followedSessionId(
  { scenarioSessions, activePerson }: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  chosenId: string | undefined,
  find: () => ScenarioSession | undefined,
): string | undefined {
  if (chosenId === undefined) {
    const found = find();
    // Any other would take the field away from under their fingers.
    return found && awaits(found, activePerson) ? found.id : undefined;
  }
  const session = scenarioSessions.find(({ id }) => id === chosenId);
  // It may have opened where the partner waited. Where somebody has taken back their answer, the other one may be writing.
  const mayHaveGone = session && isForBoth(session) && !session.changedAt;
  return (mayHaveGone && wentOnIn(scenarioSessions, session)?.id) || chosenId;
}

/** The task of the day is always for both. */
export function isOneWay({ question, taskDay }: Asked, session?: ScenarioSession): boolean {
  return !taskDay && !session?.taskDay && (session ?? question).interaction === 'one-way';
}

/**
 * Only what is about one day has that in its id: the partners may live in two zones, or answer before and after midnight. But
 * whoever answers «Чем тебя сегодня кормили?» without a connection must not meet an answer of yesterday.
 */
export function newQuestionSessionId(
  { scenarioSessions }: Pick<PairState, 'scenarioSessions'>,
  asked: Asked,
  now: number,
  hasPartner = true,
): string {
  const { question, activityKind, taskDay } = asked;
  // Whoever was left would otherwise meet the one who has left, where that one still waits for an answer.
  if (isOneWay(asked) || !hasPartner) return uid();
  if (taskDay) return nextSessionId(scenarioSessions, 'daily', taskDay, question.id);
  return activityKind === 'question' && isAboutToday(question.sourceGameId)
    ? nextSessionId(scenarioSessions, activityKind, moodDayStamp(now), question.id)
    : nextSessionId(scenarioSessions, activityKind, question.id);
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
