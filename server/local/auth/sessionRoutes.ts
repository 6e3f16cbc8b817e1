import { Hono } from 'hono';
import { endLink } from '@/server/functions/telegram';
import type { SignInDesk } from './desk';
import { bodyOf, emailIn, newPasswordIn, textIn } from './fields';
import { guess, placeOf, wrongFrom } from './guesses';
import { hashPassword, isPassword } from './passwords';
import { malformed, SignInProblem } from './problems';
import { findUser, userRecord } from './users';

const QUARTER_HOUR = 15 * 60 * 1000;

/** How a session begins without a mailed code, goes on, and ends. */
export function sessionRoutes({ database, now, grants, sessions, callerOf }: SignInDesk): Hono {
  const routes = new Hono();

  const checkPassword = async (email: string, password: string): Promise<string> => {
    const [user] = await database.query<{ id: string; password_hash: string | null }>(
      'SELECT id, password_hash FROM users WHERE email = $1',
      [email],
    );
    if (user?.password_hash && (await isPassword(password, user.password_hash))) return user.id;

    const [waiting] = await database.query<{ password_hash: string }>(
      'SELECT password_hash FROM sign_ups WHERE email = $1',
      [email],
    );
    if (waiting?.password_hash && (await isPassword(password, waiting.password_hash))) {
      throw new SignInProblem(400, 'email_not_confirmed', 'The code from the mail has not come yet');
    }
    throw new SignInProblem(400, 'invalid_credentials', 'Invalid login credentials');
  };

  routes.post('/token', async (c) => {
    const body = await bodyOf(c);
    switch (c.req.query('grant_type')) {
      case 'password': {
        const email = emailIn(body);
        const password = textIn(body, 'password');
        const subject = `password of ${email} from ${placeOf(c)}`;
        const limits = [wrongFrom(c), { subject, limit: 10, period: QUARTER_HOUR }];
        const userId = await guess(database, now(), limits, () => checkPassword(email, password));
        return c.json(await sessions.begin(userId));
      }
      case 'refresh_token':
        return c.json(await sessions.refresh(textIn(body, 'refresh_token')));
      case 'pkce': {
        const userId = await grants.redeem(textIn(body, 'auth_code'), textIn(body, 'code_verifier'));
        if (!userId) throw new SignInProblem(404, 'flow_state_not_found', 'This sign-in was not begun here');
        return c.json(await sessions.begin(userId));
      }
      default:
        throw malformed('There is no such grant_type');
    }
  });

  routes.get('/user', async (c) => {
    const user = await findUser(database, callerOf(c.req.raw).id);
    if (!user) throw new SignInProblem(403, 'user_not_found', 'This account is gone');
    return c.json(userRecord(user));
  });

  routes.put('/user', async (c) => {
    const caller = callerOf(c.req.raw);
    const password = newPasswordIn(await bodyOf(c));
    const [user] = await database.query<{ password_hash: string | null }>(
      'SELECT password_hash FROM sessions JOIN users ON users.id = user_id WHERE sessions.id = $1',
      [caller.sessionId],
    );
    if (!user) throw new SignInProblem(403, 'session_not_found', 'This session has ended');
    if (user.password_hash && (await isPassword(password, user.password_hash))) {
      throw new SignInProblem(422, 'same_password', 'The new password is the old one');
    }
    const hash = await hashPassword(password);
    await database.transaction(async (db) => {
      await db.query('UPDATE users SET password_hash = $1 WHERE id = $2', [hash, caller.id]);
      // Somebody else who knew the old password may be signed in somewhere, or may have linked their own Telegram.
      await db.query('DELETE FROM sessions WHERE user_id = $1 AND id <> $2', [caller.id, caller.sessionId]);
      await db.query('DELETE FROM sign_in_grants WHERE user_id = $1', [caller.id]);
      await endLink(db, caller.id);
    });
    const changed = await findUser(database, caller.id);
    return c.json(changed && userRecord(changed));
  });

  routes.post('/logout', async (c) => {
    if (c.req.query('scope') !== 'local') throw malformed('Only the session itself can be ended');
    await sessions.end(callerOf(c.req.raw));
    return c.body(null, 204);
  });

  return routes;
}
