import type { PushNotice, Services } from './services';

/**
 * The table of notices that the push service has yet to take. Notices of due work are written here together with the
 * mark that the work is done: if they got lost, nobody would make them again. Notices of a request are sent right away,
 * and come here only if that fails.
 */

/** Hands notices to the push service, and returns those that it didn't take and may take later. */
export type Send = (notices: PushNotice[]) => Promise<PushNotice[]>;

/** As many as the push service takes in one request. */
const AT_ONCE = 100;
/**
 * Milliseconds until a notice that `sendWaiting` has taken may be tried again, since the first try may still be under
 * way. After each failure it takes longer.
 */
const TURN = 45_000;
/**
 * In milliseconds. An older notice isn't sent any more: it would be no news, and the dialogue shows what has happened.
 */
const LIFETIME = 60 * 60_000;

export async function sendLater(
  { database, now }: Pick<Services, 'database' | 'now'>,
  notices: PushNotice[],
) {
  if (notices.length === 0) return;
  await database.query(
    `INSERT INTO notices_to_send (id, token, notice, due_at)
     SELECT id, token, notice, $4 FROM unnest($1::uuid[], $2::text[], $3::text[]) waiting (id, token, notice)
     -- Not of somebody who has deleted their account meanwhile.
     WHERE EXISTS (SELECT FROM push_deliveries WHERE push_deliveries.id = waiting.id)`,
    [
      notices.map(({ data }) => data.deliveryId),
      notices.map(({ token }) => token),
      notices.map((notice) => JSON.stringify(notice)),
      now(),
    ],
  );
}

type Row = { id: string; token: string; notice: string; isWanted: boolean };

/** Sends the waiting notices, a portion at a time, until none is left or the push service doesn't take them all. */
export async function sendWaiting({ database, now }: Services, send: Send): Promise<void> {
  for (;;) {
    const time = now();
    const rows = await database.query<Row>(
      `UPDATE notices_to_send waiting SET due_at = $1 + greatest($2, $1 - created_at)
       FROM push_deliveries delivery WHERE delivery.id = waiting.id AND waiting.id = ANY(ARRAY(
         SELECT id FROM notices_to_send WHERE due_at <= $1 ORDER BY due_at LIMIT ${AT_ONCE} FOR UPDATE SKIP LOCKED))
       RETURNING waiting.id, waiting.token, notice, created_at > $3 AND EXISTS (
         SELECT FROM push_tokens
         WHERE push_tokens.user_id = delivery.user_id AND push_tokens.token = waiting.token) AS "isWanted"`,
      [time, TURN, time - LIFETIME],
    );
    if (rows.length === 0) return;
    const notices = rows.filter(({ isWanted }) => isWanted).map(noticeIn);
    const left = (await send(notices)).map(({ data }) => data.deliveryId);
    await database.query('DELETE FROM notices_to_send WHERE id = ANY($1::uuid[])', [
      rows.map(({ id }) => id).filter((id) => !left.includes(id)),
    ]);
    if (left.length > 0 || rows.length < AT_ONCE) return;
  }
}

function noticeIn({ id, token, notice }: Row): PushNotice {
  const stored: PushNotice = JSON.parse(notice);
  return { ...stored, token, data: { ...stored.data, deliveryId: id } };
}
