import { createHash, createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { isRecord, isText, isUuid } from '@/domain/base/shapes';
import { callerOf, readAccount } from './accounts';
import { answer } from './answer';
import { Refusal } from './refusal';
import { type Body, operationIn, readBody } from './requestBody';
import type { Caller, Database, Services } from './services';
import { countTry } from './tries';

/**
 * Signing in with Telegram, and linking it to an account. The phone begins a challenge and opens the bot with its code.
 * Then it asks this server until the person has sent the code to the bot.
 */
export function telegram(request: Request, services: Services): Promise<Response> {
  return answer(request, services, async () => {
    if (request.method !== 'POST') throw new Refusal('INVALID_REQUEST', 405);
    const caller = await callerOf(services, request);
    const body = await readBody(request, 64 * 1024);
    return operationIn(body, operations)({ services, caller, body });
  });
}

type Call = { services: Services; caller: Caller | null; body: Body };

const operations: Record<string, (call: Call) => Promise<object>> = {
  begin,
  finish,
  cancel,
  status,
  setup_notice: async ({ caller }) => {
    signedIn(caller);
    return {};
  },
  disconnect,
  launch,
};

const LIFETIME = 10 * 60_000;
/** In milliseconds: so long a finished challenge stays. Its answer may get lost, and then the phone asks again. */
const AFTER_FINISH = 60_000;

function signedIn(caller: Caller | null): Caller {
  if (!caller) throw new Refusal('UNAUTHORIZED', 401);
  return caller;
}

function botOf({ settings }: Services) {
  if (!settings.telegram) throw new Refusal('TELEGRAM_UNAVAILABLE');
  return settings.telegram;
}

const hashOf = (text: string) => createHash('sha256').update(text).digest('base64url');

// --- Challenges: the person sends a code to the bot, to sign in or to link Telegram

/**
 * Deletes challenges that have expired, a portion at a time, since anybody may begin as many as they like.
 */
const FORGET_EXPIRED = `DELETE FROM telegram_challenges WHERE expires_at <= $1 AND ctid = ANY(ARRAY(
  SELECT ctid FROM telegram_challenges WHERE expires_at <= $1 ORDER BY expires_at LIMIT 1000))`;

async function begin({ services, caller, body: { purpose } }: Call) {
  const { database, now } = services;
  const { bot } = botOf(services);
  if (purpose !== 'login' && purpose !== 'link') throw new Refusal('INVALID_REQUEST');
  const userId = purpose === 'link' ? signedIn(caller).id : null;
  if (userId) await readAccount(database, userId, now());
  const id = randomUUID();
  const secret = randomBytes(32).toString('base64url');
  const startCode = randomBytes(16).toString('hex');
  const expiresAt = now() + LIFETIME;
  await database.query(FORGET_EXPIRED, [now()]);
  await database.query(
    `INSERT INTO telegram_challenges (id, secret_hash, start_code, purpose, user_id, expires_at)
     VALUES ($1, $2, $3, $4, $5, $6)`,
    [id, hashOf(secret), startCode, purpose, userId, expiresAt],
  );
  return { id, secret, url: `https://t.me/${bot}?start=a_${startCode}`, expiresAt };
}

/** Called when somebody has sent a code to the bot. Answers whether a challenge was waiting for this code. */
export async function confirmChallenge(
  { database, now }: Pick<Services, 'database' | 'now'>,
  startCode: string,
  telegramId: string,
): Promise<boolean> {
  const confirmed = await database.query(
    `UPDATE telegram_challenges SET telegram_id = $2, confirmed_at = $3
     WHERE start_code = $1 AND confirmed_at IS NULL AND expires_at > $3 RETURNING id`,
    [startCode, telegramId, now()],
  );
  return confirmed.length > 0;
}

type Challenge = {
  purpose: 'login' | 'link';
  userId: string | null;
  telegramId: string;
  confirmedAt: number | null;
};

async function finish({ services, caller, body }: Call) {
  const { database, now } = services;
  const challenge = challengeIn(body);
  const [found] = await database.query<Challenge>(
    `SELECT purpose, user_id AS "userId", telegram_id AS "telegramId", confirmed_at AS "confirmedAt"
     FROM telegram_challenges WHERE id = $1 AND secret_hash = $2 AND expires_at > $3`,
    [...challenge, now()],
  );
  if (!found) throw new Refusal('TELEGRAM_EXPIRED');
  const { userId, telegramId, confirmedAt } = found;
  if (userId !== (caller?.id ?? null)) throw new Refusal('ACCOUNT_CHANGED');
  if (confirmedAt === null) return { pending: true };

  const result = userId
    ? await link(database, telegramId, userId, now())
    : await signIn(services, telegramId, confirmedAt);
  await database.query('UPDATE telegram_challenges SET expires_at = least(expires_at, $2) WHERE id = $1', [
    challenge[0],
    now() + AFTER_FINISH,
  ]);
  return result;
}

async function cancel({ services, body }: Call) {
  await services.database.query(
    'DELETE FROM telegram_challenges WHERE id = $1 AND secret_hash = $2',
    challengeIn(body),
  );
  return {};
}

function challengeIn({ id, secret }: Body): [id: string, secretHash: string] {
  if (!isUuid(id) || typeof secret !== 'string') throw new Refusal('INVALID_REQUEST');
  return [id, hashOf(secret)];
}

// --- Linking Telegram to users, and signing them in

async function link(database: Database, telegramId: string, userId: string, now: number) {
  if (await tryLink(database, telegramId, userId, now)) return {};
  const isTaken = await linkedUser(database, telegramId);
  throw new Refusal(isTaken ? 'TELEGRAM_ALREADY_LINKED' : 'TELEGRAM_OTHER_LINKED');
}

/**
 * Links a Telegram account to a user, unless one of them has another link already. Answers whether the two are linked
 * now.
 */
async function tryLink(database: Database, telegramId: string, userId: string, now: number) {
  await database.query(
    `INSERT INTO identities (provider, subject, user_id, created_at) VALUES ('telegram', $1, $2, $3)
     ON CONFLICT DO NOTHING`,
    [telegramId, userId, now],
  );
  return (await linkedUser(database, telegramId)) === userId;
}

async function linkedUser(database: Database, telegramId: string): Promise<string | undefined> {
  const [identity] = await database.query<{ user_id: string }>(
    "SELECT user_id FROM identities WHERE provider = 'telegram' AND subject = $1",
    [telegramId],
  );
  return identity?.user_id;
}

/** Signs in whoever has confirmed a challenge. Somebody who comes for the first time gets an account. */
async function signIn(services: Services, telegramId: string, confirmedAt: number) {
  const { database, now, signInToken, newTelegramUser } = services;
  if (!(await linkedUser(database, telegramId))) {
    // Nobody can write to this address, and nobody can guess it and sign up with it first.
    const id = await newTelegramUser(`${randomUUID()}@telegram.invalid`);
    if (!(await tryLink(database, telegramId, id, now()))) {
      // Another request of theirs was faster, and has made a user already.
      await database.query('DELETE FROM users WHERE id = $1', [id]);
    }
  }
  const [user] = await database.query<{ id: string; email: string; created_at: number }>(
    `SELECT users.id, email, users.created_at FROM users JOIN identities ON user_id = users.id
     WHERE provider = 'telegram' AND subject = $1`,
    [telegramId],
  );
  if (!user) throw new Refusal('TELEGRAM_EXPIRED');
  const created = user.created_at >= confirmedAt;
  return { tokenHash: await signInToken(user.id), email: user.email, created };
}

async function status({ services, caller }: Call) {
  const [linked] = await services.database.query(
    "SELECT 1 FROM identities WHERE provider = 'telegram' AND user_id = $1",
    [signedIn(caller).id],
  );
  // With an empty `botUrl`, phones offer no common chat in Telegram: this server couldn't keep one in step with the
  // dialogue.
  return { linked: Boolean(linked), sync: false, botUrl: '' };
}

async function disconnect({ services, caller }: Call) {
  const { id } = signedIn(caller);
  const [only] = await services.database.query('SELECT 1 FROM users WHERE id = $1 AND telegram_only', [id]);
  if (only) throw new Refusal('TELEGRAM_ONLY_LOGIN');
  await endLink(services.database, id);
  return {};
}

/** Removes a person's link to Telegram, unless they have no other way to sign in. */
export async function endLink(database: Pick<Database, 'query'>, userId: string): Promise<void> {
  await database.query(
    `DELETE FROM identities WHERE provider = 'telegram' AND user_id = $1
       AND NOT EXISTS (SELECT FROM users WHERE id = $1 AND telegram_only)`,
    [userId],
  );
}

// --- Signing in to the web application through a link from the bot

export type LaunchFields = Record<string, string>;

/** Signs the fields as Telegram does when it tells the owner of a bot who somebody is. */
export function signLaunch(fields: LaunchFields, botToken: string): string {
  const lines = Object.entries(fields).map(([name, value]) => `${name}=${value}`);
  const key = createHash('sha256').update(botToken).digest();
  return createHmac('sha256', key).update(lines.sort().join('\n')).digest('hex');
}

async function launch({ services, caller, body: { data } }: Call) {
  const { token } = botOf(services);
  const { database, now, signInToken } = services;
  const { hash, ...fields } = readFields(data);
  const expected = Buffer.from(signLaunch(fields, token));
  const given = Buffer.from(hash ?? '');
  const genuine = given.length === expected.length && timingSafeEqual(given, expected);
  const age = now() - Number(fields.auth_date) * 1000;
  if (!genuine || !(age > -60_000 && age < LIFETIME)) throw new Refusal('TELEGRAM_INVALID');
  // Each sign-in link works only once: it stays in the history of the browser, where others may find it.
  const first = await countTry(database, `telegram:${hash}`, { limit: 1, period: 2 * LIFETIME, now: now() });
  if (!first) throw new Refusal('TELEGRAM_INVALID');

  const userId = await linkedUser(database, fields.id ?? '');
  if (!userId) throw new Refusal('TELEGRAM_NOT_LINKED');
  if (caller) return { sameAccount: caller.id === userId, userId };
  return { sameAccount: false, userId, tokenHash: await signInToken(userId) };
}

/**
 * Telegram signs a text with one line for each field. So no field may have a line break: it could pass for two fields.
 */
const isLine = (text: unknown) => isText(text) && !/[\r\n]/.test(text);

function readFields(data: unknown): LaunchFields {
  if (!isRecord(data) || !Object.entries(data).flat().every(isLine)) throw new Refusal('TELEGRAM_INVALID');
  return data as LaunchFields;
}
