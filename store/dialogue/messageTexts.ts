import { withoutAdultSubject } from '@/domain/activities/adultSubjects';
import {
  projectQuestionMessage,
  questionDialogueView,
  questionMessageText,
} from '@/domain/activities/questionSteps';
import type { Drawing } from '@/domain/base/common';
import type { ContentKind } from '@/domain/dialogue/messageContent';
import { memberName } from '@/domain/pair/persons';
import type { ChatMessage, ChatReplyQuote, QuestionAnswer } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { projectMoodMessage } from './moodMessages';
import { shortNotice } from './shortNotices';
import { voiceTime } from './voiceMessages';

/**
 * The texts of messages: in the dialogue, in one line, as a quote. The message of a question never shows the text that
 * is stored with it, since that may hold an answer which the reader may not see yet.
 */

/** The message as this reader sees it. Its previews, quotes and copies are made from the result. */
export function projectMessage(state: PairState, message: ChatMessage): ChatMessage {
  return projectMoodMessage(projectQuestionMessage(state, withoutAdultSubject(state, message)));
}

export const isMoodMessage = (message: ChatMessage) =>
  Boolean(message.moodMessage) || message.systemEvent?.kind === 'mood';

export function messageText(state: PairState, message: ChatMessage): string {
  if (isMoodMessage(message)) return projectMoodMessage(message).text;
  if (message.scenarioSessionId) return questionMessageText(state, message) ?? '';
  const { from, text, dailyTaskId, scheduledEventId, invitation } = message;
  if (from !== 'system' || dailyTaskId || scheduledEventId || invitation) return text;
  return shortNotice(state, message).text;
}

/** The fields of a message, quote or pin that tell whether its text is by the application's authors or by people. */
export type Told = Partial<
  Pick<
    ChatMessage,
    | 'from'
    | 'forwardedFrom'
    | 'authored'
    | 'questionAnswer'
    | 'scenarioSessionId'
    | 'dailyTaskId'
    | 'invitation'
    | 'moodProposalId'
  >
>;

/**
 * The part of a message's text that the application's authors have written. It always stands at the beginning, and its
 * words depend on who reads it («готов» or «готова»). What people have typed is never changed.
 */
export function authoredPart(message: Told, text: string): string {
  const { from, forwardedFrom, authored, questionAnswer } = message;
  if (questionAnswer && text.startsWith(questionAnswer.question)) return questionAnswer.question;
  const { scenarioSessionId, dailyTaskId, invitation, moodProposalId } = message;
  const isTold = (forwardedFrom?.from ?? from) === 'system';
  const isOfAuthors = scenarioSessionId || dailyTaskId || invitation || moodProposalId;
  return authored || (isTold && isOfAuthors) ? text : '';
}

/**
 * The text of a message as one reader gets it. `worded` changes the part by the application's authors into the form for
 * this reader, such as «готов» or «готова».
 */
export function inFormOf(worded: (authored: string) => string, message: Told, text: string): string {
  const written = message.authored || text;
  const part = authoredPart(message, written);
  return worded(part) + written.slice(part.length);
}

/** What a message and a quote of it have in common. */
type Previewed = Omit<ChatReplyQuote, 'id' | 'from' | 'hasDrawing'> & {
  drawing?: Drawing;
  hasDrawing?: boolean;
};

/** One line for a message, wherever there is no room for more. */
export function messagePreview(message: Previewed): string {
  const names = Object.values(contentNames).map((nameOf) => nameOf(message));
  return [names.find(Boolean), message.text].filter(Boolean).join(' · ') || 'Сообщение';
}

/** How `messagePreview` names what a message contains. If several names fit, it takes the first. */
const contentNames: Record<ContentKind, (message: Previewed) => string | false | undefined> = {
  voice: ({ voice }) => voice && `Голосовое сообщение · ${voiceTime(voice.seconds)}`,
  file: ({ file }) => file && `Файл: ${file.name}`,
  location: ({ location }) => location && 'Геопозиция',
  imageKey: ({ imageKey }) => imageKey && 'Фото',
  imageUri: ({ imageUri }) => imageUri && 'Фото',
  drawing: ({ drawing, hasDrawing }) => (drawing || hasDrawing) && 'Рисунок',
  // The message's text already names the note or the wish.
  sharedNote: () => undefined,
  sharedWish: () => undefined,
};

// --- Answers that both can read

export function questionAnswerContent(state: PairState, message: ChatMessage): QuestionAnswer | null {
  if (message.scenarioSessionId) {
    const view = questionDialogueView(state, message);
    return view?.ready && view.kind === 'question' ? view.content : null;
  }
  if (message.questionAnswer) return message.questionAnswer;
  return message.scenarioReveal ? null : writtenAnswer(state, message);
}

/** Older versions sent an answer as an ordinary message: the question, a blank line and the answer. */
function writtenAnswer(state: PairState, message: ChatMessage): QuestionAnswer | null {
  const { from, gameId, imageKey, imageUri, drawing, text, forwardedFrom } = message;
  if (from === 'system' || !gameId || imageKey || imageUri || drawing) return null;
  const end = text.indexOf('\n\n');
  const question = text.slice(0, Math.max(0, end));
  const answer = text.slice(end + 2);
  if (!question.trimEnd().endsWith('?') || !answer.trim()) return null;
  const origin = forwardedFrom?.from;
  const author = origin === 'me' || origin === 'partner' ? origin : from;
  return { question, answers: [{ name: memberName(state, author), text: answer }] };
}
