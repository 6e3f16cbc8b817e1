import { randomInt } from 'node:crypto';
import { type CodePurpose, codeMail } from '@/server/common/codeMail';
import type { Services } from '@/server/functions/services';
import { countTry } from '@/server/functions/tries';
import type { Mailer } from '@/server/local/mail';
import type { Signer } from '@/server/local/signer';
import { SignInProblem, wrongCode } from './problems';

const LIFETIME = 60 * 60 * 1000;
const TRIES = 5;
/** Milliseconds before the same mail can be asked for again. */
const PAUSE = 60 * 1000;

export type MailedCodes = ReturnType<typeof openMailedCodes>;

/**
 * Sends codes by mail. Whoever knows the code has read the mail, so the address is theirs. A new code for the same
 * purpose replaces the last one.
 */
export function openMailedCodes(
  { database, mail, now }: Pick<Services, 'database' | 'now'> & Mailer,
  signer: Signer,
) {
  const hashOf = (email: string, purpose: CodePurpose, code: string) =>
    signer.sign(`${purpose} ${email} ${code}`);

  return {
    /**
     * Refuses a request for a mail that comes too soon after the last one. It has to be called first, also for
     * addresses that nobody has: otherwise the answer would tell which addresses are known.
     */
    pause: async (email: string, purpose: CodePurpose) => {
      const limits = { limit: 1, period: PAUSE, now: now() };
      if (await countTry(database, `mail ${purpose} ${email}`, limits)) return;
      throw new SignInProblem(
        429,
        'over_email_send_rate_limit',
        'For security purposes, you can only request this after 60 seconds.',
      );
    },

    send: async (email: string, purpose: CodePurpose) => {
      const code = String(randomInt(100_000_000)).padStart(8, '0');
      await database.query(
        `INSERT INTO mailed_codes (email, purpose, hash, expires_at) VALUES ($1, $2, $3, $4)
         ON CONFLICT (email, purpose) DO UPDATE
         SET hash = excluded.hash, expires_at = excluded.expires_at, tries = 0`,
        [email, purpose, hashOf(email, purpose, code), now() + LIFETIME],
      );
      await mail({ to: email, ...codeMail(purpose, code) });
    },

    /** Uses the code up, or throws. After a few wrong ones even the right one has no effect. */
    redeem: async (email: string, purposes: CodePurpose[], code: string) => {
      await database.query(
        'UPDATE mailed_codes SET tries = tries + 1 WHERE email = $1 AND purpose = ANY($2)',
        [email, purposes],
      );
      const hashes = purposes.map((purpose) => hashOf(email, purpose, code));
      const used = await database.query(
        `DELETE FROM mailed_codes
         WHERE email = $1 AND hash = ANY($2) AND tries <= $3 AND expires_at > $4 RETURNING 1`,
        [email, hashes, TRIES, now()],
      );
      if (used.length === 0) throw wrongCode();
    },
  };
}
