import type { ChatMessage } from '@/domain/records/dialogue';
import { hasContent } from './messageContent';

/**
 * What a message of the application tells of. This decides whether and how the dialogue shows it, how quotes name it,
 * and which switch in the settings turns off its notice. Old messages are recognised by the ids that they contain.
 */
export type CardKind =
  | 'mood'
  | 'mood-request'
  | 'mood-prompt'
  | 'mood-proposal'
  /** One question or task of a session. */
  | 'step'
  | 'daily-task'
  | 'daily-answer'
  | 'invitation'
  | 'table-game'
  | 'guess-game'
  | 'wager'
  | 'date-session'
  | 'date-surprise'
  | 'plan'
  | 'reminder'
  | 'note'
  | 'wishes'
  | 'checkin'
  /** Written by a version that is newer than this one. */
  | 'unknown'
  /** A message without a card: what people write, and old messages of the application. */
  | 'words';

/** A message may fit several kinds: the first condition that holds decides. */
export function cardKind(message: ChatMessage): CardKind {
  const { systemEvent: event, targetId, eventKind, gameId } = message;
  const isOf = (prefix: string) => Boolean(targetId?.startsWith(prefix) || event?.key.startsWith(prefix));

  if (isOf('mood-request:')) return 'mood-request';
  if (message.scenarioSessionId) return 'step';
  if (message.moodPromptDay) return 'mood-prompt';
  if (message.moodProposalId) return 'mood-proposal';
  if (message.dailyTaskId) return event ? 'daily-answer' : 'daily-task';
  if (message.scheduledEventId) return 'reminder';
  if (message.invitation) return 'invitation';
  if (isOf('game-wager:')) return 'wager';
  if (isOf('date-surprise:')) return 'date-surprise';
  if (isOf('date-session:')) return 'date-session';
  if (message.moodMessage || event?.kind === 'mood') return 'mood';
  if (message.wishDigest || event?.kind === 'wishes') return 'wishes';
  if (eventKind === 'note') return 'note';
  if (message.checkinSessionId) return 'checkin';
  if (event?.kind === 'plan') return 'plan';
  if (isOf('table-game:')) return 'table-game';
  if (isOf('guess-game:') || isOf('guess-online:') || gameId?.startsWith('guess-session:'))
    return 'guess-game';
  return event ? 'unknown' : 'words';
}

/** Whether a message has no content that this version of the application knows. If so, a newer version has sent it. */
export const isUnknownContent = (message: ChatMessage): boolean =>
  !message.text?.trim() && !hasContent(message) && !message.questionAnswer && !message.scenarioSessionId;
