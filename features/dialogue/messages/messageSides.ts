import { cardKind } from '@/domain/dialogue/cardKind';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import { startsMessageDay } from '@/features/dialogue/bubbles/messageDays';

/**
 * When somebody asks for their partner's mood, the application sends the question. To the person who has asked, it
 * shows as a message of their own.
 */
export function asReaderSees(message: ChatMessage, reader: Person): ChatMessage {
  if (message.forwardedFrom || message.actor !== reader || cardKind(message) !== 'mood-request')
    return message;
  const { targetId: _target, systemEvent: _event, ...plain } = message;
  return { ...plain, from: reader, text: 'Как ты сегодня?' };
}

/** Messages from the application are cards, except for answers of people that older versions sent in its name. */
export function isSystemCard(message: ChatMessage): boolean {
  const { from, forwardedFrom, questionAnswer, scenarioSessionId, systemEvent } = message;
  return from === 'system' && !forwardedFrom && !(questionAnswer && !scenarioSessionId && !systemEvent);
}

function sideOf(stored: ChatMessage, reader: Person): 'own' | 'partner' | undefined {
  const message = asReaderSees(stored, reader);
  if (!isSystemCard(message)) return message.from === reader ? 'own' : 'partner';
  return message.scenarioSessionId && message.questionAnswer ? 'partner' : undefined;
}

/** Whether the next message stands on the same side, on the same day. Only the last bubble of such a run has a tail. */
export function continuesRun(messages: readonly ChatMessage[], index: number, reader: Person): boolean {
  const [message, next] = [messages[index], messages[index + 1]];
  if (!message || !next || startsMessageDay(messages, index + 1)) return false;
  const side = sideOf(message, reader);
  return side !== undefined && side === sideOf(next, reader);
}

export const hasPhoto = ({ imageKey, imageUri }: ChatMessage) => Boolean(imageKey || imageUri);
export const hasMedia = (message: ChatMessage) => hasPhoto(message) || Boolean(message.drawing);

const links = [
  'sharedWish',
  'sharedNote',
  'gameId',
  'dateId',
  'eventKind',
  'dailyTaskId',
  'scheduledEventId',
  'moodPromptDay',
  'moodProposalId',
] as const;

/** Whether the message stands for something that can be opened, such as a game or a note. */
export const isLinked = (message: ChatMessage) => links.some((field) => message[field]);

/** Whether the message is about a mood. This reads `targetId`, because a forwarded copy lacks the fields for moods. */
export const isAboutMood = ({ targetId = '' }: ChatMessage) =>
  targetId === 'mood' || targetId.startsWith('mood-proposal:');
