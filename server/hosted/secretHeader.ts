import { createHash, timingSafeEqual } from 'node:crypto';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';

/** Hashes are equally long, so the time of a comparison tells nothing of the secret. */
const hashOf = (text: string) => createHash('sha256').update(text).digest();

/** `hint` tells the operator which two secrets to compare. */
type Expected = { header: string; secret: string; hint: string };

/**
 * Refuses a request without the right secret in its header. The clock, which is a job of the database, sends such a
 * secret, and so does Telegram. Neither shows anybody that it was refused, so the log says it.
 */
export function requireSecret(
  request: Request,
  { log }: Pick<Services, 'log'>,
  { header, secret, hint }: Expected,
): void {
  const given = request.headers.get(header) ?? '';
  if (timingSafeEqual(hashOf(given), hashOf(secret))) return;
  log(`A call of ${new URL(request.url).pathname} was refused: ${hint}`);
  throw new Refusal('UNAUTHORIZED', 401);
}
