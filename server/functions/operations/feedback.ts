import { readAccount } from '@/server/functions/accounts';
import type { Operation } from '@/server/functions/operation';
import { Refusal } from '@/server/functions/refusal';
import { countTry } from '@/server/functions/tries';

/** How many opinions one account may send in a day. Nobody has so many. */
const limits = { limit: 200, period: 86_400_000 };

/** Keeps what somebody has written about an activity. */
export const feedback: Operation<'feedback'> = async ({ services, caller, body }) => {
  const { materialTitle, text, screen, materialId } = body;
  const fits = (value: unknown, longest: number) => typeof value === 'string' && value.length <= longest;
  const fitsOrAbsent = (value: unknown) => value === undefined || fits(value, 160);
  if (!fits(materialTitle, 2000) || !fits(text, 2000) || !text) throw new Refusal('INVALID_REQUEST');
  if (!fitsOrAbsent(screen) || !fitsOrAbsent(materialId)) throw new Refusal('INVALID_REQUEST');
  await readAccount(services.database, caller.id, services.now());

  const { database, now } = services;
  const hasRoom = await countTry(database, `feedback:${caller.id}`, { ...limits, now: now() });
  if (!hasRoom) throw new Refusal('TOO_MANY_ATTEMPTS', 429);
  const content = JSON.stringify({ materialTitle, text, screen, materialId });
  await database.query('INSERT INTO feedback (user_id, content, created_at) VALUES ($1, $2, $3)', [
    caller.id,
    content,
    now(),
  ]);
  services.log('Somebody has written what they think of an activity: see the table "feedback".');
  return { ok: true };
};
