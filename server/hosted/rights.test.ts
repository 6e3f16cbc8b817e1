/*
 * Checks what the database itself guarantees, whatever the server's code does: rights, row
 * security, indexes, clean-up and the triggers on the service's own tables. Some tests read
 * Postgres's catalogs, so they also cover tables that are added later. The others write as one
 * role and look at what has become of the rows. All share one database and nothing is reset
 * between them, so rows of earlier tests are still there, and a test that reads a whole table
 * depends on what the others put into it.
 */
import { shownInPlace, UNKNOWN_TYPE } from '@/server/common/mediaTypes';
import { LARGEST_FILE } from '@/server/functions/operations/media';
import { openProjectDatabase, type ProjectDatabase } from './testing/projectDatabase';

let database: ProjectDatabase;
beforeAll(async () => {
  database = await openProjectDatabase();
});
afterAll(() => database.close());

/**
 * Sorted here, so a query needs no `ORDER BY`, but the expected lists have to be in this order
 * too: capitals come before small letters.
 */
const linesOf = async (sql: string) =>
  (await database.query<{ line: string }>(sql)).map(({ line }) => line).sort();

const ours = "('public'::regnamespace, 'private'::regnamespace)";
const roles = "unnest(ARRAY['anon', 'authenticated', 'service_role']) role";

// Fails for a later migration that has no file of its name in ./migrations with `CALL private.close_tables()`.
test('of every table, view, sequence and function, the roles get only what realtime needs', async () => {
  // Crosses each relation except indexes with each role and privilege. A right to a single column
  // counts as well, which `has_table_privilege` would miss; DELETE, TRUNCATE and TRIGGER exist
  // only for whole tables. Postgres lets everybody execute a new function, so one whose right
  // isn't revoked shows up here.
  const rights = await linesOf(
    `SELECT concat_ws(' ', role, may, relname) AS line FROM pg_class, ${roles},
       unnest(ARRAY['SELECT', 'INSERT', 'UPDATE', 'DELETE', 'TRUNCATE', 'REFERENCES', 'TRIGGER']) may
     WHERE relnamespace IN ${ours} AND relkind <> 'i' AND CASE
       WHEN may IN ('DELETE', 'TRUNCATE', 'TRIGGER') THEN has_table_privilege(role, oid, may)
       ELSE has_any_column_privilege(role, oid, may) END
     UNION ALL SELECT concat_ws(' ', role, 'EXECUTE', proname) FROM pg_proc, ${roles}
     WHERE pronamespace IN ${ours} AND has_function_privilege(role, oid, 'EXECUTE')`,
  );
  expect(rights).toEqual([
    'authenticated EXECUTE own_pair',
    'authenticated SELECT account_pair_signals',
    'authenticated SELECT pair_revisions',
  ]);
  // A granted SELECT opens all rows of a table unless row security is on. `r` are ordinary tables,
  // `p` partitioned ones.
  const withoutRowSecurity = `SELECT relname AS line FROM pg_class
    WHERE relnamespace IN ${ours} AND relkind IN ('r', 'p') AND NOT relrowsecurity`;
  expect(await linesOf(withoutRowSecurity)).toEqual([]);
  expect(await linesOf('SELECT tablename AS line FROM pg_publication_tables')).toEqual([
    'account_pair_signals',
    'pair_revisions',
  ]);
  // Only updates are published. So rows that are deleted and inserted anew, as for read marks, tell nobody.
  const told = "SELECT concat_ws(' ', pubinsert, pubupdate, pubdelete) AS line FROM pg_publication";
  // In the order insert, update, delete. The single line also means that there is only one
  // publication.
  expect(await linesOf(told)).toEqual(['f t f']);
});

test('whatever is deleted with something else is found by an index', async () => {
  // Postgres makes no index for the referencing side of a foreign key, so each delete of a
  // referenced row would read the whole table. Only the first column is compared: for a key on (a,
  // b), an index that begins with a is enough. `conkey` counts from 1, `indkey` from 0.
  const slow = await linesOf(
    `SELECT concat_ws(' ', conrelid::regclass, attname) AS line FROM pg_constraint
     JOIN pg_attribute ON attrelid = conrelid AND attnum = conkey[1]
     WHERE contype = 'f' AND connamespace IN ${ours}
       AND NOT EXISTS (SELECT FROM pg_index WHERE indrelid = conrelid AND indkey[0] = conkey[1])`,
  );
  expect(slow).toEqual([]);
});

test('what phones have sent is remembered for half a year, and what they report too', async () => {
  const id = await database.signUp();
  await database.query(
    "INSERT INTO applied_operations (user_id, operation_id, applied_at) VALUES ($1, 'old', $2), ($1, 'recent', $3)",
    [id, Date.now() - 181 * 86_400_000, Date.now() - 179 * 86_400_000],
  );
  // Leaves out `applied_at`, so the column's default is tested too: if it weren't a recent time in
  // milliseconds, `forget_old` would remove this row.
  await database.query("INSERT INTO applied_operations (user_id, operation_id) VALUES ($1, 'new')", [id]);
  // The two tables name their text column differently. Names can't be passed as parameters, so
  // they are put into the SQL.
  const reports = ['diagnostics', 'feedback'].map((table) => [
    table,
    table === 'feedback' ? 'content' : 'event',
  ]);
  for (const [table, column] of reports) {
    await database.query(
      `INSERT INTO ${table} (user_id, ${column}, created_at) VALUES ($1, 'old', $2), ($1, 'recent', $3)`,
      [id, Date.now() - 181 * 86_400_000, Date.now() - 179 * 86_400_000],
    );
  }
  await database.query('SELECT private.forget_old()');
  expect(await linesOf('SELECT operation_id AS line FROM applied_operations')).toEqual(['new', 'recent']);
  for (const [table, column] of reports)
    expect(await linesOf(`SELECT ${column} AS line FROM ${table}`)).toEqual(['recent']);
});

/**
 * Adds the pair's revision by hand, but no row in `account_pair_signals`, though the test below
 * expects to read one.
 */
async function personInPair() {
  const [id, pairId] = [await database.signUp(), crypto.randomUUID()];
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, 0)', [pairId]);
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, 1)', [pairId]);
  await database.query("INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'me', $2)", [
    pairId,
    id,
  ]);
  return { id, pairId };
}

test('a member reads their own two signals, until they leave; the publishable key reads none', async () => {
  const anna = await personInPair();
  // Somebody else's rows have to exist, or the test would pass without any row security.
  await personInPair();
  const signals = `SELECT pair_id AS id FROM public.pair_revisions
    UNION ALL SELECT user_id FROM public.account_pair_signals`;
  const asAnna = database.as('authenticated', anna.id);

  expect(await asAnna(signals)).toEqual([{ id: anna.pairId }, { id: anna.id }]);
  // An error, not an empty list: this role lacks the right to the tables, so row security isn't
  // even reached.
  await expect(database.as('anon', null)(signals)).rejects.toThrow('permission denied');
  await database.query('DELETE FROM pair_members WHERE user_id = $1', [anna.id]);
  expect(await asAnna(signals)).toEqual([{ id: anna.id }]);
});

test('what phones may put into the bucket is what browsers show in place, and bytes of no type', async () => {
  const [bucket] = await database.query('SELECT file_size_limit, allowed_mime_types FROM storage.buckets');
  // The order of the types counts as well, so a change to `shownInPlace` needs a migration that
  // lists them in the same order.
  expect(bucket).toEqual({
    file_size_limit: LARGEST_FILE,
    allowed_mime_types: [...shownInPlace, UNKNOWN_TYPE],
  });
});

test('a password that somebody has claimed an address with goes when the owner confirms it', async () => {
  const id = crypto.randomUUID();
  const signIn = database.as('supabase_auth_admin', null);
  // Answers `undefined` for a user who is missing, so `toBeNull` below holds only if the user is
  // there without a password.
  const password = async () =>
    (await signIn<{ it: string }>('SELECT encrypted_password AS it FROM auth.users WHERE id = $1', [id]))[0]
      ?.it;

  await signIn("INSERT INTO auth.users (id, email, encrypted_password) VALUES ($1, 'a@b.c', 'claimed')", [
    id,
  ]);
  await signIn('UPDATE auth.users SET email_confirmed_at = now() WHERE id = $1', [id]);
  expect(await password()).toBeNull();
  await signIn("UPDATE auth.users SET encrypted_password = 'own' WHERE id = $1", [id]);
  // The address was confirmed before, so this only moves the time. A trigger that cleared the
  // password at every such change would lock the owner out.
  await signIn('UPDATE auth.users SET email_confirmed_at = now() WHERE id = $1', [id]);
  expect(await password()).toBe('own');
});

test('a new password ends the link to a Telegram, and the old one with another key does not', async () => {
  const signIn = database.as('supabase_auth_admin', null);
  const [anna, olga] = [await database.signUp(), await database.signUp('o@b.c', { telegram_only: true })];
  await database.query(
    "INSERT INTO identities (provider, subject, user_id, created_at) VALUES ('telegram', 'a', $1, 0), ('telegram', 'o', $2, 0)",
    [anna, olga],
  );
  const linked = () => linesOf("SELECT subject AS line FROM identities WHERE provider = 'telegram'");
  // Without WHERE, so these updates reach the users of earlier tests too. Either column alone
  // leaves both links. Only the statement that sets password and `reauthentication_token` together
  // counts as a new password.
  await signIn("UPDATE auth.users SET encrypted_password = 'another key'");
  await signIn("UPDATE auth.users SET reauthentication_token = ''");
  expect(await linked()).toEqual(['a', 'o']);
  await signIn("UPDATE auth.users SET encrypted_password = 'new', reauthentication_token = ''");
  // Ольга has no other way to sign in than Telegram, so her link stays.
  expect(await linked()).toEqual(['o']);
});

test('whoever signs up with a foreign address leaves nothing that its owner would have to carry', async () => {
  const id = crypto.randomUUID();
  const signIn = database.as('supabase_auth_admin', null);
  const long = 'x'.repeat(150_000);
  const needed = { sub: id, email: 'a@b.d', email_verified: false };
  // One statement adds both rows, and `person` hands the new id on. The second INSERT names no
  // columns, so it relies on their order in `auth.identities`.
  await signIn(
    `WITH person AS (
       INSERT INTO auth.users (id, email, raw_user_meta_data) VALUES ($1, 'a@b.d', $2) RETURNING id
     ) INSERT INTO auth.identities SELECT id, 'email', $3 FROM person`,
    [id, JSON.stringify({ long }), JSON.stringify({ ...needed, long, iss: long })],
  );
  const kept = `SELECT raw_user_meta_data AS data, identity_data AS identity
    FROM auth.users JOIN auth.identities ON user_id = id WHERE id = $1`;
  // Of the identity, just the three fields in `needed` stay. `iss` goes too, so a long text can't
  // hide under a usual name.
  expect(await signIn(kept, [id])).toEqual([{ data: {}, identity: needed }]);
  await signIn('UPDATE auth.users SET raw_user_meta_data = $2 WHERE id = $1', [id, JSON.stringify({ long })]);
  expect(await signIn(kept, [id])).toMatchObject([{ data: {} }]);
});

test('our users follow those of the service, once their address is confirmed', async () => {
  const id = crypto.randomUUID();
  const signIn = database.as('supabase_auth_admin', null);
  // The join finds somebody only if both `users` and `profiles` have their row.
  const ourUser = () =>
    database.query('SELECT email FROM users JOIN profiles ON user_id = id WHERE id = $1', [id]);

  await signIn("INSERT INTO auth.users (id, email) VALUES ($1, 'anna@example.com')", [id]);
  expect(await ourUser()).toEqual([]);
  await signIn('UPDATE auth.users SET email_confirmed_at = now() WHERE id = $1', [id]);
  // With a capital, to show that our table keeps addresses in small letters.
  await signIn("UPDATE auth.users SET email = 'Anna@example.org' WHERE id = $1", [id]);
  expect(await ourUser()).toEqual([{ email: 'anna@example.org' }]);
  await signIn('DELETE FROM auth.users WHERE id = $1', [id]);
  expect(await ourUser()).toEqual([]);
});
