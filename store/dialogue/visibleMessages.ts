import { dateInterestMaterial } from '@/domain/activities/dateInterest';
import { knownAnswersText } from '@/domain/activities/questionSteps';
import { sameContent } from '@/domain/base/sameContent';
import {
  dialogueMessages,
  isSuggestionDismissed,
  suggestionMessageKey,
} from '@/domain/dialogue/dialogueEvents';
import { dialogueEventKey } from '@/domain/dialogue/messages';
import { withoutPiles } from '@/domain/language/piles';
import { everyWording } from '@/domain/language/wording';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { wishDigestText } from '@/domain/space/wishes';
import { noteCardId } from '@/store/notes/sharedNotes';
import { currentQuote } from './messageQuotes';
import { authoredPart, messagePreview, projectMessage } from './messageTexts';
import { projectMoodMessage } from './moodMessages';

/** The dialogue as the active person sees it. With a `query`, only the messages that a search finds. */
export function visibleChatMessages(state: PairState, query = ''): ChatMessage[] {
  const shown = showMessages(state, () => true);
  return query ? shown.filter(foundBy(state, query)) : shown;
}

/**
 * In characters. In a text of the application itself, a search finds both «готов» and «готова» for «готов(а)», but only
 * up to this length: another phone could send a text for which that takes too long.
 */
const LONGEST_AUTHORED = 4000;

/** Whether a search finds a message. It also searches all answers that the person may know. */
export function foundBy(state: PairState, query: string): (message: ChatMessage) => boolean {
  const wanted = folded(query);
  const partner = memberName(state, otherPerson(state.activePerson));
  return (message) => {
    const text = message.authored || messagePreview(message);
    const read = everyWording(authoredPart(message, text).slice(0, LONGEST_AUTHORED), partner);
    return folded([text, ...read, knownAnswersText(state, message)].join(' ')).includes(wanted);
  };
}

/**
 * The words by which a search finds a message; null where they depend on more than the message itself. The server
 * stores them. So whoever changes this function or `folded` also raises `layout` in `carryOver.ts`, and they are stored
 * anew.
 */
export function searchedWords(message: ChatMessage): string | null {
  const { adult, authored, scenarioSessionId, gameId, dateId, takenAt, invitation, wishDigest } = message;
  // A message about an activity for adults shows no content to a person who has 18+ switched off. The message alone
  // doesn't tell whether its activity is for adults.
  const mayBeHidden = adult || gameId || dateId || takenAt || invitation || dateInterestMaterial(message);
  // A text by the application's authors depends on who reads it, such as «готов» or «готова».
  if (authored || scenarioSessionId || wishDigest || mayBeHidden) return null;
  return folded(messagePreview(projectMoodMessage(message)));
}

/** A zero character or half an emoji. The server can't store them. */
const UNSTORED = /[\0\ud800-\udfff]/gu;

/**
 * A text in the form in which a search compares it: what looks alike or is typed alike becomes the same. Keyboards have
 * dashes and quotation marks of their own, and hardly anybody types the dots of "ё".
 */
export const folded = (text: string): string =>
  withoutPiles(text)
    .normalize('NFKC')
    .toLowerCase()
    .replaceAll('ё', 'е')
    .replace(/[\p{Pd}−]/gu, '-')
    .replace(UNSTORED, ' ')
    .replace(/['"`´‘-‟′″«»‹›]/g, '"')
    .replace(/\s+/g, ' ');

/**
 * The messages as the active person sees them, but only those that are `wanted`. Working out what a message shows is
 * slow, and on the server a dialogue may have many thousands.
 *
 * @param wanted is asked about messages as they are stored
 */
export const showMessages = (state: PairState, wanted: (message: ChatMessage) => boolean): ChatMessage[] =>
  shownMessages(state, wanted).map(([stored, shown]) => steady(stored, shown));

/** Each message as it is stored and as it is shown. Unlike `showMessages` it makes new objects at every call. */
export function shownMessages(
  state: PairState,
  wanted: (message: ChatMessage) => boolean,
): [stored: ChatMessage, shown: ChatMessage][] {
  const messages = ofDialogue(state, wanted);
  if (messages.length === 0) return [];
  const quoted = quotedMessages(state, messages);
  // To show a question, `projectMessage` searches all messages for its answers, and only those kept here can hold any.
  const reading = { ...state, messages: state.messages.filter(({ questionAnswer }) => questionAnswer) };

  const shown: [ChatMessage, ChatMessage][] = [];
  for (const stored of messages) {
    if (isHidden(state, stored)) continue;
    const message = projectMessage(reading, stored);
    const { replyTo, wishDigest } = message;
    const quote = replyTo && currentQuote(reading, replyTo, quoted.get(replyTo.id));
    if (wishDigest) {
      const text = wishDigestText(state, wishDigest);
      // The text is empty if all wishes that the message sums up have been deleted.
      if (text) shown.push([stored, { ...message, text, replyTo: quote }]);
    } else {
      shown.push([stored, quote === replyTo ? message : { ...message, replyTo: quote }]);
    }
  }
  return shown;
}

const lastShown = new WeakMap<ChatMessage, ChatMessage>();

/** Gives the object of the last call if `shown` has the same content. So the dialogue doesn't draw it again. */
function steady(stored: ChatMessage, shown: ChatMessage): ChatMessage {
  if (shown === stored) return stored;
  const last = lastShown.get(stored) ?? stored;
  if (sameContent(last, shown)) return last;
  lastShown.set(stored, shown);
  return shown;
}

/** Of the messages wanted, those that the dialogue shows: of several about one event only one. */
function ofDialogue({ messages }: PairState, wanted: (message: ChatMessage) => boolean): ChatMessage[] {
  const found = new Set(messages.filter(wanted));
  const events = new Set([...found].map(dialogueEventKey));
  events.delete(null);
  // To tell which message about an event is shown, all messages about it are needed. Mostly there are no events.
  const rivals =
    events.size > 0
      ? messages.filter((message) => found.has(message) || events.has(dialogueEventKey(message)))
      : [...found];
  return dialogueMessages(rivals).filter((message) => found.has(message));
}

function quotedMessages(state: PairState, messages: ChatMessage[]): Map<string, ChatMessage> {
  const ids = new Set<string>();
  for (const { replyTo } of messages) if (replyTo) ids.add(replyTo.id);
  const quoted = new Map<string, ChatMessage>();
  if (ids.size === 0) return quoted;
  for (const message of state.messages) {
    if (ids.has(message.id) && !quoted.has(message.id)) quoted.set(message.id, message);
  }
  return quoted;
}

/** Takes the message as it is stored, since the shown one may lack the fields that tell. */
function isHidden(state: PairState, stored: ChatMessage): boolean {
  const suggestion = suggestionMessageKey(stored);
  if (suggestion && isSuggestionDismissed(state, suggestion)) return true;
  return !canReadMessage(state, stored);
}

/**
 * Whether the active person may know of a message. Reminders are for one person only, and a plan or note that was
 * announced may be private by now.
 */
export function canReadMessage(
  { activePerson, sharedEvents, notes }: Pick<PairState, 'activePerson' | 'sharedEvents' | 'notes'>,
  message: ChatMessage,
): boolean {
  const { id, from, forwardedFrom, eventKind, targetId, scheduledEventId, notificationFor } = message;
  if (scheduledEventId && notificationFor && notificationFor !== activePerson) return false;
  const noteId = message.sharedNote?.sourceId;
  // Looks at the notes only if it must, since the server has to read all of them for that.
  if (noteId && id === noteCardId(noteId)) {
    const note = notes.find((each) => each.id === noteId);
    return !note || canReadEntry(note, activePerson);
  }
  if (from !== 'system' || forwardedFrom || eventKind !== 'calendar') return true;
  const plan = sharedEvents.find(({ id }) => id === targetId);
  return !plan || canReadEntry(plan, activePerson);
}
