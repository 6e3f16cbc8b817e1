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

// The answers to a single question or task are kept in a session of that one card. Whoever answers first starts it.

export type Asked = {
  question: PoolQuestion;
  activityKind: 'question' | 'task';
  taskId?: string;
  sessionTitle?: string;
  /** Set if the card is part of the task of a day: that day. */
  taskDay?: DayStamp;
};

type Tasks = Pick<PairState, 'dailyTasks' | 'rewardCounts'>;

/**
 * If a person finds the question of the day elsewhere, such as in a collection, their answer counts for the task of the
 * day all the same, and goes into the same session as the partner's.
 */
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
  // With `taskDay`, finished sessions are left out: the two may have answered the same card last evening, and the task
  // of the new day needs a session of its own.
  const isOver = (session: ScenarioSession) => session.endedAt || wentOnIn(state.scenarioSessions, session);
  return dailyActivitySession(state, (session) => asksIt(session) && !(taskDay && isOver(session)), now);
}

/**
 * The session of a card that is on the screen. As long as the card has none, this looks for one that the partner has
 * started. Otherwise two people with the same card open would start one each, and wait for each other's answer forever.
 */
export function followedSessionId(
  { scenarioSessions, activePerson }: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  chosenId: string | undefined,
  find: () => ScenarioSession | undefined,
): string | undefined {
  if (chosenId === undefined) {
    const found = find();
    // Only a session in which this person can still answer. With any other, the field they type in would disappear.
    return found && awaits(found, activePerson) ? found.id : undefined;
  }
  const session = scenarioSessions.find(({ id }) => id === chosenId);
  // If nobody has answered in this session, the answer may have been stored in another one, where the partner already
  // waited. Then the card shows that one. With `changedAt`, this session is only empty because its answer was deleted.
  const mayHaveGone = session && isForBoth(session) && !session.changedAt;
  return (mayHaveGone && wentOnIn(scenarioSessions, session)?.id) || chosenId;
}

/** Whether the card is for one partner alone, who does something for the other. The task of the day is for both. */
export function isOneWay({ question, taskDay }: Asked, session?: ScenarioSession): boolean {
  return !taskDay && !session?.taskDay && (session ?? question).interaction === 'one-way';
}

/**
 * The id of a new session. Both phones make the same id, so that both answers get into one session. The day is part of
 * the id only for the task of a day, and for a question about a day, such as «Чем тебя сегодня кормили?».
 */
export function newQuestionSessionId(
  { scenarioSessions }: Pick<PairState, 'scenarioSessions'>,
  asked: Asked,
  now: number,
  hasPartner = true,
): string {
  const { question, activityKind, taskDay } = asked;
  // A card for one person alone gets a random id. So does every card while the person has no partner: their answer must
  // not get into a session in which the former partner is still waiting.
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

/** The id of the message that stands for a card in the dialogue, even if this device hasn't loaded that message. */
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
