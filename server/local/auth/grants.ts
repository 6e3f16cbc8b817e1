import { createHash, randomUUID } from 'node:crypto';
import type { Services } from '@/server/functions/services';

const LIFETIME = 10 * 60 * 1000;

export type Grants = ReturnType<typeof openGrants>;

/**
 * One-time codes that sign a person in. Some are sent in the address of a page, which other programs can see. Such a
 * code has a challenge, the hash of a secret text, and signs in only whoever knows that text (PKCE).
 */
export function openGrants({ database, now }: Pick<Services, 'database' | 'now'>) {
  return {
    /** A UUID, since a shorter code in an address could be taken for an invitation. */
    make: async (userId: string, challenge: string | null) => {
      const code = randomUUID();
      await database.query(
        'INSERT INTO sign_in_grants (hash, user_id, code_challenge, expires_at) VALUES ($1, $2, $3, $4)',
        [hashOf(code), userId, challenge, now() + LIFETIME],
      );
      return code;
    },

    /** Answers whom the code signs in, if it is good, and deletes it. */
    redeem: async (code: string, verifier: string | null) => {
      const [grant] = await database.query<{ user_id: string }>(
        `DELETE FROM sign_in_grants
         WHERE hash = $1 AND code_challenge IS NOT DISTINCT FROM $2 AND expires_at > $3 RETURNING user_id`,
        [hashOf(code), verifier === null ? null : hashOf(verifier), now()],
      );
      return grant?.user_id;
    },
  };
}

const hashOf = (text: string) => createHash('sha256').update(text).digest('base64url');
