import { referencesIn } from '@/domain/base/remoteMedia';
import type { ChatMessage } from '@/domain/records/dialogue';

/** The media references in each message. Messages are never changed in place, so each is searched only once. */
const found = new WeakMap<ChatMessage, string[]>();

function referencesOf(message: ChatMessage): string[] {
  const references = found.get(message) ?? referencesIn(JSON.stringify(message));
  found.set(message, references);
  return references;
}

/**
 * For each result of `mediaAddresses`, the `listed` from which it was made. This shows whether `listed` has changed
 * since.
 */
const sources = new WeakMap<object, object>();

/**
 * An address for every reference that the server lists or the dialogue shows. The server lists only those in its latest
 * page of messages. For references in older messages, the address in `previous` is still good.
 */
export function mediaAddresses(
  listed: Readonly<Record<string, string>> = {},
  messages: readonly ChatMessage[],
  previous: Readonly<Record<string, string>>,
): Readonly<Record<string, string>> {
  const shown = messages.flatMap(referencesOf);
  // When no reference is new, `previous` still has all addresses. An old pair has many of them, so they aren't
  // collected again for every message.
  const areKnown = sources.get(previous) === listed && shown.every((each) => Object.hasOwn(previous, each));
  if (areKnown) return previous;
  const addresses = Object.fromEntries(
    [...new Set([...Object.keys(listed), ...shown])].map((reference) => [
      reference,
      listed[reference] || previous[reference] || '',
    ]),
  );
  sources.set(addresses, listed);
  return addresses;
}
