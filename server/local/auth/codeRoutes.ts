import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { CodePurpose } from '@/server/common/codeMail';
import type { SignInDesk } from './desk';
import { bodyOf, emailIn, newPasswordIn, textIn } from './fields';
import { guess, placeOf, wrongFrom } from './guesses';
import { hashPassword } from './passwords';
import { malformed, wrongCode } from './problems';
import { admit, userRecord } from './users';

const DAY = 24 * 60 * 60 * 1000;

/**
 * The application sends a code together with a type. For each type: from which mails the code may come, as the hosted
 * service has it in its `verifyUserAndToken`.
 */
const mailsOf: Record<string, CodePurpose[]> = {
  signup: ['signup'],
  recovery: ['recovery', 'email'],
  email: ['signup', 'recovery', 'email'],
};

/**
 * The routes that send a code by mail, and the one that takes the code and signs the person in. A stranger may have
 * signed up with this address first, with a password of their own. So `admit` drops the password when the code is
 * typed, and the person sets a new one.
 */
export function codeRoutes({ database, now, codes, grants, sessions }: SignInDesk): Hono {
  const routes = new Hono();
  const isIn = (table: 'users' | 'sign_ups') => async (email: string) =>
    (await database.query(`SELECT 1 FROM ${table} WHERE email = $1`, [email])).length > 0;

  const signUpOf = async (email: string) => {
    const [waiting] = await database.query<{ user_id: string }>(
      'SELECT user_id FROM sign_ups WHERE email = $1',
      [email],
    );
    return waiting?.user_id;
  };

  routes.post('/signup', async (c) => {
    const body = await bodyOf(c);
    const email = emailIn(body);
    const password = newPasswordIn(body);
    const id = (await signUpOf(email)) ?? randomUUID();
    const newcomer = { id, email, telegram_only: false, created_at: now() };

    // An answer without any provider tells the application that the address is taken. It tries to sign in then.
    if (await isIn('users')(email)) return c.json(userRecord({ ...newcomer, providers: [] }));

    await codes.pause(email, 'signup');
    await database.query(
      `INSERT INTO sign_ups (email, user_id, password_hash, created_at) VALUES ($1, $2, $3, $4)
       ON CONFLICT (email) DO NOTHING`,
      [email, id, await hashPassword(password), newcomer.created_at],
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
  sendCode('/recover', 'recovery', async (email) => (await isIn('users')(email)) || isIn('sign_ups')(email));
  sendCode('/otp', 'email', async () => true);

  routes.post('/verify', async (c) => {
    const body = await bodyOf(c);
    const type = textIn(body, 'type');
    if (type === 'magiclink') {
      const userId = await grants.redeem(textIn(body, 'token_hash'), null);
      if (!userId) throw wrongCode();
      return c.json(await sessions.begin(userId));
    }

    const purposes = Object.hasOwn(mailsOf, type) && mailsOf[type];
    if (!purposes) throw malformed('There are no codes of this type');
    const email = emailIn(body);
    const code = textIn(body, 'token');
    // Counted for each network address: otherwise anybody's wrong tries would keep out the owner with the right code.
    const subject = `code for ${email} from ${placeOf(c)}`;
    const limits = [wrongFrom(c), { subject, limit: 50, period: DAY }];
    const userId = await guess(database, now(), limits, async () => {
      await codes.redeem(email, purposes, code);
      return admit(database, { email, provider: 'email', now: now() }, await signUpOf(email));
    });
    return c.json(await sessions.begin(userId));
  });

  return routes;
}
