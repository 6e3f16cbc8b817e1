import { randomUUID } from 'node:crypto';
import type { Database } from '@/server/functions/services';

export type Provider = 'email' | 'google';

export type User = {
  id: string;
  email: string;
  telegram_only: boolean;
  created_at: number;
  providers: string[];
};

export async function findUser(database: Database, id: string): Promise<User | undefined> {
  const [user] = await database.query<User>(
    `SELECT id, email, telegram_only, created_at,
       ARRAY(SELECT provider FROM identities WHERE user_id = users.id ORDER BY created_at) AS providers
     FROM users WHERE id = $1`,
    [id],
  );
  return user;
}

/**
 * Answers the user of an address, or makes one with the id `newId`. The caller has checked that the address is theirs.
 * A sign-up that still waits for its code is deleted, together with its password, which somebody else may have chosen.
 */
export function admit(
  database: Database,
  { email, provider, now }: { email: string; provider: Provider; now: number },
  newId: string = randomUUID(),
  passwordHash: string | null = null,
): Promise<string> {
  return database.transaction(async (db) => {
    await db.query('DELETE FROM sign_ups WHERE email = $1', [email]);
    await db.query("DELETE FROM mailed_codes WHERE email = $1 AND purpose = 'signup'", [email]);
    await db.query(
      'INSERT INTO users (id, email, password_hash, created_at) VALUES ($1, $2, $3, $4) ON CONFLICT DO NOTHING',
      [newId, email, passwordHash, now],
    );
    const [user] = await db.query<{ id: string }>('SELECT id FROM users WHERE email = $1', [email]);
    if (!user) throw new Error('A user has gone while signing in');
    await db.query(
      `INSERT INTO identities (provider, subject, user_id, created_at) VALUES ($1, $2, $3, $4)
       ON CONFLICT DO NOTHING`,
      [provider, email, user.id, now],
    );
    return user.id;
  });
}

export async function addTelegramUser(database: Database, email: string, now: number): Promise<string> {
  const id = randomUUID();
  await database.query('INSERT INTO users (id, email, telegram_only, created_at) VALUES ($1, $2, true, $3)', [
    id,
    email,
    now,
  ]);
  return id;
}

/** The form in which the application gets to see a user. */
export function userRecord({ id, email, telegram_only, created_at, providers }: User) {
  return {
    id,
    aud: 'authenticated',
    email,
    created_at: new Date(created_at).toISOString(),
    identities: providers.map((provider) => ({ provider })),
    app_metadata: telegram_only ? { telegram_only } : {},
    user_metadata: {},
  };
}
