import { fieldsOf, isWritten } from '@/domain/base/shapes';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage, MessageReactions } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';

/** Each partner answers the other's messages with emojis. */

const LONGEST_EMOJI = 24;
export const RECENT_REACTIONS = 30;
const QUICK_ROW = 6;

export const quickReactions: readonly string[] = ['❤️', '🔥', '😂', '😍', '😏', '👍'];

export const moreReactions: readonly string[] = [
  ...['🥰', '😘', '😈', '🫦', '💋', '🫶', '🥹', '🙈', '🤗', '😮', '🤔', '😢'],
  ...['😭', '😅', '🙃', '😴', '👏', '💯', '🎉', '🤝', '👀', '🍑', '🍒', '🌶️'],
];

/** The emojis among what was stored or sent. Older versions stored a single one as a text. */
export function reactionEmojis(value: unknown): string[] {
  const emojis: unknown[] = Array.isArray(value) ? value : [value];
  return [...new Set(emojis)].filter(isReaction);
}

export const isReaction = (value: unknown): value is string =>
  isWritten(value) && value.length <= LONGEST_EMOJI;

export function normalizeReactions(value: unknown): MessageReactions {
  const stored = fieldsOf(value);
  const me = reactionEmojis(stored.me);
  const partner = reactionEmojis(stored.partner);
  return { ...(me.length > 0 && { me }), ...(partner.length > 0 && { partner }) };
}

export type GroupedReaction = { emoji: string; people: Person[] };

/** The reactions that show under a message. All are by the partner of its author: nobody reacts to their own. */
export function groupedReactions(message: Pick<ChatMessage, 'from' | 'reactions'>): GroupedReaction[] {
  if (message.from === 'system') return [];
  const person = otherPerson(message.from);
  return reactionEmojis(message.reactions?.[person]).map((emoji) => ({ emoji, people: [person] }));
}

/** The emojis to choose from. Those used lately push others out of the quick row. */
export function reactionChoices(recent: readonly string[] = []): { quick: string[]; more: string[] } {
  const all = [...new Set([...reactionEmojis(recent), ...quickReactions, ...moreReactions])];
  return { quick: all.slice(0, QUICK_ROW), more: all.slice(QUICK_ROW) };
}
