import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { answerTime, askedMaterialId, asking } from '@/domain/activities/answeredQuestions';
import { scenarioAgreement, skippedAnswer, validActivityAnswer } from '@/domain/activities/answers';
import { assignedTask, dailyTaskMaterialIds } from '@/domain/activities/dailyTasks';
import {
  oneWayMessageContent,
  oneWayNotification,
  scenarioStepRevealed,
  scenarioStepSkipped,
  sessionOrganizer,
} from '@/domain/activities/questionSteps';
import { localClock } from '@/domain/base/localTime';
import { isText } from '@/domain/base/shapes';
import type { MaterialCard } from '@/domain/catalogue/types';
import { messageOf, withMessage } from '@/domain/dialogue/messages';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { rubyDay } from '@/domain/rewards/rubies';
import type { ActionOf, AnswerPlace } from '@/store/actions';
import { rewordTask } from '@/store/tasks/taskReducer';
import { tellAnswers, tellSkipped, tellWaiting } from './stepEvents';

const LONGEST_ANSWER = 3000;

type Answer = ActionOf<'SCENARIO_ANSWER' | 'SCENARIO_SKIP'>;

export function answerOf(action: Answer): string | undefined {
  if (action.type === 'SCENARIO_SKIP') return undefined;
  const answer = isText(action.answer) ? action.answer.trim() : '';
  // This text is stored in place of an answer when a step is skipped. If somebody types it, that is a skip, too.
  return answer === skippedAnswer ? undefined : answer;
}

export type Step = { session: ScenarioSession; card: MaterialCard };

/** The step at which a running session stands, if it is the one that the action means. */
function currentStep({ scenarioSessions }: PairState, sessionId: string, cardId: string): Step | undefined {
  const session = scenarioSessions.find(({ id }) => id === sessionId);
  const card = session?.cards[session.index];
  if (!session || session.endedAt || card?.id !== cardId) return undefined;
  return scenarioStepSkipped(session, cardId) ? undefined : { session, card };
}

export function replaceSession(state: PairState, session: ScenarioSession, next: ScenarioSession): PairState {
  return {
    ...state,
    scenarioSessions: state.scenarioSessions.map((each) => (each === session ? next : each)),
  };
}

const isLast = ({ session, card }: Step) => session.cards.at(-1) === card;

/** Both have confirmed the wording of this one step. */
const isAgreed = ({ session, card }: Step) => scenarioAgreement({ ...session, cards: [card] });

export function proposeAgreement(state: PairState, action: ActionOf<'SCENARIO_PROPOSE'>): PairState {
  const { id, cardId, person, text } = action;
  const step = currentStep(state, id, cardId);
  if (!step?.card.agreement || person !== state.activePerson || person !== sessionOrganizer(step.session)) {
    return state;
  }
  if (!isText(text) || !text.trim() || text.length > LONGEST_ANSWER) return state;
  const { session } = step;
  const { me, partner } = session.answers[cardId] ?? {};
  if (me || partner) return state;
  const revision = (session.agreementProposal?.revision ?? 0) + 1;
  const agreementProposal = { text: text.trim(), revision, by: person };
  return replaceSession(state, session, { ...session, agreementProposal });
}

/** Either partner moves on for both. */
export function nextStep(state: PairState, { id, cardId }: ActionOf<'SCENARIO_NEXT'>): PairState {
  const step = currentStep(state, id, cardId);
  if (!step || isLast(step) || !scenarioStepRevealed(step.session, cardId)) return state;
  if (step.card.agreement && !isAgreed(step)) return state;
  const { session } = step;
  return replaceSession(state, session, { ...session, index: session.index + 1 });
}

export function answerStep(state: PairState, action: Answer, now: number): PairState {
  const { id, cardId, person } = action;
  const step = currentStep(state, id, cardId);
  if (!step || person !== state.activePerson) return state;
  const { session, card } = step;
  const changes = action.type === 'SCENARIO_ANSWER' && action.change;
  if (changes && isOvertaken(session, action, now)) return state;
  if (session.answers[cardId]?.[person]) return changeAnswer(state, step, action, now);
  const alone = session.interaction === 'one-way';
  if (alone && person !== sessionOrganizer(session)) return state;

  const answer = answerOf(action);
  if (answer === undefined) {
    const skippedSteps = { ...session.skippedSteps, [cardId]: [person] };
    const skipped = { ...session, skippedSteps, cancelledAt: now, endedAt: now };
    const next = replaceSession(state, session, skipped);
    return alone ? next : tellSkipped(next, skipped, card, now);
  }

  if (!validActivityAnswer(card, answer, session)) return state;
  if (card.agreement && !answersProposal(session, action)) return state;

  const answers = { ...session.answers, [cardId]: { ...session.answers[cardId], [person]: answer } };
  const answeredAt = { ...session.answeredAt, [cardId]: { ...session.answeredAt?.[cardId], [person]: now } };
  let answered: ScenarioSession = { ...session, answers, answeredAt };
  const { me, partner } = answers[cardId] ?? {};
  const tooEarly = session.revealAt && session.index === 0 && now < session.revealAt;
  const revealed = (alone || (me && partner)) && !tooEarly;
  // The partner's answer may be the later one: this one may have waited for a connection.
  const openedAt = Math.max(now, answeredAt[cardId]?.[otherPerson(person)] ?? now);
  if (revealed && isLast(step)) {
    answered = { ...answered, endedAt: openedAt };
  } else if (revealed && card.agreement && !isAgreed({ session: answered, card })) {
    // The two don't agree. All later steps need that agreement, so the session ends here.
    answered = { ...answered, endedAt: openedAt, cancelledAt: openedAt, agreementDeclinedAt: openedAt };
  }

  const next = replaceSession(state, session, answered);
  if (alone) return sendAnswer(next, answered, card, person, now);
  if (!revealed) return tellWaiting(next, answered, card, now);
  return tellAnswers(next, answered, card, openedAt, action.type === 'SCENARIO_ANSWER' && action.first);
}

/**
 * Replaces an answer that the partner can't see yet. The message in the dialogue stays as it is, since it says only
 * that there is an answer.
 */
function changeAnswer(state: PairState, { session, card }: Step, action: Answer, now: number): PairState {
  const { person } = action;
  const given = session.answers[card.id];
  const answer = answerOf(action);
  const changes = action.type === 'SCENARIO_ANSWER' && action.change && !card.agreement;
  if (!changes || given?.[otherPerson(person)] || answer === undefined || answer === given?.[person])
    return state;
  if (!validActivityAnswer(card, answer, session)) return state;
  const answers = { ...session.answers, [card.id]: { ...given, [person]: answer } };
  const changedAt = changed(session, card, person, now);
  const next = replaceSession(state, session, { ...session, answers, changedAt });
  return rewordTask(next, taskDayOf(state, session, card, person), person, answer);
}

/** The day whose task a person has done with this answer, if there is one. */
export function taskDayOf(
  state: PairState,
  session: ScenarioSession,
  { id }: MaterialCard,
  person: Person,
): DayStamp | undefined {
  const day = rubyDay(state, answerTime(session, id, person));
  const record = state.dailyTasks[day];
  const asked = record ? dailyTaskMaterialIds(assignedTask(day, record)) : [];
  return asked.includes(askedMaterialId(session)) ? day : undefined;
}

export const changed = (
  { changedAt }: ScenarioSession,
  { id }: MaterialCard,
  person: Person,
  now: number,
) => ({
  ...changedAt,
  [id]: { ...changedAt?.[id], [person]: now },
});

/** When a person has given, reworded or taken back their answer last. */
export function answerMoment(
  { answeredAt, changedAt }: ScenarioSession,
  cardId: string,
  person: Person,
): number {
  return Math.max(...[answeredAt, changedAt].map((times) => times?.[cardId]?.[person] ?? 0));
}

/**
 * Finds an answer that is stored in another session than the one in which the person gave it. That happens when they
 * had answered the same question on another phone already: both answers are kept, one in a session of its own.
 */
export function movedAnswer(
  { scenarioSessions }: Pick<PairState, 'scenarioSessions'>,
  session: ScenarioSession,
  { cardId, person, givenAt }: Omit<AnswerPlace, 'id'>,
): Step | undefined {
  const card = session.cards.find(({ id }) => id === cardId);
  if (!card || !givenAt || answerMoment(session, cardId, person) === givenAt) return undefined;
  const asksIt = asking(card);
  const moved = scenarioSessions.find(
    (each) => asksIt(each) && answerMoment(each, each.cards[0]?.id ?? '', person) === givenAt,
  );
  return moved?.cards[0] && { session: moved, card: moved.cards[0] };
}

/**
 * Whether an action was overtaken: while it waited for a connection, the person changed the same answer on another
 * phone. If this phone knew of that change (`givenAt`), the action counts.
 */
export function isOvertaken(
  session: ScenarioSession,
  { cardId, person, givenAt = Number.POSITIVE_INFINITY }: Omit<AnswerPlace, 'id'>,
  doneAt: number,
): boolean {
  return answerMoment(session, cardId, person) > Math.max(givenAt, doneAt);
}

/**
 * Whether the session holds another answer of the person than the one that `place` names, because they have answered on
 * another phone as well.
 */
export function isAnotherAnswer(session: ScenarioSession, place: AnswerPlace): boolean {
  const { cardId, person, givenAt } = place;
  const answered = session.answeredAt?.[cardId]?.[person];
  if (answered === undefined || givenAt === undefined) return false;
  return answered > givenAt || answerMoment(session, cardId, person) < givenAt;
}

/** Whether an answer is about the wording that is proposed now. The person may have seen an earlier one. */
function answersProposal({ agreementProposal }: ScenarioSession, action: Answer): boolean {
  if (!agreementProposal || action.type !== 'SCENARIO_ANSWER') return false;
  return agreementProposal.revision === action.proposalRevision;
}

/** Sends a one-way answer to the partner as an ordinary message. They don't learn that the application asked for it. */
function sendAnswer(
  state: PairState,
  session: ScenarioSession,
  card: MaterialCard,
  person: Person,
  now: number,
): PairState {
  const id = aloneMessageId(session.id);
  if (messageOf(state, id)) return state;
  const content = oneWayMessageContent(card, session.answers[card.id]?.[person] ?? '');
  const message: ChatMessage = {
    id,
    from: person,
    time: localClock(now),
    createdAt: now,
    ...content,
    notificationFor: otherPerson(person),
    notificationText: oneWayNotification(content),
  };
  return withMessage(state, message);
}
