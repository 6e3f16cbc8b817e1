import { createHash, timingSafeEqual } from 'node:crypto';
import { Refusal } from '@/server/functions/refusal';

/** Hashes are equally long, so the time of a comparison tells nothing of the secret. */
const hashOf = (text: string) => createHash('sha256').update(text).digest();

/** For callers that are no people: the clock and Telegram. */
export function requireSecret(request: Request, header: string, secret: string): void {
  const given = request.headers.get(header) ?? '';
  if (!timingSafeEqual(hashOf(given), hashOf(secret))) throw new Refusal('UNAUTHORIZED', 401);
}
