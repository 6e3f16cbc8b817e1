import { byId } from '@/domain/base/byId';
import { serverNow } from '@/domain/base/clocks';
import type { MaterialCard } from '@/domain/catalogue/types';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { messagesNamed } from '@/domain/dialogue/messages';
import type { AdultRules } from '@/domain/pair/adultContent';
import { HIDDEN_SUBJECT, isMinorAmong } from '@/domain/pair/adultContent';
import { memberName, otherPerson, persons } from '@/domain/pair/persons';
import { isMyNuancesSession, withoutAdultOptions } from '@/domain/questionnaire/questionnaire';
import type { ChatMessage, QuestionAnswer } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { customIsScenario } from './activityInfo';
import { hiddenMessage, hidesSession } from './adultSubjects';
import { answerLabel, mediaAnswer, skippedAnswer } from './answers';
import { dailyTaskCatalog } from './dailyTasks';

/**
 * Questions that the partners answer appear in the dialogue as messages, which say no more than which step
 * of which session they stand for. What they show is worked out from the session every time, for the person
 * who reads it: the device holds both answers from the start, and nobody may see the other's before both
 * have answered.
 */
export type QuestionDialogueView = {
  kind: 'question' | 'task' | 'scenario';
  title: string;
  prompt: string;
  /** A line on how things stand, such as «Напиши свой ответ.»; may be empty. */
  instruction: string;
  /** The reader may see the answers. */
  ready: boolean;
  skipped: boolean;
  /** The answers, once the reader may see them. */
  content: QuestionAnswer | null;
  requiresAnswer: boolean;
  invited: boolean;
  ownAnswer?: string;
  sessionId: string;
  stepId: string;
};

type DialogueState = AdultRules &
  Pick<PairState, 'selfName' | 'partnerName' | 'scenarioSessions' | 'customGames' | 'messages'> &
  Partial<Pick<PairState, 'aiCards'>>;

type Step = { session: ScenarioSession; card: MaterialCard };

// The answers to a step, and when both partners may see them

/** Who answers alone in a one-way session. If the two make an agreement, this partner writes it and both confirm it. */
export const sessionOrganizer = ({
  organizer,
  invitedBy,
}: Pick<ScenarioSession, 'organizer' | 'invitedBy'>): Person => organizer ?? invitedBy ?? 'me';

/**
 * Whether one of the partners has skipped a step, which skips it for both. `cancelledAt` is set by a skip, but also if
 * the two don't confirm an agreement, and that is no skip.
 */
export function scenarioStepSkipped(session: ScenarioSession, stepId: string): boolean {
  const { me, partner } = session.answers[stepId] ?? {};
  const brokenOff = session.cancelledAt && !session.agreementDeclinedAt;
  return (
    Boolean(session.skippedSteps?.[stepId]?.length) ||
    me === skippedAnswer ||
    partner === skippedAnswer ||
    Boolean(brokenOff && session.cards[session.index]?.id === stepId)
  );
}

export function scenarioStepRevealed(session: ScenarioSession, stepId: string): boolean {
  if (scenarioStepSkipped(session, stepId)) return false;
  const answers = session.answers[stepId];
  if (session.interaction === 'one-way') return Boolean(answers?.[sessionOrganizer(session)]);
  if (session.revealAt && session.cards[0]?.id === stepId && serverNow() < session.revealAt) return false;
  return Boolean(answers?.me && answers.partner);
}

/** A person's answer as it is stored; none if they have skipped the step. */
function storedAnswer({ session, card }: Step, person: Person): string | undefined {
  const answer = session.answers[card.id]?.[person];
  return answer && answer !== skippedAnswer ? answer : undefined;
}

// What a message about a question shows to its reader

function stepOf(state: DialogueState, message: ChatMessage): Step | undefined {
  const { scenarioSessionId, scenarioStepId } = message;
  const session = byId(state.scenarioSessions, scenarioSessionId);
  const card = scenarioStepId
    ? session?.cards.find(({ id }) => id === scenarioStepId)
    : session?.cards.length === 1
      ? session.cards[0]
      : undefined;
  return session && card && { session, card };
}

/** The answers to a message's step that the active person may see: their own, and the partner's once it is revealed. */
export function knownAnswersText(state: DialogueState, message: ChatMessage): string {
  const step = stepOf(state, message);
  if (!step || hidesSession(state, step.session)) return '';
  const isOpen = scenarioStepRevealed(step.session, step.card.id);
  return persons
    .filter((person) => isOpen || person === state.activePerson)
    .map((person) => answerLabel(step.card, storedAnswer(step, person)) ?? '')
    .join(' ');
}

/**
 * The step that a message stands for, as `state.activePerson` sees it.
 *
 * @param reader if this person may not see 18+, such a question is hidden
 */
export function questionDialogueView(
  state: DialogueState,
  message: ChatMessage,
  reader: Person = state.activePerson,
): QuestionDialogueView | null {
  const step = stepOf(state, message);
  if (!step) return null;
  if (hidesSession(state, step.session, reader)) return hiddenView(state, step);
  return step.session.interaction === 'one-way' ? oneWayView(state, step) : sharedView(state, message, step);
}

/** For a reader who may not see 18+: tells only whether they still have to answer, and why the question is hidden. */
function hiddenView(state: DialogueState, step: Step): QuestionDialogueView {
  const { session, card } = step;
  const done = scenarioStepSkipped(session, card.id) || scenarioStepRevealed(session, card.id);
  const shared = session.interaction !== 'one-way';
  return {
    kind: 'question',
    title: HIDDEN_SUBJECT,
    prompt: '',
    instruction: 'Показ 18+ выключен в профиле.',
    ready: false,
    skipped: false,
    content: null,
    requiresAnswer: shared && !done && !storedAnswer(step, state.activePerson),
    invited: false,
    sessionId: session.id,
    stepId: card.id,
  };
}

function oneWayView(state: DialogueState, step: Step): QuestionDialogueView {
  const { session, card } = step;
  const organizer = sessionOrganizer(session);
  const answer = storedAnswer(step, organizer);
  const ready = scenarioStepRevealed(session, card.id);
  return {
    kind: 'question',
    title: card.prompt,
    prompt: card.prompt,
    instruction: ready ? 'Отправлено партнёру.' : '',
    ready,
    skipped: scenarioStepSkipped(session, card.id),
    content: ready
      ? { question: card.prompt, answers: [{ name: memberName(state, organizer), text: answer ?? '' }] }
      : null,
    requiresAnswer: false,
    invited: false,
    ownAnswer: state.activePerson === organizer ? answer : undefined,
    sessionId: session.id,
    stepId: card.id,
  };
}

function sharedView(state: DialogueState, message: ChatMessage, step: Step): QuestionDialogueView {
  const { session, card } = step;
  const reader = state.activePerson;
  const own = storedAnswer(step, reader);
  const kind = stepKind(state, session);
  const skipped = scenarioStepSkipped(session, card.id);
  const ready = scenarioStepRevealed(session, card.id);
  return {
    kind,
    title: stepTitle(kind, step),
    prompt: card.prompt,
    instruction: skipped
      ? `${skippedTexts[kind]} Ответы остаются скрытыми.`
      : ready
        ? readyText(kind, session)
        : waitingText(state, kind, step),
    ready,
    skipped,
    content: ready ? openAnswers(state, message, kind, step) : null,
    requiresAnswer: !ready && !skipped && !own,
    invited: Boolean(session.invitedBy),
    ownAnswer: own && answerLabel(card, own),
    sessionId: session.id,
    stepId: card.id,
  };
}

function stepKind(state: DialogueState, session: ScenarioSession): QuestionDialogueView['kind'] {
  if (session.catalogueId) return 'scenario';
  if (session.activityKind) return session.activityKind;
  if (['quiz', 'match', 'compatibility'].includes(session.gameId)) return 'scenario';
  const written = state.customGames.find(({ id }) => id === session.gameId);
  return written && customIsScenario(written) ? 'scenario' : 'question';
}

function stepTitle(kind: QuestionDialogueView['kind'], { session, card }: Step): string {
  if (kind === 'question') return card.prompt;
  const task = kind === 'task' && dailyTaskCatalog.find(({ id }) => id === session.taskId);
  return task ? task.title : session.title;
}

const skippedTexts = {
  question: 'Вопрос пропущен.',
  task: 'Задание пропущено.',
  scenario: 'Шаг пропущен.',
};

function readyText(kind: QuestionDialogueView['kind'], session: ScenarioSession): string {
  if (kind === 'question') return '';
  if (kind === 'task') return 'Ответы задания готовы.';
  return session.endedAt ? 'Сценарий завершён.' : 'Шаг готов. Продолжите сценарий.';
}

function waitingText(state: DialogueState, kind: QuestionDialogueView['kind'], step: Step): string {
  const reader = state.activePerson;
  const other = otherPerson(reader);
  const isElsewhere = step.session.answerPreload?.person === other;
  if (storedAnswer(step, reader))
    return isElsewhere ? voice.answersToOpen : voice.waitingForAnswer(memberName(state, other));
  const { card } = step;
  if (card.answerFormat === 'action') {
    const done = storedAnswer(step, other);
    return done
      ? voice.deedToConfirm(memberName(state, other), answerLabel(card, done))
      : 'Отметь, когда сделаете.';
  }
  if ((isElsewhere && kind === 'question') || storedAnswer(step, other))
    return voice.answerToReveal(memberName(state, other));
  return kind === 'task' ? 'Выполни задание и добавь свой ответ.' : 'Напиши свой ответ.';
}

/** The answers to show. Only called once the reader may see them. */
function openAnswers(
  state: DialogueState,
  message: ChatMessage,
  kind: QuestionDialogueView['kind'],
  step: Step,
): QuestionAnswer {
  const stored = answersAtReveal(state, message, step);
  const people = kind === 'question' ? [whoseAnswer(state, message, step)] : persons;
  const answers = people.map((person) => ({
    name: memberName(state, person),
    text: answerLabel(step.card, storedAnswer(step, person) ?? ''),
    ...stored?.[person === 'me' ? 0 : 1],
  }));
  const withMinor = isMyNuancesSession(step.session.id) && isMinorAmong(state);
  return {
    question: step.card.prompt,
    answers: withMinor
      ? answers.map(({ name, text }) => ({ name, text: withoutAdultOptions(text) }))
      : answers,
  };
}

/**
 * Whose answer a question shows: that of the reader's partner. A forwarded copy may show the answer of either, so its
 * text is compared with both.
 */
function whoseAnswer(state: DialogueState, message: ChatMessage, step: Step): Person {
  const { from, forwardedFrom, questionAnswer } = message;
  if (!forwardedFrom || from === 'system') return otherPerson(state.activePerson);
  const copied = questionAnswer?.answers[0]?.text;
  const [one, another] = persons.filter(
    (person) => answerLabel(step.card, storedAnswer(step, person) ?? '') === copied,
  );
  return one && !another ? one : otherPerson(from);
}

/** The answers as a message has kept them since they were revealed, with the names of that time. */
function answersAtReveal(state: DialogueState, message: ChatMessage, { session, card }: Step) {
  // Only messages of the application itself count: one that a person sends could contain a made-up answer of the
  // partner.
  const hasBoth = ({ from, forwardedFrom, questionAnswer }: ChatMessage) =>
    from === 'system' && !forwardedFrom && questionAnswer?.answers.length === 2;
  const written = hasBoth(message)
    ? message
    : messagesNamed(state.messages, session.id).find(
        (each) =>
          each.scenarioSessionId === session.id &&
          (each.scenarioStepId ? each.scenarioStepId === card.id : session.cards.length === 1) &&
          hasBoth(each),
      );
  return written?.questionAnswer?.answers;
}

// The text of a message about a question, and of its push notice

export function questionMessageText(state: DialogueState, message: ChatMessage): string | null {
  return messageText(message, questionDialogueView(state, message), sentAnswer(state, message));
}

function messageText(
  message: ChatMessage,
  view: QuestionDialogueView | null,
  sent: OneWayContent | undefined,
): string | null {
  if (!view) return message.scenarioSessionId ? 'Сессия недоступна.' : null;
  if (sent) return oneWayNotification(sent);
  const { kind, title, prompt, instruction, content } = view;
  if (kind === 'question' && content) {
    return [prompt, ...content.answers.map(({ name, text }) => `${name}: ${text}`)].join('\n\n');
  }
  const lines = [title, kind === 'question' ? '' : prompt, instruction || 'Ответы готовы.'];
  return lines.filter(Boolean).join('\n');
}

export function questionNotificationText(state: DialogueState, message: ChatMessage): string | null {
  return notificationText(message, questionDialogueView(state, message), sentAnswer(state, message));
}

/** A question's notice says that the answers can be read now, but doesn't show them: others may see the phone. */
function notificationText(
  message: ChatMessage,
  view: QuestionDialogueView | null,
  sent: OneWayContent | undefined,
): string | null {
  if (!view) return message.scenarioSessionId ? 'Открой диалог.' : null;
  if (sent) return oneWayNotification(sent);
  const answersOpen = view.kind === 'question' && view.ready;
  return `${view.title}\n${answersOpen ? 'Ответы доступны в диалоге.' : view.instruction}`;
}

/** The message as the dialogue shows it to the reader. */
export function projectQuestionMessage(state: DialogueState, message: ChatMessage): ChatMessage {
  if (!message.scenarioSessionId) return message;
  const step = stepOf(state, message);
  if (step && hidesSession(state, step.session)) {
    const { scenarioSessionId, scenarioStepId } = message;
    // The answer of a one-way session reaches the partner as an ordinary message, so it must not name the session.
    const opens = step.session.interaction !== 'one-way' && { scenarioSessionId, scenarioStepId };
    return { ...hiddenMessage(message), ...opens };
  }
  const view = questionDialogueView(state, message);
  const sent = sentAnswer(state, message);
  if (sent && view?.ready) {
    // The partner isn't told that it was a task, so nothing of the session may remain.
    const {
      scenarioSessionId: _session,
      scenarioStepId: _step,
      scenarioReveal: _reveal,
      questionAnswer: _answer,
      gameId: _game,
      linkPreviews: _previews,
      ...ordinary
    } = message;
    return { ...ordinary, ...sent, notificationText: oneWayNotification(sent) };
  }
  return {
    ...message,
    text: messageText(message, view, sent) ?? '',
    scenarioReveal: view?.ready ?? false,
    questionAnswer: (view?.kind === 'question' && view.content) || undefined,
    notificationText: notificationText(message, view, sent) ?? undefined,
  };
}

/** The photos of both, "me" first, when both have answered a question with a photo and the reader may see them. */
export function questionPhotoAnswers(state: DialogueState, message: ChatMessage): string[] {
  const view = questionDialogueView(state, message);
  const step = stepOf(state, message);
  if (!view?.ready || view.kind !== 'question' || !step) return [];
  const answers = [storedAnswer(step, 'me'), storedAnswer(step, 'partner')];
  const photos = answers.filter((answer) => answer !== undefined && mediaAnswer(answer)?.kind === 'photo');
  return photos.length === 2 ? (photos as string[]) : [];
}

// Answers that one partner gives alone

export type OneWayContent = Pick<ChatMessage, 'text' | 'imageUri' | 'voice'>;

/** The ordinary message that the partner gets from a one-way session, empty until the answer is given. */
function sentAnswer(state: DialogueState, message: ChatMessage): OneWayContent | undefined {
  const step = stepOf(state, message);
  if (step?.session.interaction !== 'one-way') return undefined;
  const { session, card } = step;
  const answer = scenarioStepRevealed(session, card.id) && storedAnswer(step, sessionOrganizer(session));
  return answer ? oneWayMessageContent(card, answer) : { text: '' };
}

export function oneWayMessageContent(card: MaterialCard, answer: string): OneWayContent {
  const media = mediaAnswer(answer);
  if (!media) return { text: answerLabel(card, answer) };
  const { kind, uri, mimeType, caption = '', seconds = 0 } = media;
  return kind === 'photo'
    ? { text: caption, imageUri: uri }
    : { text: '', voice: { uri, mimeType, seconds } };
}

export function oneWayNotification({ text, imageUri, voice: recording }: OneWayContent): string {
  if (imageUri) return 'Фото';
  return recording ? 'Голосовое сообщение' : text;
}

/**
 * Tells whoever answers alone that the partner won't learn of the task. A scene, which has an `actionLabel`, gets no
 * such hint: both play it.
 */
export function oneWayInitiativeHint(
  state: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  card: Pick<MaterialCard, 'actionLabel'> | undefined,
): string | undefined {
  if (card?.actionLabel) return undefined;
  return `${memberName(state, otherPerson(state.activePerson))} не узнает, что это было задание.`;
}
