import { referencesIn } from '@/domain/base/remoteMedia';
import type { ChatMessage } from '@/domain/records/dialogue';

/** Messages are never changed in place, so each is searched only once. */
const found = new WeakMap<ChatMessage, string[]>();

function referencesOf(message: ChatMessage): string[] {
  const references = found.get(message) ?? referencesIn(JSON.stringify(message));
  found.set(message, references);
  return references;
}

/**
 * An address for every reference that the server lists or the dialogue shows. The server leaves out what lies
 * beyond its page: for that the earlier address still holds.
 */
export function mediaAddresses(
  listed: Readonly<Record<string, string>> = {},
  messages: readonly ChatMessage[],
  previous: Readonly<Record<string, string>>,
): Record<string, string> {
  const references = new Set([...Object.keys(listed), ...messages.flatMap(referencesOf)]);
  return Object.fromEntries(
    [...references].map((reference) => [reference, listed[reference] || previous[reference] || '']),
  );
}
