import { notificationVersion } from '../../domain/dialogueEvents';
import type { ChatMessage, ReadMarks } from '../../domain/records/dialogue';
import type { Person } from '../../domain/records/pairState';

/** A person without stored marks has read everything so far. */
export function restoreChatRead(messages: ChatMessage[], stored: unknown): Record<Person, ReadMarks> {
  const versions = new Map(messages.map((message) => [message.id, notificationVersion(message)]));
  const all: Partial<Record<Person, unknown>> = typeof stored === 'object' && stored ? stored : {};
  const marksOf = (marks: unknown): ReadMarks => {
    if (typeof marks !== 'object' || !marks || Array.isArray(marks)) return Object.fromEntries(versions);
    return Object.fromEntries(
      Object.entries(marks).filter(([id, version]) => versions.has(id) && typeof version === 'string'),
    );
  };
  return { me: marksOf(all.me), partner: marksOf(all.partner) };
}
