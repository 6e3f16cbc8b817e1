import type { LinkPreview } from '@/domain/base/common';
import { isText } from '@/domain/base/shapes';
import { isDrawable } from '@/domain/base/strokes';
import { isUnknownContent } from '@/domain/dialogue/cardKind';
import type {
  ChatFile,
  ChatLocation,
  ChatMessage,
  ChatReplyQuote,
  ChatVoice,
  QuestionAnswer,
} from '@/domain/records/dialogue';
import { Refusal } from '@/server/functions/refusal';
import {
  absent,
  flag,
  key,
  kind,
  listOf,
  number,
  oneOf,
  optional,
  picture,
  record,
  type Shape,
  text,
  time,
  title,
  uploaded,
} from './shapes';

const stroke = kind<string>((value) => isText(value) && isDrawable(value));
export const drawing = listOf(stroke, 20_000);

export const linkPreview = record<LinkPreview>({
  url: text,
  title,
  description: optional(text),
  imageUri: optional(picture),
  preview: oneOf('ready', 'unavailable'),
});

const sender = oneOf('me', 'partner', 'system');
/** Characters that turn the direction of writing make "gpj.apk" read as "kpa.jpg". */
const TURNING = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;
const fileName: Shape<string> = (value) => title(value).replace(TURNING, '');

const file = record<ChatFile>({
  uri: uploaded,
  name: fileName,
  size: optional(number),
  mimeType: optional(key),
});
const location = record<ChatLocation>({ latitude: number, longitude: number });

/**
 * A note or wish that somebody shares. Only its ids count: the server makes the copy itself, from what the sender may
 * read.
 */
const passedOn = record<{ sourceId: string; sourceMessageId?: string }>({
  sourceId: key,
  sourceMessageId: optional(key),
});

/**
 * The quoted message as the phone has it. If that message is deleted by now, nobody can check the quote any more. So it
 * may have no other fields than these.
 */
const quote = record<ChatReplyQuote>(
  {
    id: key,
    from: sender,
    text,
    imageKey: optional(key),
    imageUri: optional(uploaded),
    hasDrawing: flag,
    file: optional(file),
    voice: optional(record<{ seconds: number }>({ seconds: number })),
    location: optional(location),
    scenarioSessionId: optional(key),
    scenarioStepId: optional(key),
    adult: optional(flag),
    authored: optional(text),
  },
  'refused',
);

const questionAnswer = record<QuestionAnswer>({
  question: text,
  answers: listOf(record<QuestionAnswer['answers'][number]>({ name: text, text }), 10),
});

const fields = record<ChatMessage>({
  id: key,
  from: sender,
  text,
  authored: optional(title),
  time: key,
  createdAt: optional(time),
  imageUri: optional(uploaded),
  imageKey: optional(key),
  drawing: optional(drawing),
  voice: optional(record<ChatVoice>({ uri: uploaded, seconds: number, mimeType: key })),
  file: optional(file),
  location: optional(location),
  sharedNote: optional(passedOn),
  sharedWish: optional(passedOn),
  replyTo: optional(quote),
  forwardedFrom: optional(
    record<NonNullable<ChatMessage['forwardedFrom']>>({ from: sender, time: key, id: optional(key) }),
  ),
  momentId: optional(key),
  takenAt: optional(key),
  linkPreviews: optional(listOf(linkPreview, 100)),

  // What a shared or forwarded message is about, and what it opens
  eventKind: optional(oneOf('activity', 'calendar', 'note', 'wish', 'memory')),
  targetId: optional(key),
  gameId: optional(key),
  dateId: optional(key),
  dailyTaskId: optional(key),
  scenarioSessionId: optional(key),
  scenarioStepId: optional(key),
  scenarioReveal: optional(flag),
  questionAnswer: optional(questionAnswer),
  checkinSessionId: optional(key),
  scheduledEventId: optional(key),
  scheduledFor: optional(time),
  activityStart: optional(flag),
  adult: optional(flag),

  // Only reducers write these. If phones could send them, a person could speak for the partner, or earn rewards for
  // what never happened.
  reactions: absent(),
  pinnedAt: absent(),
  systemEvent: absent(),
  actor: absent(),
  notificationFor: absent(),
  newsForBoth: absent(),
  notificationText: absent(),
  moodProposalId: absent(),
  moodPromptDay: absent(),
  moodMessage: absent(),
  wishDigest: absent(),
  invitation: absent(),
  tableInvitation: absent(),
  reminderPreview: absent(),
  updates: absent(),
});

/**
 * A message as a person sends or forwards it. One of a kind that only newer phones know is refused, since it would be
 * stored empty for good. The phone keeps it until this server has been updated.
 */
export const message: Shape<ChatMessage> = (value) => {
  const read = fields(value);
  if (isUnknownContent(read)) throw new Refusal('INVALID_OPERATION');
  return read;
};
