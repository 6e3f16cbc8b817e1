/*
 * Writes rows into a fresh database the way older versions left them, has the migrations run over
 * them again, and checks which pair and state each person ends up with. `update` does the first
 * two steps: it takes back the later columns and the notes of finished migrations, then closes and
 * reopens the same folder. The results are read through `homesOf` and `pairsOfTwo`, or straight
 * from the tables. The last group works without `update`: it plays the meetings on running
 * functions and alters single rows by hand.
 */
import { join } from 'node:path';
import type { Statement } from '@/server/functions/services';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { type Functions, openFunctions } from '@/server/testing/openFunctions';
import { live } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';
import { homesOf, pairsOfTwo } from './places';

/** What an update makes of people who have met, parted or talked to themselves under an earlier version. */

let folder: string;
/**
 * `update` replaces this connection, so it has to be read anew after each update and not kept in
 * another variable.
 */
let database: OpenDatabase;
beforeEach(async () => {
  // A folder on disk, because the rows have to outlive the closing inside `update`.
  folder = join(await newDataFolder(), 'database');
  database = await openDatabase(folder);
});
afterEach(() => database.close());

/**
 * A well-formed UUID that differs in its first digit only, so ids sort by that digit.
 */
const id = (digit: string) => `${digit}0000000-0000-4000-8000-000000000000`;
const [anna, boris, gleb] = [id('a'), id('b'), id('c')];
/**
 * In ascending order, on which the checks with ORDER BY rely: rows of `pair` come before those of
 * `home`.
 */
const [pair, old, home] = [id('1'), id('2'), id('3')];

/**
 * Builds an insert from an object. With the keys `id` and `email` it gives `(id,email) VALUES
 * ($1,$2)`, as an array in a template is joined by commas. Table and column names go in unescaped,
 * so they have to be plain names from this test.
 */
const row = (table: string, values: object): Statement => {
  const places = Object.keys(values).map((_, place) => `$${place + 1}`);
  return [`INSERT INTO ${table} (${Object.keys(values)}) VALUES (${places})`, Object.values(values)];
};
/**
 * The id serves as the email too, so no two people share one.
 */
const people = (...ids: string[]) =>
  ids.map((each) => row('users', { id: each, email: each, created_at: 0 }));
const pairs = (...ids: string[]) =>
  ids.map((each) => row('pairs', { id: each, state_id: each, created_at: 5 }));
/**
 * Membership is always in `pair`. Whoever has no such row is in no pair at the moment.
 */
const member = (slot: string, userId: string) =>
  row('pair_members', { pair_id: pair, slot, user_id: userId });
/**
 * A pair that waits for this person while they are elsewhere or alone.
 */
const aside = (pairId: string, userId: string) =>
  row('pairs_put_aside', { pair_id: pairId, user_id: userId, slot: 'me', put_aside_at: 7 });
/** A state with the same id as its pair, unless `values` has another `pair_id`. */
const state = (stateId: string, values: object) =>
  row('pair_states', { id: stateId, pair_id: stateId, dialogue_revision: 0, layout: 1, ...values });

/** Since these migrations, each thing is in one pair only. */
const ONCE = ['025', '026', '027'];

/**
 * Writes rows as the version before these migrations has left them, and runs the migrations. Those in `ONCE` always come
 * after them.
 */
async function update(numbers: string[], ...left: Statement[]) {
  // One after the other, so a row may refer to those written before it.
  for (const [sql, values] of left) await database.query(sql, values);
  // The rows were written into the newest layout. Without these columns, any `stage` that a test
  // reads afterwards must come from the migrations and not from a default.
  await database.query(
    'ALTER TABLE pair_states DROP COLUMN stage, DROP COLUMN first_met, DROP COLUMN hosts_until, DROP COLUMN last_met, DROP COLUMN last_parted',
  );
  // A migration whose note is missing runs again at the next opening. `update(['007'])` repeats
  // 007, 025, 026 and 027, while those between stay noted as done and are skipped.
  await database.query('DELETE FROM migrations WHERE left(name, 3) = ANY($1::text[])', [
    [...numbers, ...ONCE],
  ]);
  await database.close();
  // Opening is what runs the migrations.
  database = await openDatabase(folder);
}

test('what was kept inside one pair is found where it belongs', async () => {
  // Both states lie in one pair, as they did before each got its own. The pair points to `home`,
  // the one with Gleb. `files_to_remove` is dropped because it doesn't belong to that older
  // layout.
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
  expect(await homesOf(database, anna)).toMatchObject([{ pairId: old, stateId: old, slot: 'me' }]);
  expect(await homesOf(database, boris)).toEqual([]);
  // The current state stays in its pair, although the two ids differ. The waiting one is split off
  // into a pair named after itself.
  expect(await homesOf(database, gleb, pair)).toMatchObject([
    { pairId: pair, stateId: home, slot: 'partner' },
  ]);
  // The new pair takes over the revision of the one it came from and doesn't start from nothing.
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
  // `lived_by` names just one of them here, and still the past is common to both: this older
  // layout couldn't tell who had been silent.
  expect(await pairsOfTwo(database, anna, boris)).toMatchObject([{ pairId: pair }]);
  // `toMatchObject` compares arrays by length and order as well, so a third home or a swapped one
  // would fail.
  expect(await homesOf(database, boris, pair)).toMatchObject([
    { pairId: pair, stage: 'common' },
    { pairId: home, stage: 'closed' },
  ]);
});

test('what somebody had said to one who was silent is theirs from now on', async () => {
  // `lived_by` names a slot, not a person. Anna is 'me' in `pair` but 'partner' in `old`, so both
  // times the words are hers.
  await update(
    ['022'],
    ...people(anna, boris, gleb),
    ...pairs(pair, old, home),
    ...[member('me', anna), member('partner', boris), aside(home, boris)],
    state(home, { me_id: boris }),
    state(pair, { me_id: anna, partner_id: boris, lived_by: 'me', had_visitor: true }),
    state(old, { me_id: gleb, partner_id: anna, lived_by: 'partner', had_visitor: true }),
  );
  expect(await homesOf(database, anna, pair)).toMatchObject([
    { pairId: pair, stage: 'common' },
    { pairId: old, stage: 'closed' },
  ]);
  expect(await homesOf(database, boris, pair)).toMatchObject([{ pairId: pair }, { pairId: home }]);
  // Gleb said nothing in `old`, so nothing of it waits for him, even though he holds the slot 'me'
  // there.
  expect(await homesOf(database, gleb)).toEqual([]);
});

test('two who have only just met go on as they are, and have everything once', async () => {
  // The content is the same each time, so the notes in `pair` and in `home` are copies of each
  // other.
  const field = (stateId: string, name: string) =>
    row('state_fields', { state_id: stateId, field: name, content: '[{"id":"boat"}]', written: 8 });
  // `to` is the person a message was meant for, or null when the row names nobody.
  const said = (stateId: string, position: number, content: string, to: string | null) =>
    row('messages', { state_id: stateId, position, content, written: 8, touched: 8, said_to: to });
  await update(
    [],
    ...people(anna, boris),
    ...pairs(pair, home),
    ...[member('me', anna), member('partner', boris), aside(home, boris)],
    // What Anna has had before is a second state of the pair. Boris has all that he has done at home as well.
    state(pair, { me_id: anna, partner_id: boris, lived_by: 'partner', met_at: 7, had_visitor: true }),
    state(old, { pair_id: pair, me_id: anna }),
    state(home, { me_id: boris }),
    ...[field(pair, 'notes'), field(home, 'notes'), field(home, 'scenarioSessions')],
    ...[said(pair, 1, 'Привет', null), said(home, 1, 'Купить хлеб', null), said(home, 2, 'Привет', anna)],
  );
  // `lived_by` becomes the stage here: Boris alone has spoken, so the two don't have a common past
  // yet.
  expect(await pairsOfTwo(database, anna, boris)).toMatchObject([{ pairId: pair, stage: 'partner' }]);
  // His answers to her questions are there, too. So the next one doesn't get in.
  expect(await homesOf(database, boris)).toMatchObject([{ pairId: home, stage: 'closed' }]);
  // Anna's second state was empty and is gone.
  expect(await database.query('SELECT id FROM pair_states ORDER BY id')).toEqual([
    { id: pair },
    { id: home },
  ]);
  const lists = 'SELECT state_id, field FROM state_fields ORDER BY state_id, field';
  // Of the doubled notes, the copy in the pair stays. The sessions were at Boris's home only and
  // must not vanish with the cleaning up.
  expect(await database.query(lists)).toEqual([
    { state_id: pair, field: 'notes' },
    { state_id: home, field: 'scenarioSessions' },
  ]);
  const words = 'SELECT state_id, content FROM messages ORDER BY state_id';
  // 'Привет' was said to Anna, so it stays in the pair and leaves his home. 'Купить хлеб' was
  // meant for nobody and remains his.
  expect(await database.query(words)).toEqual([
    { state_id: pair, content: 'Привет' },
    { state_id: home, content: 'Купить хлеб' },
  ]);
});

test.each([
  ['one who has gone is the pair of the two', boris, { stage: 'me', partner: boris }],
  ['several people stays its author’s alone', gleb, { stage: 'closed', partner: null }],
])('a dialogue with words for %s', async (_, other, expected) => {
  // The first message is always to Boris, the second to `other`. With Boris again there is one
  // addressee, and the dialogue is a pair with him. With Gleb there are two, so it can belong to
  // no pair of two.
  const said = (position: number, to: string) =>
    row('messages', { state_id: home, position, content: 'Ау', written: 8, touched: 8, said_to: to });
  await update(
    [],
    ...people(anna, boris, gleb),
    ...[...pairs(home), aside(home, anna)],
    state(home, { me_id: anna, partner_id: boris, lived_by: 'me', had_visitor: true }),
    ...[said(1, boris), said(2, other)],
  );
  // The empty defaults turn a missing row into undefined values, so the comparison below fails
  // readably instead of the destructuring throwing.
  const [{ stage } = {}] = await homesOf(database, anna);
  const [{ partner } = {}] = await database.query<{ partner: string }>(
    'SELECT partner_id AS partner FROM pair_states',
  );
  expect({ stage, partner }).toEqual(expected);
});

describe('with years that wait, and somebody new at the update', () => {
  // One database for the whole group. Inside it, `anna`, `boris` and `gleb` are people who can
  // act, and hide the ids of the same names above.
  let functions: Functions;
  beforeAll(async () => {
    functions = await openFunctions();
  });
  afterAll(() => functions.close());

  /** Anna has years with Boris, and now Gleb comes. */
  async function meet(...madeBefore: StoreAction[]) {
    const [anna, boris] = await functions.newPair();
    const gleb = await functions.come('Глеб');
    await live(anna, boris);
    for (const action of madeBefore) await anna.send(action);
    await boris.act('leave');
    const { database } = functions;
    // Read after Boris has left and before Gleb comes, so it holds the private entries at the
    // place from which the meeting will move them.
    const lists = await database.query<{ id: string; field: string; content: string }>(
      "SELECT state_id AS id, field, content FROM state_fields WHERE field IN ('notes', 'sharedEvents')",
    );
    // The inner call runs first: Gleb needs Anna's invitation before he can accept it.
    await gleb.call('invite_accept', await anna.call('invite_create'));
    /** Earlier versions have copied what is private, and not moved it. */
    const bringCopiesBack = async () => {
      // Rows are only updated, never added. Afterwards an entry with the same id stands both in
      // the waiting state and in the new pair.
      for (const { id, field, content } of lists) {
        const set = 'UPDATE state_fields SET content = $3 WHERE state_id = $1 AND field = $2';
        await database.query(set, [id, field, content]);
      }
    };
    return { anna, gleb, bringCopiesBack };
  }

  test('the years are there again when that one goes without a word', async () => {
    const { anna, gleb } = await meet({ type: 'MESSAGE', message: chatMessage({ text: 'Наши годы' }) });
    // Has to be read while Gleb is there, since it gives the pair that Anna is in now.
    const { pair } = await anna.call('bootstrap');
    // Earlier versions have made the pair a moment after the meeting.
    await functions.database.query('UPDATE pairs SET created_at = created_at + 3 WHERE id = $1', [pair.id]);
    // Neither has said anything since the meeting, so the two part as if they had never met, and
    // Anna is back where she was.
    await gleb.act('leave');
    expect((await anna.state()).messages.map(({ text }) => text)).toEqual(['Наши годы']);
  });

  test('each private entry is there once, as it was last', async () => {
    // The ids are the same at each call, so a second call changes the note and the event instead
    // of adding others.
    const write = (title: string): StoreAction[] => [
      { type: 'NOTE_SAVE', note: { id: 'n', title, text: '', color: '', visibility: 'private' } },
      {
        type: 'EVENT_SAVE',
        event: { id: 'e', title, date: '', isoDate: '2036-05-01', visibility: 'private' },
      },
    ];
    const { anna, gleb, bringCopiesBack } = await meet(...write('Врач'));
    await bringCopiesBack();
    // Changes the entries in the pair with Gleb, while the copies brought back still say 'Врач'.
    for (const action of write('Врач в среду')) await anna.send(action);
    await gleb.act('leave');
    const { notes, sharedEvents } = await anna.state();
    const titles = [...notes, ...sharedEvents].map(({ title }) => title);
    // One title from the note and one from the event. Four would mean that the old copies were
    // added, and 'Врач' that they had won over the later change.
    expect(titles).toEqual(['Врач в среду', 'Врач в среду']);
  });
});
