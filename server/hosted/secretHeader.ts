import { createHash, timingSafeEqual } from 'node:crypto';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';

/** Hashes are equally long, so the time of a comparison tells nothing of the secret. */
const hashOf = (text: string) => createHash('sha256').update(text).digest();

type Expected = { header: string; secret: string /** What the operator has to compare. */; hint: string };

/** For callers that are no people, and tell nobody that they are refused: the clock and Telegram. */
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
