import { aloneMessageId, isOfOneAlone } from '@/domain/activities/adultSubjects';
import { sessionOrganizer } from '@/domain/activities/questionSteps';
import { otherPerson } from '@/domain/pair/persons';
import { takeBackMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { rewordTask } from '@/store/tasks/taskReducer';
import { changed, replaceSession, type Step, taskDayOf } from './answerSession';

/** What a message says of the answer for which it stands. */
type AnswerCard = Pick<
  ChatMessage,
  'id' | 'from' | 'forwardedFrom' | 'scenarioSessionId' | 'scenarioStepId' | 'dailyTaskId' | 'systemEvent'
>;

/**
 * Whoever deletes the message for which they have answered doesn't want that to be read any more: nothing of it is left, and they
 * may answer anew. What it has earned stays. Once both have answered, the answers belong to both, and only the message goes.
 */
export function takeBackAnswer(state: PairState, message: AnswerCard, now: number): PairState {
  const { activePerson, dailyTasks } = state;
  const { dailyTaskId: day, systemEvent } = message;
  if (day && systemEvent) {
    const [person, other] = dailyTasks[day]?.completedBy ?? [];
    return person === activePerson && !other ? rewordTask(state, day, person) : state;
  }
  const alone = aloneStep(state, message);
  if (alone) return withoutAnswer(state, alone, sessionOrganizer(alone.session), now);
  const waiting = waitingStep(state, message);
  return waiting ? withoutAnswer(state, waiting, activePerson, now) : state;
}

function withoutAnswer(state: PairState, { session, card }: Step, person: Person, now: number): PairState {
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

/** What somebody has done alone is nowhere but in its message, so it goes whoever deletes that. */
function aloneStep({ scenarioSessions }: PairState, { id }: AnswerCard): Step | undefined {
  if (!isOfOneAlone(id)) return undefined;
  const session = scenarioSessions.find((each) => aloneMessageId(each.id) === id);
  const card = session?.cards[0];
  return session && card && { session, card };
}

/** The step that a message stands for, if only the active person has answered it. */
export function waitingStep(
  { scenarioSessions, activePerson: person }: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  { from, forwardedFrom, scenarioSessionId, scenarioStepId }: AnswerCard,
): Step | undefined {
  const session = scenarioSessions.find(({ id }) => id === scenarioSessionId);
  const card = session?.cards[session.index];
  if (!session || !card || from !== 'system' || forwardedFrom || session.endedAt) return undefined;
  const given = session.answers[card.id];
  const isCard = (scenarioStepId ?? card.id) === card.id;
  return isCard && given?.[person] && !given[otherPerson(person)] ? { session, card } : undefined;
}
