import { localClock } from '@/domain/base/localTime';
import { fieldsOf } from '@/domain/base/shapes';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { type CardKind, cardKind } from './cardKind';
import {
  dialogueEventKey,
  messageOf,
  moodProposalKey,
  placeOfEvent,
  withMessage,
  withMessageAt,
  withoutMessageAt,
} from './messages';

/**
 * Features tell the partner about something by writing an event into the dialogue: one system message for
 * each event key. Writing the key again changes that message, and makes it unread again.
 */

/**
 * Writes an event. In mode "latest" its message moves to the end of the dialogue and takes the new time, so that people
 * find it.
 *
 * @param fields replace those of the message. A field given as `undefined` is removed
 */
export function upsertDialogueEvent<State extends Pick<PairState, 'messages'>>(
  state: State,
  event: Omit<SystemEvent, 'updatedAt' | 'revision'>,
  fields: Partial<ChatMessage>,
  createdAt: number,
  mode: 'preserve' | 'latest' = 'preserve',
): State {
  const place = placeOfEvent(state, event.key);
  const found = state.messages[place];
  let id = event.key;
  // Somebody may have sent a message with this very id.
  while (!found && messageOf(state, id)) id += ':event';
  const written = { createdAt, time: localClock(createdAt) };
  const message: ChatMessage = {
    id,
    from: 'system',
    text: '',
    ...written,
    eventKind: 'activity',
    ...found,
    ...fields,
    ...(mode === 'latest' ? written : undefined),
    systemEvent: { ...event, updatedAt: createdAt, revision: (found?.systemEvent?.revision ?? 0) + 1 },
  };
  if (!found) return withMessage(state, message);
  if (mode === 'preserve') return withMessageAt(state, place, message);
  return withMessage(withoutMessageAt(state, place), message);
}

/**
 * Names the version of a message. `ReadMarks` hold the version that a person has read: once the message has another
 * one, it counts as unread again.
 */
export function notificationVersion(message: Pick<ChatMessage, 'systemEvent'>): string {
  return message.systemEvent ? `event:${message.systemEvent.revision}` : 'legacy';
}

/** What the dialogue shows: of several messages about one event only the most complete, and of equals the latest. */
export function dialogueMessages(messages: ChatMessage[]): ChatMessage[] {
  const keys = messages.map(dialogueEventKey);
  const best = new Map<string, ChatMessage>();
  messages.forEach((message, index) => {
    const key = keys[index];
    if (!key) return;
    const other = best.get(key);
    if (!other || eventRank(message) >= eventRank(other)) best.set(key, message);
  });
  return messages.filter((message, index) => {
    const key = keys[index];
    return (!key || best.get(key) === message) && isDialogueEvent(message);
  });
}

function eventRank(message: ChatMessage): number {
  if (message.systemEvent) return 1000 + message.systemEvent.revision;
  return message.scenarioReveal || message.id.endsWith(':done') ? 2 : 1;
}

const shownCards: Record<CardKind, boolean | ((message: ChatMessage) => boolean)> = {
  mood: true,
  'mood-request': true,
  'mood-prompt': false,
  'mood-proposal': true,
  step: true,
  'daily-task': showsAnswers,
  'daily-answer': true,
  // An invitation to a game shows until the partner accepts it. Later messages come from the game itself.
  invitation: ({ invitation }) => !isGameOnly(invitation) || invitation?.status === 'open',
  'table-game': ({ systemEvent: event, tableInvitation }) =>
    Boolean(tableInvitation) || (event?.kind === 'invitation' && event.status === 'pending'),
  'guess-game': ({ targetId }) => Boolean(targetId?.startsWith('guess-online:')),
  wager: true,
  'date-session': true,
  'date-surprise': true,
  plan: true,
  reminder: true,
  // Notes and wishes show on the page «Наше» instead.
  note: false,
  wishes: false,
  checkin: true,
  unknown: ({ systemEvent: event, gameId }) =>
    (!gameId || isDate(gameId)) && ['invitation', 'result'].includes(`${event?.kind}`),
  words: isToldInDialogue,
};

/** Whether the dialogue shows a message. What people write or forward always shows. */
export function isDialogueEvent(message: ChatMessage): boolean {
  if (message.from !== 'system' || message.forwardedFrom) return true;
  const shown = shownCards[cardKind(message)];
  return typeof shown === 'boolean' ? shown : shown(message);
}

const isGameOnly = (invitation: ChatMessage['invitation']) =>
  Boolean(invitation?.gameId && !invitation.dateId && !isDate(invitation.gameId));

function showsAnswers({ scenarioReveal, questionAnswer }: ChatMessage): boolean {
  return scenarioReveal === true || questionAnswer?.answers.length === 2;
}

/** Whether the dialogue shows an old message of the application, from the time before `systemEvent`. */
function isToldInDialogue(message: ChatMessage): boolean {
  const { eventKind, gameId, dateId, text } = message;
  if (eventKind === 'wish') return false;
  if (message.tableInvitation && gameId === 'tic-tac-toe') return true;
  if (gameId && !dateId && !isDate(gameId)) return false;
  if (showsAnswers(message)) return true;
  return eventKind === 'calendar' && /перен[её]с|отмен/i.test(text);
}

function isDate(materialId: string): boolean {
  return Boolean(catalogueMaterial(materialId)?.date);
}

// Suggestions that a person may dismiss.

export const taskSuggestionKey = (day: DayStamp) => `daily-task:${day}`;
export const moodPromptKey = (day: DayStamp) => `mood-prompt:${day}`;
export const moodRecommendationKey = (day: DayStamp, variant: string) =>
  `mood-recommendation:${day}:${variant}`;

export function suggestionMessageKey(message: ChatMessage): string | null {
  if (message.from !== 'system' || message.forwardedFrom) return null;
  if (message.dailyTaskId) return taskSuggestionKey(message.dailyTaskId);
  if (message.moodPromptDay) return moodPromptKey(message.moodPromptDay);
  if (message.moodProposalId) return moodProposalKey(message.moodProposalId);
  if (message.invitation) return `activity-invitation:${message.id}`;
  if (message.scheduledEventId) return `scheduled-suggestion:${message.id}`;
  return null;
}

export function isSuggestionDismissed(
  state: Pick<PairState, 'activePerson'> & Partial<Pick<PairState, 'dismissedSuggestions'>>,
  key: string,
): boolean {
  return Boolean(state.dismissedSuggestions?.[state.activePerson]?.includes(key));
}

export function normalizeDismissedSuggestions(value: unknown): Record<Person, string[]> {
  const lists = fieldsOf(value);
  const keysOf = (list: unknown): string[] => {
    if (!Array.isArray(list)) return [];
    return [...new Set(list)].filter((key) => typeof key === 'string' && key !== '' && key.length < 2000);
  };
  return { me: keysOf(lists.me), partner: keysOf(lists.partner) };
}
