import { isText, isUuid } from '@/domain/base/shapes';
import type { Call, Operation } from '@/server/functions/operation';
import { MOST_PHONES } from '@/server/functions/push';
import { Refusal } from '@/server/functions/refusal';

/** The token to which a phone's notices are sent. Only that phone knows it, so whoever sends it has the phone. */
function readToken(token: unknown): string {
  if (typeof token === 'string' && /^[\x21-\x7e]{1,4096}$/.test(token)) return token;
  throw new Refusal('INVALID_REQUEST');
}

/** From now on this phone gets the notices of the caller, and of nobody who used it before. */
export const pushToken: Operation<'push_token'> = async ({ services, caller, body }) => {
  const token = readToken(body.token);
  const { metricsPlatform: named = '' } = body;
  if (!isText(named)) throw new Refusal('INVALID_REQUEST');
  const platform = /^[a-z]{1,20}$/.test(named) ? named : 'unknown';
  await services.database.transaction(async (database) => {
    if (body.previousToken !== undefined) {
      await database.query('DELETE FROM push_tokens WHERE token = $1', [readToken(body.previousToken)]);
    }
    const stored = await database.query(
      `INSERT INTO push_tokens (token, user_id, session_id, platform, updated_at)
       SELECT $1, user_id, id, $4, $5 FROM sessions WHERE id = $2 AND user_id = $3
       ON CONFLICT (token) DO UPDATE SET user_id = excluded.user_id, session_id = excluded.session_id,
         platform = excluded.platform, updated_at = excluded.updated_at
       RETURNING token`,
      [token, caller.sessionId, caller.id, platform, services.now()],
    );
    // The session has ended a moment ago, and with it this phone's right to notices.
    if (stored.length === 0) throw new Refusal('UNAUTHORIZED', 401);
    await database.query(
      `DELETE FROM push_tokens WHERE token = ANY(ARRAY(
         SELECT token FROM push_tokens WHERE user_id = $1 ORDER BY updated_at DESC OFFSET ${MOST_PHONES}))`,
      [caller.id],
    );
  });
  return {};
};

export const pushRemove = async ({ services, body }: Omit<Call, 'caller'>) => {
  await services.database.query('DELETE FROM push_tokens WHERE token = $1', [readToken(body.token)]);
  return {};
};

/**
 * Notes down that somebody has tapped a notice. Phones report a tap until the server takes it, and later taps wait
 * behind it. So no report is ever refused.
 */
export const pushOpen: Operation<'push_open'> = async ({ services, caller, body: { deliveryId } }) => {
  if (isUuid(deliveryId)) {
    await services.database.query(
      'UPDATE push_deliveries SET opened_at = $3 WHERE id = $1 AND user_id = $2 AND opened_at IS NULL',
      [deliveryId, caller.id, services.now()],
    );
  }
  return {};
};
