import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { answerLabel, doneAnswer } from '@/domain/activities/answers';
import type { MaterialCard } from '@/domain/catalogue/types';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { dialogueEventKey, messagesNamed, placeOfEvent, unsettledMessages } from '@/domain/dialogue/messages';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';

/** What the dialogue tells of a session: one message for each step, which changes with it. */

const ANSWERS_READY = 'Ответы доступны в диалоге.';

/** The usual event key of the message about a step. `keyOf` has the exceptions. */
export const stepKey = (sessionId: string, cardId: string) => `scenario:${sessionId}:${cardId}`;

/** The id of the message that shows the answers to a step. */
export const messageOfStep = ({ session, card }: { session: ScenarioSession; card: MaterialCard }): string =>
  session.interaction === 'one-way' ? aloneMessageId(session.id) : stepKey(session.id, card.id);

export function inviteToStep(state: PairState, session: ScenarioSession, card: MaterialCard): PairState {
  const event: StepEvent = { kind: 'invitation', status: 'pending', key: stepKey(session.id, card.id) };
  const text = `${card.prompt}\n${voice.singleQuestionPrivacy}`;
  return write(state, session, card, event, { text }, session.createdAt);
}

export function tellSkipped(
  state: PairState,
  session: ScenarioSession,
  card: MaterialCard,
  time: number,
): PairState {
  const text = `${card.prompt}\n${voice.singleQuestionSkipped}`;
  const event: StepEvent = { kind: 'invitation', status: 'declined', key: keyOf(state, session, card) };
  return write(state, session, card, event, { ...hidden, text, notificationText: text }, time);
}

/** Tells the partner that there is an answer, but not what it is: they see it once they have answered as well. */
export function tellWaiting(
  state: PairState,
  session: ScenarioSession,
  card: MaterialCard,
  time: number,
): PairState {
  const name = memberName(state);
  let waiting = `${name}: ответ готов. Напиши свой ответ, чтобы увидеть.`;
  if (session.activityKind === 'task') waiting = voice.taskWaiting(name);
  else if (card.answerFormat === 'action') waiting = voice.deedToConfirm(name, answerLabel(card, doneAnswer));
  const text = `${card.prompt}\n${waiting}`;
  const event: StepEvent = { kind: 'invitation', status: 'pending', key: keyOf(state, session, card) };
  return write(state, session, card, event, { ...hidden, text, notificationText: text }, time);
}

/** @param newsForBoth the person whose answer came second didn't know of the first one, so they are told as well */
export function tellAnswers(
  state: PairState,
  session: ScenarioSession,
  card: MaterialCard,
  time: number,
  newsForBoth?: boolean,
): PairState {
  const { prompt } = card;
  const persons: Person[] = ['me', 'partner'];
  const answers = persons.map((person) => ({
    name: memberName(state, person),
    text: answerLabel(card, session.answers[card.id]?.[person] ?? ''),
  }));
  const event: StepEvent = { kind: 'result', status: 'completed', key: keyOf(state, session, card) };
  const message: Partial<ChatMessage> = {
    invitation: undefined,
    scenarioReveal: true,
    questionAnswer: { question: prompt, answers },
    text: [prompt, ...answers.map(({ name, text }) => `${name}: ${text}`)].join('\n\n'),
    notificationText: `${prompt}\n${ANSWERS_READY}`,
    ...(newsForBoth && { newsForBoth }),
  };
  return write(state, session, card, event, message, time);
}

type StepEvent = Pick<SystemEvent, 'kind' | 'status' | 'key'>;

const hidden: Partial<ChatMessage> = {
  invitation: undefined,
  scenarioReveal: false,
  questionAnswer: undefined,
};

function write(
  state: PairState,
  session: ScenarioSession,
  card: MaterialCard,
  event: StepEvent,
  message: Partial<ChatMessage>,
  time: number,
): PairState {
  const { activePerson } = state;
  const links: Partial<ChatMessage> = {
    gameId: session.gameId,
    scenarioSessionId: session.id,
    scenarioStepId: card.id,
    actor: activePerson,
    notificationFor: otherPerson(activePerson),
  };
  return upsertDialogueEvent(state, event, { ...links, ...message }, time, 'latest');
}

/**
 * The event key of the message about this step. No other session may write into that message, or the answers in it
 * would be lost. If the session began with an accepted invitation, the message of the invitation becomes that of the
 * first step.
 */
function keyOf(state: PairState, session: ScenarioSession, card: MaterialCard): string {
  const invitation = () =>
    unsettledMessages(state).findLast(
      (message) =>
        message.invitation?.gameId === session.gameId &&
        message.invitation.status === 'accepted' &&
        !message.scenarioSessionId,
    )?.systemEvent?.key;
  return (
    writtenKey(state, session, card) ??
    (session.index === 0 ? invitation() : undefined) ??
    freeKey(state, session, card)
  );
}

/** The key of the message that tells of this step already, if there is one. */
function writtenKey(
  { messages }: PairState,
  { id }: ScenarioSession,
  card: MaterialCard,
): string | null | undefined {
  const written = messagesNamed(messages, id).find(
    (message) =>
      message.scenarioSessionId === id &&
      message.scenarioStepId === card.id &&
      message.from === 'system' &&
      !message.forwardedFrom,
  );
  return written && dialogueEventKey(written);
}

/**
 * A key that no message has yet. In pairs from older versions, a later session may have written into the message that
 * has this step's usual key.
 */
function freeKey(state: PairState, session: ScenarioSession, card: MaterialCard): string {
  let key = stepKey(session.id, card.id);
  while (placeOfEvent(state, key) >= 0) key += ':own';
  return key;
}
