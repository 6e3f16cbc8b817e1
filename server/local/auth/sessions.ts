import { randomUUID } from 'node:crypto';
import type { Caller, Services } from '@/server/functions/services';
import { SignInProblem } from './problems';
import { ACCESS_LIFETIME, type Tokens } from './tokens';
import { findUser, userRecord } from './users';

export type Sessions = ReturnType<typeof openSessions>;

export function openSessions({ database, now }: Pick<Services, 'database' | 'now'>, tokens: Tokens) {
  const answer = async (userId: string, sessionId: string, number: number) => {
    const user = await findUser(database, userId);
    if (!user) throw gone();
    const expiresAt = Math.floor(now() / 1000) + ACCESS_LIFETIME;
    return {
      access_token: tokens.access({ id: userId, sessionId, expiresAt }),
      token_type: 'bearer',
      expires_in: ACCESS_LIFETIME,
      expires_at: expiresAt,
      refresh_token: tokens.refresh({ sessionId, number }),
      user: {
        ...userRecord(user),
        email_confirmed_at: new Date(user.created_at).toISOString(),
        last_sign_in_at: new Date(now()).toISOString(),
      },
    };
  };

  return {
    begin: async (userId: string) => {
      const sessionId = randomUUID();
      await database.query('INSERT INTO sessions (id, user_id, created_at) VALUES ($1, $2, $3)', [
        sessionId,
        userId,
        now(),
      ]);
      return answer(userId, sessionId, 0);
    },

    /**
     * Refresh token rotation: the newest token is exchanged for the next one. For the token before the newest one, the
     * phone gets the newest again, since it may never have received it.
     */
    refresh: async (refreshToken: string) => {
      const token = tokens.readRefresh(refreshToken);
      if (!token) throw gone();
      const next = token.number + 1;
      const [session] = await database.query<{ user_id: string }>(
        `UPDATE sessions SET refreshes = greatest(refreshes, $2)
         WHERE id = $1 AND refreshes <= $2 RETURNING user_id`,
        [token.sessionId, next],
      );
      if (!session) throw gone();
      return answer(session.user_id, token.sessionId, next);
    },

    end: ({ sessionId }: Caller) => database.query('DELETE FROM sessions WHERE id = $1', [sessionId]),
  };
}

const gone = () => new SignInProblem(400, 'refresh_token_not_found', 'This session has ended');
