import type { Person } from '@/domain/records/pairState';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { emptying } from '@/server/functions/pairs/state/messageRows';
import type { Database } from '@/server/functions/services';

/** The messages by which the application has reminded one person of their own plans. */

/**
 * Deletes the messages that have reminded somebody of their private plans, when this person has left the pair. Such a
 * message may tell a secret, for example «Кольцо для Анны». The database looks for them, since they may be years old,
 * and only a part of the dialogue is read.
 *
 * @param shared plans that stay in the pair. Their reminders stay, too
 */
export async function deleteReminders(
  database: Database,
  { stateId, revision, slot }: { stateId: string; revision: number; slot: Person },
  shared: { id: string }[],
): Promise<void> {
  await deleteReminderRows(database, stateId, await remindersOf(database, stateId, slot, shared), revision);
}

type MessageRow = { position: number; content: string };

/** Where the messages are that have reminded this person of their own plans. */
export async function remindersOf(
  database: Database,
  stateId: string,
  slot: Person,
  shared: { id: string }[] = [],
): Promise<MessageRow[]> {
  const rows = await database.query<MessageRow>(
    `SELECT position, content FROM messages
     WHERE state_id = $1 AND content LIKE '%"scheduledEventId":%' AND content LIKE $2`,
    [stateId, `%"notificationFor":"${slot}"%`],
  );
  const plans = new Set(shared.map(({ id }) => id));
  return rows.filter(({ content }) => !plans.has(orDamaged(() => JSON.parse(content).scheduledEventId)));
}

export async function deleteReminderRows(
  database: Database,
  stateId: string,
  messages: MessageRow[],
  revision: number,
): Promise<void> {
  if (messages.length === 0) return;
  const positions = messages.map(({ position }) => position);
  const length = messages.reduce((sum, { content }) => sum + content.length, 0);
  await database.query(...emptying(stateId, positions, revision));
  await database.query(
    'UPDATE pair_states SET dialogue_revision = $2, dialogue_length = dialogue_length - $3::bigint WHERE id = $1',
    [stateId, revision, length],
  );
}
