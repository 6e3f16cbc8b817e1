import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { CodePurpose } from '@/server/common/codeMail';
import type { SignInDesk } from './desk';
import { bodyOf, emailIn, newPasswordIn, textIn } from './fields';
import { guess, wrongFrom } from './guesses';
import { hashPassword, isPassword } from './passwords';
import { malformed, wrongCode } from './problems';
import { admit, userRecord } from './users';

const DAY = 24 * 60 * 60 * 1000;

/**
 * In place of the hash of a sign-up that was made with two different passwords. Its code shows who reads the
 * mail, but not which password is theirs: so neither counts, and whoever brings the code sets one.
 */
const DISPUTED = '';

/** Everything that sends a code by mail, and what the code then does. */
export function codeRoutes({ database, now, codes, grants, sessions }: SignInDesk): Hono {
  const routes = new Hono();
  const isIn = (table: 'users' | 'sign_ups') => async (email: string) =>
    (await database.query(`SELECT 1 FROM ${table} WHERE email = $1`, [email])).length > 0;

  const signUpOf = async (email: string) => {
    const [waiting] = await database.query<{ user_id: string; password_hash: string }>(
      'SELECT user_id, password_hash FROM sign_ups WHERE email = $1',
      [email],
    );
    return waiting;
  };

  routes.post('/signup', async (c) => {
    const body = await bodyOf(c);
    const email = emailIn(body);
    const password = newPasswordIn(body);
    const newcomer = { id: randomUUID(), email, telegram_only: false, created_at: now() };

    // Without any provider: so the application knows that the address is taken, and tries to sign in.
    if (await isIn('users')(email)) return c.json(userRecord({ ...newcomer, providers: [] }));

    await codes.pause(email, 'signup');
    const earlier = (await signUpOf(email))?.password_hash;
    const agreed = earlier === undefined || (earlier !== DISPUTED && (await isPassword(password, earlier)));
    await database.query(
      `INSERT INTO sign_ups (email, user_id, password_hash, created_at) VALUES ($1, $2, $3, $4)
       ON CONFLICT (email) DO UPDATE SET user_id = excluded.user_id,
         password_hash = excluded.password_hash, created_at = excluded.created_at`,
      [email, newcomer.id, agreed ? await hashPassword(password) : DISPUTED, newcomer.created_at],
    );
    await codes.send(email, 'signup');
    return c.json(userRecord({ ...newcomer, providers: ['email'] }));
  });

  /** The answer never tells whether the address is known. */
  const sendCode = (path: string, purpose: CodePurpose, isMeant: (email: string) => Promise<boolean>) =>
    routes.post(path, async (c) => {
      const email = emailIn(await bodyOf(c));
      await codes.pause(email, purpose);
      if (await isMeant(email)) await codes.send(email, purpose);
      return c.json({});
    });
  sendCode('/resend', 'signup', isIn('sign_ups'));
  sendCode('/recover', 'recovery', isIn('users'));
  sendCode('/otp', 'email', async () => true);

  /** Finds the person whose code has come back. */
  const confirmed: Record<CodePurpose, (email: string) => Promise<string | undefined>> = {
    signup: async (email) => {
      const waiting = await signUpOf(email);
      if (!waiting) return undefined;
      const { user_id: id, password_hash: hash } = waiting;
      const details = { id, passwordHash: hash === DISPUTED ? null : hash };
      return admit(database, { email, provider: 'email', now: now() }, details);
    },
    recovery: async (email) => {
      const [user] = await database.query<{ id: string }>('SELECT id FROM users WHERE email = $1', [email]);
      return user?.id;
    },
    email: (email) => admit(database, { email, provider: 'email', now: now() }),
  };

  routes.post('/verify', async (c) => {
    const body = await bodyOf(c);
    const type = textIn(body, 'type');
    if (type === 'magiclink') {
      const userId = await grants.redeem(textIn(body, 'token_hash'), null);
      if (!userId) throw wrongCode();
      return c.json(await sessions.begin(userId));
    }

    if (!Object.hasOwn(confirmed, type)) throw malformed('There are no codes of this type');
    const purpose = type as CodePurpose;
    const email = emailIn(body);
    const code = textIn(body, 'token');
    const limits = [wrongFrom(c), { subject: `code for ${email}`, limit: 50, period: DAY }];
    const disputed = purpose === 'signup' && (await signUpOf(email))?.password_hash === DISPUTED;
    const userId = await guess(database, now(), limits, async () => {
      await codes.redeem(email, purpose, code);
      const found = await confirmed[purpose](email);
      if (!found) throw wrongCode();
      return found;
    });
    const session = await sessions.begin(userId);
    if (disputed) Object.assign(session.user.app_metadata, { needs_password: true });
    return c.json(session);
  });

  return routes;
}
