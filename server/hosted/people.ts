/*
 * Tells who sends a request, and gets accounts and sign-in tokens from the hosted service through
 * `admin`. A request's token is checked in memory against the project's key set, with no query or
 * call. `signInToken` reads the address from our own `users`, so a user made by `newTelegramUser`
 * can sign in only once the triggers have copied them there.
 */
import { createLocalJWKSet, errors, jwtVerify } from 'jose';
import { fieldsOf, isId, isUuid } from '@/domain/base/shapes';
import type { Database, Services } from '@/server/functions/services';
import type { Admin } from './admin';
import type { Project } from './settings';

type People = Pick<Services, 'holderOf' | 'signInToken' | 'newTelegramUser'>;

/**
 * The hosted service signs people in. Triggers copy its users and sessions into our own tables `users` and `sessions`.
 */
export function openPeople({ keySet }: Project, admin: Admin, database: Database): People {
  const keys = createLocalJWKSet(keySet);
  return {
    holderOf: async (request, options) => {
      const [, token] = /^Bearer (.+)$/i.exec(request.headers.get('Authorization') ?? '') ?? [];
      if (!token) return null;
      try {
        // jose checks `exp` only where it is present, so without `requiredClaims` a token that
        // lacks it would never expire. With `evenExpired`, the tolerance outweighs any past `exp`,
        // but signature and audience still count.
        const { payload } = await jwtVerify(token, keys, {
          audience: 'authenticated',
          requiredClaims: ['exp'],
          ...(options?.evenExpired && { clockTolerance: Number.MAX_SAFE_INTEGER }),
        });
        const { sub: id, session_id: sessionId } = payload;
        return isUuid(id) && isUuid(sessionId) ? { id, sessionId } : null;
      } catch (error) {
        // A token that jose refuses means that nobody is signed in. Other errors say nothing about
        // the token, so they go up.
        if (error instanceof errors.JOSEError) return null;
        throw error;
      }
    },

    signInToken: async (userId) => {
      const [user] = await database.query<{ email: string }>('SELECT email FROM users WHERE id = $1', [
        userId,
      ]);
      if (!user) throw new Error('A user has gone while signing in');
      // Only the token in this link is needed. The link itself is neither mailed nor opened.
      const link = await admin('POST', '/auth/v1/admin/generate_link', {
        type: 'magiclink',
        email: user.email,
      });
      return textIn(link, 'hashed_token');
    },

    newTelegramUser: async (email) => {
      // An address that isn't confirmed gets no row in `users`, and `signInToken` would throw.
      const user = { email, email_confirm: true, app_metadata: { telegram_only: true } };
      return textIn(await admin('POST', '/auth/v1/admin/users', user), 'id');
    },
  };
}

function textIn(answer: unknown, field: string): string {
  const text = fieldsOf(answer)[field];
  if (!isId(text)) throw new Error(`The project's sign-in answered without "${field}"`);
  return text;
}
