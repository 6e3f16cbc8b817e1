import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { sessionOrganizer } from '@/domain/activities/questionSteps';
import { otherPerson } from '@/domain/pair/persons';
import { takeBackMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { rewordTask } from '@/store/tasks/taskReducer';
import { changed, replaceSession, type Step, taskDayOf } from './answerSession';

/** The fields of a message that lead to the answer for which it stands. */
type AnswerCard = Pick<
  ChatMessage,
  'id' | 'from' | 'forwardedFrom' | 'scenarioSessionId' | 'scenarioStepId' | 'dailyTaskId' | 'systemEvent'
>;

/** An answer, and whose it is. */
export type GivenAnswer = Step & { person: Person };

/**
 * Removes a person's answer when they delete the message that stands for it. They may answer anew, and keep what the
 * answer has earned. Once both have answered, the answers belong to both and stay: then only the message is deleted.
 */
export function takeBackAnswer(state: PairState, message: AnswerCard, now: number): PairState {
  const { activePerson, dailyTasks } = state;
  const { dailyTaskId: day, systemEvent } = message;
  if (day && systemEvent) {
    const [person, other] = dailyTasks[day]?.completedBy ?? [];
    return person === activePerson && !other ? rewordTask(state, day, person) : state;
  }
  const given = answerBehind(state, message);
  return given ? withoutAnswer(state, given, now) : state;
}

function withoutAnswer(state: PairState, { session, card, person }: GivenAnswer, now: number): PairState {
  const { [card.id]: _answer, ...answers } = session.answers;
  const { [card.id]: _time, ...answeredAt } = session.answeredAt ?? {};
  const changedAt = changed(session, card, person, now);
  const left = { ...session, answers, answeredAt, changedAt, endedAt: undefined };
  const next = rewordTask(
    replaceSession(state, session, left),
    taskDayOf(state, session, card, person),
    person,
  );
  return takeBackMyNuances(next, session.id, person);
}

/**
 * The answer that is removed together with a message: that of the active person, as long as the partner hasn't
 * answered. If only one partner was asked, their answer is removed whichever of the two deletes the message.
 */
export function answerBehind(
  { scenarioSessions, activePerson }: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  { id, from, forwardedFrom, scenarioSessionId, scenarioStepId }: AnswerCard,
): GivenAnswer | undefined {
  const alone = scenarioSessions.find(
    (each) => aloneMessageId(each.id) === id && sessionOrganizer(each) === from,
  );
  const session = alone ?? scenarioSessions.find((each) => each.id === scenarioSessionId);
  const card = session?.cards[session.index];
  if (!session || !card) return undefined;
  const person = alone ? sessionOrganizer(alone) : activePerson;
  const given = session.answers[card.id];
  const isCard = from === 'system' && !forwardedFrom && (scenarioStepId ?? card.id) === card.id;
  const waits = isCard && !session.endedAt && !given?.[otherPerson(person)];
  return given?.[person] && (alone || waits) ? { session, card, person } : undefined;
}
