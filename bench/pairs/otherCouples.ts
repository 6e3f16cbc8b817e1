/*
 * Inserts rows for many couples straight into the tables, without going through the server's own
 * functions. Two temporary tables hold the generated ids first, one row for each couple and one
 * for each of its two people, and the inserts after them select from these. Fresh statistics are
 * gathered once the rows are in.
 */
import type { Database } from '@/server/functions/services';

/** Fills the project's database with couples. Each has a little of everything that the server stores of a couple. */
export async function addCouples(database: Database, count: number): Promise<void> {
  // A DO block takes no parameters, so `count` is written into its text and must be a plain whole
  // number. The block is one statement: if an insert fails, none of the rows stay. The ids are
  // stored in tables because gen_random_uuid() gives a new value at each call, while users,
  // sessions, members and messages must agree on them. Rows that others refer to go in first. A
  // count of 1000 makes 2000 people, 5000 messages and 10,000 push deliveries.
  await database.query(`DO $$
    BEGIN
      -- The plans of checks and triggers are made while the tables are still small.
      PERFORM set_config('enable_seqscan', 'off', true);
      CREATE TEMP TABLE couple ON COMMIT DROP AS
        SELECT gen_random_uuid() AS id, gen_random_uuid() AS me, gen_random_uuid() AS partner
        FROM generate_series(1, ${count});
      CREATE TEMP TABLE person ON COMMIT DROP AS
        SELECT id AS pair_id, me AS id, 'me' AS slot, gen_random_uuid() AS session FROM couple
        UNION ALL SELECT id, partner, 'partner', gen_random_uuid() FROM couple;

      INSERT INTO auth.users (id, email, email_confirmed_at) SELECT id, id, now() FROM person;
      INSERT INTO auth.sessions (id, user_id) SELECT session, id FROM person;
      INSERT INTO push_tokens (token, user_id, session_id, platform, updated_at)
        SELECT id, id, session, 'android', 0 FROM person;
      INSERT INTO push_deliveries (id, user_id, created_at)
        SELECT gen_random_uuid(), id, 0 FROM person, generate_series(1, 5);
      INSERT INTO applied_operations (user_id, operation_id) SELECT id, 'o' || number FROM person, generate_series(1, 5) number;
      INSERT INTO diagnostics (user_id, event, created_at) SELECT id, '{}', extract(epoch FROM now()) * 1000 FROM person;
      INSERT INTO feedback (user_id, content, created_at) SELECT id, '{}', extract(epoch FROM now()) * 1000 FROM person;
      INSERT INTO media (path, owner_id, mime_type, size, created_at) SELECT id, id, 'image/png', 1, 0 FROM person;

      INSERT INTO pairs (id, state_id, created_at) SELECT id, id, 0 FROM couple;
      INSERT INTO pair_revisions (pair_id, revision) SELECT id, 1 FROM couple;
      INSERT INTO pair_members (pair_id, slot, user_id) SELECT pair_id, slot, id FROM person;
      INSERT INTO invitations (code, pair_id, invited_by, accepted_by, expires_at) SELECT id, id, me, partner, 0 FROM couple;
      INSERT INTO pair_states (id, pair_id, me_id, partner_id, dialogue_revision, layout)
        SELECT id, id, me, partner, 1, 1 FROM couple;
      INSERT INTO state_fields (state_id, field, content, written)
        SELECT id, field, '[]', 1 FROM couple, unnest(ARRAY['notes', 'wishes', 'sharedEvents']) field;
      INSERT INTO messages (state_id, position, content, written, touched, names)
        SELECT id, number, '{"text":"Привет"}', 1, 1, ARRAY[md5(id::text || number)]
        FROM couple, generate_series(1, 5) number;
    END $$`);
  // The database does this by itself, but only some time later.
  await database.query('ANALYZE');
}
