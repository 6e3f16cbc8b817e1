import { isAdultMessage, withoutAdultSubject } from '@/domain/activities/adultSubjects';
import { mediaAnswer } from '@/domain/activities/answers';
import {
  questionDialogueView,
  questionMessageText,
  sessionOrganizer,
} from '@/domain/activities/questionSteps';
import type { Every } from '@/domain/base/common';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { otherPerson, persons } from '@/domain/pair/persons';
import type { ChatMessage, ChatReplyQuote } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { authoredPart, isMoodMessage, messageText, projectMessage } from './messageTexts';
import { projectMoodMessage } from './moodMessages';

/** What replies and forwarded copies take over from a message. */

/** One partner's answer to a question, as a quote shows it. Null as long as the other partner may not read it. */
export function revealedAnswerQuote(
  state: PairState,
  message: ChatMessage,
  from?: Person,
): { from: Person; text: string } | null {
  const session = state.scenarioSessions.find(({ id }) => id === message.scenarioSessionId);
  const author =
    session?.interaction === 'one-way'
      ? sessionOrganizer(session)
      : (from ?? otherPerson(state.activePerson));
  // `questionDialogueView` shows only the answer of the reader's partner. So the reader has to be the author's partner.
  const asked = { ...state, activePerson: otherPerson(author) };
  const view = questionDialogueView(asked, message, state.activePerson);
  const answer = view?.ready && view.kind === 'question' ? view.content?.answers[0]?.text : undefined;
  if (answer === undefined) return null;
  const media = mediaAnswer(answer);
  if (!media) return { from: author, text: answer };
  return { from: author, text: media.kind === 'voice' ? 'Голосовой ответ' : 'Фотоответ' };
}

/**
 * The text that stands for a message from the application in a quote.
 *
 * @param readers who will read the quote. What one of them may not know isn't named
 */
export function systemQuoteTitle(
  state: PairState,
  message: ChatMessage,
  readers: readonly Person[] = [state.activePerson],
): string {
  const isOpen = (entry: Parameters<typeof canReadEntry>[0]) =>
    readers.every((reader) => canReadEntry(entry, reader));
  if (message.scenarioSessionId) {
    return questionDialogueView(state, message)?.title ?? 'Сессия недоступна.';
  }
  const { targetId, scheduledEventId, invitation, questionAnswer, text } = message;
  const note = message.eventKind === 'note' && state.notes.find(({ id }) => id === targetId);
  if (note) return isOpen(note) ? note.title : 'Запись недоступна.';
  const plan = state.sharedEvents.find(({ id }) => id === (scheduledEventId ?? targetId));
  if (plan && !isOpen(plan)) return 'План недоступен.';
  return invitation?.title || plan?.title || questionAnswer?.question || text.trim().replace(/\n.*$/s, '');
}

/** The quote in a reply to a message. Both partners read it, so it names no note or plan that is private by now. */
export function quoteMessage(state: PairState, message: ChatMessage): ChatReplyQuote {
  const shown = projectMessage(state, message);
  const answer = shown.scenarioSessionId ? revealedAnswerQuote(state, shown) : null;
  const text = shown.from === 'system' ? systemQuoteTitle(state, shown, persons) : messageText(state, shown);
  return {
    id: message.id,
    from: answer?.from ?? shown.from,
    text: answer?.text ?? text,
    authored: answer ? undefined : authoredPart(shown, shown.authored || text) || undefined,
    imageKey: shown.imageKey,
    imageUri: shown.imageUri,
    hasDrawing: Boolean(shown.drawing),
    file: shown.file && { ...shown.file },
    voice: shown.voice && { seconds: shown.voice.seconds },
    location: shown.location && { ...shown.location },
    scenarioSessionId: shown.scenarioSessionId,
    scenarioStepId: shown.scenarioStepId,
    ...(isAdultMessage(state, message) && { adult: true }),
  } satisfies Every<Omit<ChatReplyQuote, 'adult'>>;
}

/**
 * A message made from its quote, for when the message itself isn't at hand. It is copied field by field, since a quote
 * may come from another phone and hold any other fields.
 */
function standInFor(quote: ChatReplyQuote): ChatMessage {
  const { id, from, text, scenarioSessionId, scenarioStepId, adult } = quote;
  return { id: String(id), from, text, time: '', scenarioSessionId, scenarioStepId, adult };
}

/**
 * A quote as the dialogue shows it. If the text of the quoted message can change, the quote has the present one.
 *
 * @param quoted absent when the message isn't loaded or is gone
 */
export function currentQuote(
  state: PairState,
  quote: ChatReplyQuote,
  quoted: ChatMessage = standInFor(quote),
): ChatReplyQuote {
  const { id, from } = quote;
  if (withoutAdultSubject(state, quoted) !== quoted) {
    return { id, from, text: HIDDEN_SUBJECT, hasDrawing: false };
  }
  if (quoted.scenarioSessionId) {
    const answer = quote.from === 'system' ? null : revealedAnswerQuote(state, quoted, quote.from);
    if (answer) return { ...quote, ...answer, authored: undefined };
    const text =
      (quoted.from === 'system' ? systemQuoteTitle(state, quoted) : questionMessageText(state, quoted)) ?? '';
    return { ...quote, from: quoted.from, text, authored: text };
  }
  if (isMoodMessage(quoted)) {
    const { from, text } = projectMoodMessage(quoted);
    return { ...quote, from, text };
  }
  if (quoted.from !== 'system') return quote;
  const text = systemQuoteTitle(state, quoted);
  return { ...quote, text, authored: authoredPart(quoted, text) || undefined };
}

/**
 * The fields that a forwarded copy doesn't take over. They belong to the message and its place in the dialogue, or to
 * the event for which it stands.
 */
type NotForwarded =
  | 'createdAt'
  | 'replyTo'
  | 'reactions'
  | 'pinnedAt'
  | 'linkPreviews'
  | 'systemEvent'
  | 'actor'
  | 'notificationFor'
  | 'newsForBoth'
  | 'notificationText'
  | 'moodProposalId'
  | 'moodPromptDay'
  | 'moodMessage'
  | 'wishDigest'
  | 'invitation'
  | 'tableInvitation'
  | 'reminderPreview'
  | 'updates';

/** The new message that is sent when somebody forwards `message`: a copy without the fields in `NotForwarded`. */
export function forwardMessage(
  state: PairState,
  message: ChatMessage,
  from: Person,
  id: string,
  time: string,
): ChatMessage {
  const shown = projectMessage(state, message);
  const { sharedWish, sharedNote } = shown;
  return {
    id,
    from,
    time,
    text: messageText(state, shown),
    authored: shown.authored,
    imageKey: shown.imageKey,
    imageUri: shown.imageUri,
    drawing: shown.drawing,
    voice: shown.voice,
    file: shown.file,
    location: shown.location,
    sharedWish: sharedWish && { ...sharedWish, sourceMessageId: message.id },
    sharedNote: sharedNote && { ...sharedNote, sourceMessageId: message.id },
    momentId:
      shown.momentId ?? state.memories.find(({ sourceMessageId }) => sourceMessageId === message.id)?.id,
    takenAt: shown.takenAt,
    adult: shown.adult,
    gameId: shown.gameId ?? shown.invitation?.gameId,
    dateId: shown.dateId,
    questionAnswer: shown.questionAnswer,
    scenarioSessionId: shown.scenarioSessionId,
    scenarioStepId: shown.scenarioStepId,
    scenarioReveal: shown.scenarioReveal,
    checkinSessionId: shown.checkinSessionId,
    dailyTaskId: shown.dailyTaskId,
    eventKind: shown.eventKind,
    targetId: shown.targetId,
    scheduledEventId: shown.scheduledEventId,
    scheduledFor: shown.scheduledFor,
    activityStart: shown.activityStart,
    forwardedFrom: { ...(shown.forwardedFrom ?? { from: shown.from, time: shown.time }), id: message.id },
  } satisfies Every<Omit<ChatMessage, NotForwarded>>;
}
