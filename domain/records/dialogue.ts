import type { DayStamp, Drawing, LinkPreview, Person } from '@/domain/base/common';
import type { MoodRecord } from './moods';
import type { NoteNode } from './notes';
import type { WishDigest } from './wishes';

export type MessageSender = Person | 'system';

export type ChatVoice = { uri: string; seconds: number; mimeType: string };

export type ChatFile = {
  uri: string;
  name: string;
  /** Bytes. */
  size?: number;
  mimeType?: string;
};

export type ChatLocation = { latitude: number; longitude: number };

/**
 * A note as it was when it was sent. Only the ids leave the device, and the server fills in the rest, so a
 * message on its way has neither title nor content.
 */
export type SharedNoteSnapshot = {
  sourceId: string;
  title?: string;
  nodes?: NoteNode[];
  /** On a forwarded copy: the message that it was forwarded from. */
  sourceMessageId?: string;
};

/** A wish as it was when it was sent. The device sends only the ids, and the server fills in the rest. */
export type SharedWishSnapshot = {
  sourceId: string;
  title?: string;
  description?: string;
  sourceMessageId?: string;
};

/** What a person can send in a message beside words. */
export type MessageContent = {
  imageUri?: string;
  /** Names one of the photos that come with the application. It shows if there is no `imageUri`. */
  imageKey?: string;
  drawing?: Drawing;
  voice?: ChatVoice;
  file?: ChatFile;
  location?: ChatLocation;
  sharedNote?: SharedNoteSnapshot;
  sharedWish?: SharedWishSnapshot;
};

/** The answered message as it read when the answer was written. Notes and wishes are quoted by their text. */
export type ChatReplyQuote = Omit<MessageContent, 'drawing' | 'voice' | 'sharedNote' | 'sharedWish'> & {
  id: string;
  from: MessageSender;
  text: string;
  hasDrawing: boolean;
  voice?: { seconds: number };
  scenarioSessionId?: string;
  scenarioStepId?: string;
  // These two mean the same as in `ChatMessage`
  adult?: boolean;
  authored?: string;
};

/** A person without reactions has no key. */
export type MessageReactions = Partial<Record<Person, string[]>>;

export type QuestionAnswer = { question: string; answers: { name: string; text: string }[] };

/** One partner calls the other to an activity or to a date: exactly one of the two ids is set. */
export type ChatInvitation = {
  title: string;
  gameId?: string;
  dateId?: string;
  by: Person;
  status: 'open' | 'accepted' | 'completed';
  confirmedBy?: Person[];
};

export type SystemEventKind = 'invitation' | 'result' | 'plan' | 'wishes' | 'mood';

export type SystemEventStatus =
  'pending' | 'accepted' | 'completed' | 'declined' | 'cancelled' | 'alternative';

/** Says which event a message stands for. Writing the same key again changes that one message. */
export type SystemEvent = {
  kind: SystemEventKind;
  key: string;
  /** Moods have none. */
  status?: SystemEventStatus;
  updatedAt: number;
  /** Rises with every write, which makes the message unread again. */
  revision: number;
};

/**
 * One message of the dialogue. What the partners write and what the application tells them are one record,
 * because both can be quoted, forwarded, pinned and answered with an emoji.
 */
export type ChatMessage = MessageContent & {
  id: string;
  from: MessageSender;
  text: string;
  /**
   * Of a text that the application's authors wrote and a person has shared: the text with its marks, such as
   * «готов(а)», which depend on the reader. Versions that don't know this field show `text`.
   */
  authored?: string;
  /** Hours and minutes, in the writer's time zone. */
  time: string;
  /** Absent on the example messages in `initialState`. */
  createdAt?: number;

  replyTo?: ChatReplyQuote;
  /** Only on a forwarded copy: who sent the original message, and when. A copy of a copy names the same original. */
  forwardedFrom?: {
    from: MessageSender;
    time: string;
    /** The message that was forwarded, which may be a copy itself. */
    id?: string;
  };
  /** The memory made from this photo or drawing. */
  momentId?: string;
  /** Of a photo that was taken for a saved moment: the id of the activity that the moment is about. */
  takenAt?: string;
  reactions?: MessageReactions;
  pinnedAt?: number;
  linkPreviews?: LinkPreview[];

  // For messages about a game, a plan, a mood or another event
  systemEvent?: SystemEvent;
  /** What the message is about; `systemEvent.kind` says what happened. */
  eventKind?: 'activity' | 'calendar' | 'note' | 'wish' | 'memory';
  /** What the message opens: an id, or a prefix such as "date-session:" with an id or day. */
  targetId?: string;
  actor?: Person;
  notificationFor?: Person;
  /** The message is also news for the `actor`, and not only for `notificationFor`. */
  newsForBoth?: boolean;
  /** For the push notice, where it differs from `text`. */
  notificationText?: string;
  /** The message is about something for adults. This still says so when that thing has been deleted. */
  adult?: boolean;
  gameId?: string;
  dateId?: string;
  dailyTaskId?: DayStamp;
  scenarioSessionId?: string;
  scenarioStepId?: string;
  /** Both partners may see the answers to the step. */
  scenarioReveal?: boolean;
  questionAnswer?: QuestionAnswer;
  checkinSessionId?: string;
  moodProposalId?: string;
  /** The message asks for the person's mood of this day. */
  moodPromptDay?: DayStamp;
  moodMessage?: MoodRecord;
  wishDigest?: WishDigest;
  invitation?: ChatInvitation;
  tableInvitation?: { owner: Person };
  /** The calendar entry of a reminder, and the time of the entry itself. */
  scheduledEventId?: string;
  scheduledFor?: number;
  /** A sample of a reminder. Only the person who asked for it sees the message. */
  reminderPreview?: boolean;
  /** Announces a game that began, not one that ended. */
  activityStart?: boolean;
  /** How many changes of a note the message sums up. */
  updates?: number;
};

/** A message that stands for an event, and changes with it. */
export type DialogueEvent = ChatMessage & { systemEvent: SystemEvent };

/** For each message id, the version that a person has read, as `notificationVersion` names it. */
export type ReadMarks = Record<string, string>;

export type ChatPin = {
  id: string;
  text: string;
  /** The beginning of `text`, if the application has written it. Only there, «готов(а)» is fitted to the reader. */
  authored?: string;
  pinnedAt: number;
};

/**
 * Which part of the dialogue a device asks for. Without an `anchor` (the id of a message), these are the newest
 * messages. With one, it is the page around that message, or the page before or after it if `direction` is set, too.
 * With a `query`, a page has only the messages that a search for this text finds.
 */
export type ChatScope = { anchor?: string; direction?: 'older' | 'newer'; query?: string };

/**
 * A message that isn't on the loaded page, and belongs to a step of a session or to an invitation. Activity cards need
 * it to know what has been played.
 */
export type ActivityRef = {
  id: string;
  session?: string;
  step?: string;
  /** Only on an invitation: `game` is the id of the game, and `by` is who has invited to it. */
  game?: string;
  by?: Person;
  actor?: Person;
  updated?: number;
  at?: number;
};

/** The part of the dialogue that the server last sent. It is never stored with the state. */
export type ChatPage = {
  scope: ChatScope;
  /** The ids of the messages on this page, oldest first. */
  ids: string[];
  /** The newest messages of the dialogue, oldest first. */
  tail: string[];
  older: boolean;
  newer: boolean;
  /** Counts the changes of the whole dialogue. */
  revision: number;
  /**
   * Ids of messages that the device has already. A message of this list that comes again with the page isn't new. One
   * that doesn't come again is gone from the dialogue, so the device deletes it.
   */
  checkedIds?: string[];
  /** Newest first. Versions of the application that don't know this list use `pin`, the first of them. */
  pins?: ChatPin[];
  pin?: ChatPin;
  pinCount: number;
  /** How many unread messages the device hasn't loaded. */
  outsideUnread?: number;
  activityRefs?: ActivityRef[];
};
