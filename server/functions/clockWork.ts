import { type Send, sendWaiting } from './noticesToSend';
import { forgetState, withPair } from './pairs/changePair';
import { removeFiles } from './pairs/people/deletion';
import type { Services } from './services';

/**
 * Each time that the due work of so many pairs is done, their notices are sent. They don't wait for the last pair,
 * since the server's process may be ended before that.
 */
const AT_ONCE = 10;

/**
 * Does what has fallen due, and tells the phones. Whoever runs the functions calls this every few seconds, or every
 * minute.
 *
 * @param people whose pairs it is about, if not all
 */
export async function clockWork(
  services: Services,
  people?: string[],
  send = sending(services),
): Promise<void> {
  const due = people ?? (await duePeople(services));
  // Runs once even if nothing is due, since notices of an earlier call may still be waiting.
  for (let start = 0; start === 0 || start < due.length; start += AT_ONCE) {
    for (const userId of due.slice(start, start + AT_ONCE)) await doDueWork(services, userId);
    await sendWaiting(services, send);
  }
  await removeFiles(services);
}

const sending =
  ({ push }: Services): Send =>
  async (notices) => {
    for (const notice of notices) await push(notice);
    return [];
  };

async function duePeople({ database, now }: Services): Promise<string[]> {
  const rows = await database.query<{ id: string }>('SELECT id FROM due_people($1) id', [now()]);
  return rows.map(({ id }) => id);
}

async function doDueWork(services: Services, userId: string) {
  try {
    await withPair(services, userId, async (_, turn) => {
      // `withPair` has done the due work by now. The memory would fill up if it kept all these pairs.
      if (turn) forgetState(services.database, turn.stored.id);
    });
  } catch (error) {
    // One pair's failure must not hold up the others.
    services.log(`The due work of a pair failed: ${error instanceof Error ? error.stack : error}`);
  }
}
