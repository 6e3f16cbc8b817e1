import { join } from 'node:path';
import { planChange, readPair, storeChange } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import type { Services, Statement } from '@/server/functions/services';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { joinPair } from './joining';
import { leavePair } from './leaving';
import { ensurePair } from './membership';
import { pastBefore, pastsOf, pastsOfTwo } from './pasts';

/** What an update makes of people who have met, parted or talked to themselves under an earlier version. */

let folder: string;
let database: OpenDatabase;
beforeEach(async () => {
  folder = join(await newDataFolder(), 'database');
  database = await openDatabase(folder);
});
afterEach(() => database.close());

const id = (digit: string) => `${digit}0000000-0000-4000-8000-000000000000`;
const [anna, boris, gleb] = [id('a'), id('b'), id('c')];
const [pair, old, home] = [id('1'), id('2'), id('3')];

const row = (table: string, values: object): Statement => {
  const places = Object.keys(values).map((_, place) => `$${place + 1}`);
  return [`INSERT INTO ${table} (${Object.keys(values)}) VALUES (${places})`, Object.values(values)];
};
const people = (...ids: string[]) =>
  ids.map((each) => row('users', { id: each, email: each, created_at: 0 }));
const pairs = (...ids: string[]) =>
  ids.map((each) => row('pairs', { id: each, state_id: each, created_at: 5 }));
const member = (slot: string, userId: string) =>
  row('pair_members', { pair_id: pair, slot, user_id: userId });
const aside = (pairId: string, userId: string) =>
  row('pairs_put_aside', { pair_id: pairId, user_id: userId, slot: 'me', put_aside_at: 7 });
/** A state with the same id as its pair, unless `values` has another `pair_id`. */
const state = (stateId: string, values: object) =>
  row('pair_states', { id: stateId, pair_id: stateId, dialogue_revision: 0, layout: 1, ...values });

/** Writes rows as the version before these migrations has left them, and runs the migrations. */
async function update(numbers: string[], ...left: Statement[]) {
  for (const [sql, values] of left) await database.query(sql, values);
  await database.query('DELETE FROM migrations WHERE left(name, 3) = ANY($1::text[])', [numbers]);
  await database.close();
  database = await openDatabase(folder);
}

test('what was kept inside one pair is found where it belongs', async () => {
  await update(
    ['007'],
    ...people(anna, boris, gleb),
    row('pairs', { id: pair, state_id: home, created_at: 5 }),
    row('pair_revisions', { pair_id: pair, revision: 7 }),
    member('partner', gleb),
    state(old, { pair_id: pair, me_id: anna, partner_id: boris }),
    state(home, { pair_id: pair, me_id: anna, partner_id: gleb }),
    ['DROP TABLE files_to_remove'],
  );
  // Anna is in no pair: she has left Gleb, and the pair that she had with Boris waits for her. Boris has left her, so
  // none waits for him.
  expect(await pastsOf(database, anna)).toMatchObject([{ pairId: old, stateId: old, slot: 'me' }]);
  expect(await pastsOf(database, boris)).toEqual([]);
  expect(await pastsOf(database, gleb)).toMatchObject([{ pairId: pair, stateId: home, slot: 'partner' }]);
  expect(await database.query('SELECT revision FROM pair_revisions WHERE pair_id = $1', [old])).toEqual([
    { revision: 7 },
  ]);
});

test('two who have met have a past from now on, and nobody loses anything', async () => {
  await update(
    ['021'],
    ...people(anna, boris),
    ...pairs(pair, home),
    ...[member('me', anna), member('partner', boris), aside(home, boris)],
    state(pair, { me_id: anna, partner_id: boris, lived_by: 'partner' }),
    state(home, { me_id: boris }),
    ['ALTER TABLE pair_states DROP COLUMN met_at'],
  );
  expect(await pastsOfTwo(database, anna, boris)).toMatchObject([{ pairId: pair }]);
  expect(await pastsOf(database, boris)).toMatchObject([
    { pairId: pair },
    { pairId: home, holdsCopies: false },
  ]);
  expect(await database.query('SELECT id FROM pair_states WHERE had_visitor')).toEqual([{ id: home }]);
});

test('what somebody had said to one who was silent is theirs from now on', async () => {
  await update(
    ['022'],
    ...people(anna, boris, gleb),
    ...pairs(pair, old, home),
    ...[member('me', anna), member('partner', boris), aside(home, boris)],
    state(home, { me_id: boris }),
    state(pair, { me_id: anna, partner_id: boris, lived_by: 'me', had_visitor: true }),
    state(old, { me_id: gleb, partner_id: anna, lived_by: 'partner', had_visitor: true }),
  );
  expect(await pastsOf(database, anna)).toMatchObject([
    { pairId: pair, isCommon: true },
    { pairId: old, isCommon: false },
  ]);
  expect(await pastsOf(database, boris)).toMatchObject([
    { pairId: pair },
    { pairId: home, holdsCopies: false },
  ]);
  expect(await pastsOf(database, gleb)).toEqual([]);
});

test('what a guest has said to one who is still silent is at home from now on', async () => {
  await update(
    ['023', '024'],
    ...people(anna, boris),
    ...pairs(pair, home),
    row('pair_revisions', { pair_id: pair, revision: 8 }),
    ...[member('me', anna), member('partner', boris), aside(home, boris)],
    state(pair, { me_id: anna, partner_id: boris, lived_by: 'partner', met_at: 7 }),
    state(old, { pair_id: pair, partner_id: boris }),
    state(home, { me_id: boris }),
    row('messages', { state_id: old, position: 1, content: 'Ау', written: 8, touched: 8 }),
    ['ALTER TABLE messages DROP COLUMN said_to'],
  );
  expect(await pastBefore(database, boris, 7)).toMatchObject({ pairId: old, slot: 'partner' });
  expect(await database.query('SELECT said_to FROM messages')).toEqual([{ said_to: anna }]);
});

test('who has met a stranger doesn’t leave everything to them', async () => {
  const services = () => ({ database, now: Date.now, settings: {}, log: () => {} }) as unknown as Services;
  for (const [sql, values] of people(anna, boris)) await database.query(sql, values);
  for (const each of [anna, boris]) await ensurePair(services(), database, each);
  const turn = (await readPair(services(), anna)).turn as PairTurn;
  const { pairId } = turn.membership;
  const planned = await planChange(services(), turn, (before) => ({
    ...before,
    togetherSince: '2020-02-02',
  }));
  await storeChange(services(), turn, planned);
  const invitation = { code: 'AAAAAA', pair_id: pairId, invited_by: anna, expires_at: Date.now() + 60_000 };
  await database.query(...row('invitations', invitation));
  await joinPair(services(), boris, { code: 'AAAAAA', pairId, invitedBy: anna });

  await update(
    ['022', '023', '024'],
    ["UPDATE pair_states SET lived_by = 'partner', had_visitor = true WHERE lived_by IS NOT NULL"],
    ['ALTER TABLE messages DROP COLUMN said_to'],
  );
  const met = (await readPair(services(), anna)).turn as PairTurn;
  expect(met.membership).toMatchObject({ doneBy: null, partner: { id: boris } });
  await database.transaction((db) => leavePair(services(), db, met, crypto.randomUUID()));
  expect((await readPair(services(), anna)).turn?.stored.state.togetherSince).toBe('2020-02-02');
});
