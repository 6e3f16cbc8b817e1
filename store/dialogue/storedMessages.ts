import type { LinkPreview } from '@/domain/base/common';
import { sameContent } from '@/domain/base/sameContent';
import {
  type Check,
  type Checks,
  fields,
  isFiniteNumber,
  isFlag,
  isPerson,
  isRecord,
  isText,
  listOf,
  oneOf,
  optional,
} from '@/domain/base/shapes';
import type {
  ChatFile,
  ChatInvitation,
  ChatMessage,
  ChatReplyQuote,
  MessageSender,
} from '@/domain/records/dialogue';
import type { WishDigest } from '@/domain/records/wishes';
import { restoreRecords } from '@/store/restoreRecords';
import { normalizeReactions } from './reactions';

/** Checks messages, which may come from other phones and versions. The rest of the code relies on their shape. */

const isSender = (value: unknown): value is MessageSender => value === 'system' || isPerson(value);

export const isLinkPreview = fields<LinkPreview>({
  url: isText,
  title: isText,
  description: optional(isText),
  imageUri: optional(isText),
  preview: oneOf('ready', 'unavailable'),
});

const file = fields<ChatFile>({
  uri: isText,
  name: isText,
  size: optional(isFiniteNumber),
  mimeType: optional(isText),
});
const location = fields({ latitude: isFiniteNumber, longitude: isFiniteNumber });

const checks: Required<Checks<Omit<ChatMessage, 'id' | 'from' | 'text' | 'time'>>> = {
  authored: isText,
  createdAt: isFiniteNumber,
  imageUri: isText,
  imageKey: isText,
  drawing: listOf(isText),
  voice: fields({ uri: isText, seconds: isFiniteNumber, mimeType: isText }),
  file,
  location,
  sharedNote: fields({ sourceId: isText }),
  sharedWish: fields({ sourceId: isText }),
  replyTo: fields<ChatReplyQuote>({
    id: isText,
    from: isSender,
    text: isText,
    authored: optional(isText),
    file: optional(file),
    voice: optional(fields({ seconds: isFiniteNumber })),
    location: optional(location),
  }),
  forwardedFrom: fields({ from: isSender, time: isText }),
  momentId: isText,
  takenAt: isText,
  reactions: isRecord,
  pinnedAt: isFiniteNumber,
  linkPreviews: listOf(isLinkPreview),
  systemEvent: fields({ kind: isText, key: isText, updatedAt: isFiniteNumber, revision: isFiniteNumber }),
  eventKind: isText,
  targetId: isText,
  actor: isPerson,
  notificationFor: isPerson,
  newsForBoth: isFlag,
  notificationText: isText,
  adult: isFlag,
  gameId: isText,
  dateId: isText,
  dailyTaskId: isText,
  scenarioSessionId: isText,
  scenarioStepId: isText,
  scenarioReveal: isFlag,
  questionAnswer: fields({ question: isText, answers: listOf(fields({ name: isText, text: isText })) }),
  checkinSessionId: isText,
  moodProposalId: isText,
  moodPromptDay: isText,
  moodMessage: fields({ value: isText, at: isFiniteNumber }),
  wishDigest: fields<WishDigest>({ author: isPerson, day: isText, wishIds: optional(listOf(isText)) }),
  invitation: fields<ChatInvitation>({
    title: isText,
    by: isPerson,
    status: oneOf('open', 'accepted', 'completed'),
    confirmedBy: optional(listOf(isPerson)),
  }),
  tableInvitation: fields({ owner: isPerson }),
  scheduledEventId: isText,
  scheduledFor: isFiniteNumber,
  reminderPreview: isFlag,
  activityStart: isFlag,
  updates: isFiniteNumber,
};
const checkOf = new Map<string, Check>(Object.entries(checks));

/** The message without the fields that hold something else than they should. Undefined if `value` is no message. */
export function restoreMessage(value: unknown): ChatMessage | undefined {
  if (!isRecord(value) || !isText(value.id) || !value.id || !isSender(value.from)) return undefined;
  if (!isText(value.text) || !isText(value.time)) return undefined;
  const isSound = ([name, field]: [string, unknown]) =>
    field === undefined || checkOf.get(name)?.(field) !== false;
  const entries = Object.entries(value);
  const sound = entries.every(isSound) ? value : Object.fromEntries(entries.filter(isSound));
  const message = sound as ChatMessage;
  if (!message.reactions) return message;
  const reactions = normalizeReactions(message.reactions);
  return sameContent(reactions, message.reactions) ? message : { ...message, reactions };
}

export function restoreMessages(stored: unknown): ChatMessage[] {
  return restoreRecords(stored, restoreMessage);
}
