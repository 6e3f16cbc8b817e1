import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withTimeZone } from '@/domain/base/localTime';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { type Membership, readAccount } from '@/server/functions/accounts';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Services } from '@/server/functions/services';
import { snapshot } from '@/server/functions/snapshot';
import { jsonOf } from '@/server/functions/storedJson';
import { type OpenDatabase, openDatabase } from '@/server/local/database';
import { openEmbedded } from '@/server/local/embeddedDatabase';
import { newDataFolder } from '@/server/testing/newDataFolder';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { type Draw, drawFrom } from '@/store/testing/chances';
import { livedInState } from '@/store/testing/livedInState';
import { actionKinds, possibleAction } from '@/store/testing/possibleActions';
import { perspectiveOf, planChange, storeChange, withPair } from './changePair';
import { completeAction } from './incomingAction';
import { ensurePair } from './people/slots';
import { layout, portion } from './state/carryOver';
import { Dialogue, newDialogue } from './state/dialogue';
import { doDueWork } from './state/dueWork';
import { isApart } from './state/gameDetails';
import { isHole, longField, type Summary } from './state/longFields';
import { newest } from './state/messageRows';
import { partSize } from './state/parts';
import { type SharedState, sharedOf, stateFor } from './state/sharedState';
import { loadState, readMore, type StoredState } from './state/stateStore';
import { hashOf } from './state/tags';

/**
 * An instance reads only a part of a pair's state. Whatever happens, that must come to what it would come to on the
 * whole: several instances act on one database, and one whole state in memory tells what has to be there.
 */

/** `ACTIONS=20000 npx jest partialState` tries longer. */
const ACTIONS = Number(process.env.ACTIONS ?? 250);
const DAY = 86_400_000;
const begin = new Date(2026, 4, 10, 12).getTime();
let now = begin;

const usual = { ...longField, ...newest, ...partSize, portion: portion.count };
let folder: string;
let database: OpenDatabase;
beforeAll(async () => {
  folder = await newDataFolder();
  database = await openDatabase(join(folder, 'database'), process.env.DATABASE_URL);
});
beforeEach(() => {
  now = begin;
  jest.spyOn(Date, 'now').mockImplementation(() => now);
});
afterEach(() => {
  jest.restoreAllMocks();
  longField.from = usual.from;
  Object.assign(newest, { count: usual.count, bytes: usual.bytes });
  partSize.full = usual.full;
});
afterAll(async () => {
  await database.close();
  rmSync(folder, { recursive: true });
});

/** Each has a memory of its own. */
const newInstance = (): Services =>
  ({
    database: { ...database } as Database,
    media: { address: (path: string) => `https://example.com/${path}` },
    now: () => now,
    push: async () => {},
    log: (text: string) => {
      throw new Error(text);
    },
    settings: { aiSelections: true, trials: true },
  }) as unknown as Services;

type Pair = { ids: Record<Person, string>; stateId: string };

async function newPair(state: PairState): Promise<Pair> {
  const first = newInstance();
  const ids = { me: crypto.randomUUID(), partner: crypto.randomUUID() };
  for (const id of Object.values(ids)) {
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]);
    const profile = { nickname: id.slice(0, 4), timezone: 'Europe/Moscow', birthday: '1990-02-03' };
    await database.query('UPDATE profiles SET content = $2 WHERE user_id = $1', [
      id,
      JSON.stringify(profile),
    ]);
  }
  await database.transaction((db) => ensurePair(first, db, ids.me));
  const { membership } = await readAccount(database, ids.me, now);
  await database.query("INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, 'partner', $2)", [
    membership?.pairId,
    ids.partner,
  ]);
  await change(first, ids.me, (current) => ({ ...current, ...state }));
  return { ids, stateId: membership?.stateId ?? '' };
}

/** Answers the revision that it has made, or that it has left as it was. */
const change = (
  services: Services,
  userId: string,
  reduce: (state: PairState, stored: StoredState) => PairState,
): Promise<{ revision: number; changed: boolean }> =>
  withPair(services, userId, async (_, turn) => {
    if (!turn) throw new Error('There is no pair');
    const planned = await planChange(services, turn, (state) => reduce(state, turn.stored));
    const after = await storeChange(services, turn, planned);
    return { revision: after.membership.revision, changed: after !== turn };
  });

const json = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

/** All that lies in the database, read as plainly as can be. */
async function storedIn(stateId: string) {
  const fieldRows = await database.query<{ field: string; part: string; content: string; summary: string }>(
    'SELECT field, part, content, summary FROM state_fields WHERE state_id = $1',
    [stateId],
  );
  const contents = new Map(fieldRows.map(({ field, part, content }) => [`${field} ${part}`, content]));
  const fields = fieldRows.flatMap(({ field, part, content, summary }) => {
    if (part || (!summary && !content)) return [];
    const { isList = true, parts = [] }: Partial<Summary> = JSON.parse(summary ?? '{}');
    const text = parts.map(([key]) => contents.get(`${field} ${key}`)).join();
    const value = JSON.parse(summary ? (isList ? `[${text}]` : `{${text}}`) : content);
    if (!field.endsWith('Games') || field === 'customGames' || field === 'completedGames')
      return [[field, value]];
    const games = (value as { id: string }[]).map((game) => {
      const isApart = Object.values(game).some((each) => Object(each).apart);
      return isApart
        ? { ...game, ...JSON.parse(contents.get(`${field} game ${hashOf(game.id)}`) ?? '') }
        : game;
    });
    return [[field, games]];
  });
  const rows = await database.query<{ content: string; seen_by_me: string; seen_by_partner: string }>(
    "SELECT * FROM messages WHERE state_id = $1 AND content <> '' ORDER BY position",
    [stateId],
  );
  const messages: ChatMessage[] = rows.map(({ content }) => JSON.parse(content));
  return {
    ...Object.fromEntries(fields),
    messages,
    seen: rows.map((row) => [row.seen_by_me, row.seen_by_partner]),
  };
}

function expected({ chatRead, ...state }: SharedState) {
  const seen = state.messages.map(({ id }) => [chatRead.me[id] ?? null, chatRead.partner[id] ?? null]);
  return json({ ...state, seen });
}

async function wholeCopy(stateId: string): Promise<StoredState> {
  const stored = (await loadState(database, stateId)) as StoredState;
  await readMore(database, stored, { dialogue: true });
  const fields = Object.entries(stored.state).flatMap(([field, value]) => (isHole(value) ? [field] : []));
  await readMore(database, stored, { fields });
  const games = [...stored.state.tableGames, ...stored.state.guessGames].filter(isApart);
  await readMore(database, stored, { games: games.map(({ id }) => id) });
  return stored;
}

function randomAction(state: PairState, draw: Draw): StoreAction {
  for (;;) {
    const type = draw.one(draw.one(actionKinds) ?? []);
    const action = type && possibleAction(type, { state, draw, now });
    if (action && type !== 'HYDRATE' && type !== 'RESET' && type !== 'PERSON') return json(action);
  }
}

/** What the server refuses leaves the state as it is. */
function carriedOut(state: PairState, dialogue: Dialogue, action: StoreAction): PairState {
  try {
    return reducer(state, completeAction(state, dialogue, action));
  } catch (error) {
    if (error instanceof Refusal) return state;
    throw error;
  }
}

/** What a phone may ask for, with what it says that it has. */
function randomRequest({ messages }: SharedState, draw: Draw): Record<string, unknown> {
  const anchor = draw.one(messages)?.id;
  const chatScope = draw.one<object>([
    {},
    {},
    { anchor },
    { anchor, direction: 'older' },
    { anchor, direction: 'newer' },
    { query: 'ужин' },
    { query: 'да', anchor, direction: 'older' },
  ]);
  const ids = messages.map(({ id }) => id);
  const chatHistoryIds = [...ids.slice(-draw.whole(80)), draw.one(ids), 'gone'];
  const known = messages.length > 0 ? now - draw.whole(40) * DAY : 0;
  return { chatScope, chatHistoryIds, sectionTags: { chatPage: `${known}.` } };
}

/** Lets several instances act on a pair, and compares with the whole state in memory what has become of it. */
async function actAtRandom(seed: string, actions: number, pair?: Pair) {
  const draw = drawFrom(seed);
  const { ids, stateId } = pair ?? (await newPair(livedInState(begin)));
  longField.from = 60;
  Object.assign(newest, { count: 5, bytes: 1500 });
  partSize.full = 300;
  let instances = [newInstance(), newInstance(), newInstance()];
  let state = (await wholeCopy(stateId)).state;
  const log: string[] = [];

  const onTheWhole = async (slot: Person, reduce: (current: PairState) => PairState) => {
    const { membership, ...account } = await readAccount(database, ids[slot], now);
    if (!membership) throw new Error('There is no pair');
    const perspective = perspectiveOf(newInstance(), { account: { membership, ...account }, membership });
    withTimeZone(account.profile.timezone, () => {
      const current = stateFor(state, perspective);
      const next = reduce(current);
      if (next !== current) state = sharedOf(state, next);
    });
    // A message that comes again after it was deleted hasn't been seen.
    const left = new Set(state.messages.map(({ id }) => id));
    const kept = (marks: ReadMarks) =>
      Object.fromEntries(Object.entries(marks).filter(([id]) => left.has(id)));
    state = { ...state, chatRead: { me: kept(state.chatRead.me), partner: kept(state.chatRead.partner) } };
  };

  const compare = async () => {
    expect(await storedIn(stateId)).toEqual(expected(state));
    // Two answers to the same request: one instance has all that there is, the other what it needs.
    const slot = draw.one(['me', 'partner'] as const) ?? 'me';
    const request = randomRequest(state, draw);
    const answers = [loadState(database, stateId), wholeCopy(stateId)].map(async (copy) => {
      const stored = (await copy) as StoredState;
      const account = await readAccount(database, ids[slot], now);
      const turn = { account, membership: account.membership as Membership, stored, afterwards: [] };
      return JSON.parse(jsonOf(await snapshot(newInstance(), account, turn, request)).join(''));
    });
    const [partial, whole] = await Promise.all(answers);
    expect(partial).toEqual(whole);
  };

  for (let round = 1; round <= actions; round += 1) {
    now += draw.chance(0.05) ? draw.whole(40) * DAY : draw.whole(600_000);
    // Instances come and go.
    if (draw.chance(0.1)) instances = instances.toSpliced(draw.whole(3), 1, newInstance());
    // What has fallen due is done before anything else.
    await change(draw.one(instances) as Services, ids.me, (current) => current);
    await onTheWhole('me', (current) => doDueWork(current, now));

    // Sometimes two act at the same moment, and both go by what there was before.
    const slots = draw.one<Person[]>([['me'], ['partner'], ['me', 'partner']]) ?? [];
    const done = await Promise.all(
      slots.map(async (slot) => {
        const seen = stateFor(state, { slot, profiles: {}, aiSelections: true });
        const action = randomAction(seen, draw);
        const outcome = await change(draw.one(instances) as Services, ids[slot], (current, { dialogue }) =>
          carriedOut(current, dialogue, action),
        );
        return { slot, action, ...outcome };
      }),
    );
    // What has changed nothing answers the revision that it has seen.
    done.sort((a, b) => a.revision - b.revision || Number(b.changed) - Number(a.changed));
    for (const { slot, action } of done) {
      // The one may have planned a secret date to which the other is invited at once.
      await onTheWhole('me', (current) => doDueWork(current, now));
      log.push(`${round} ${slot} ${JSON.stringify(action)}`.slice(0, 300));
      await onTheWhole(slot, (current) => carriedOut(current, newDialogue(0), action));
    }
    if (round % 20 > 0 && round < actions) continue;
    await compare().catch((error) => {
      throw new Error(`${error}\nThe last actions of ${seed}:\n${log.slice(-45).join('\n')}`);
    });
  }
}

test.each(['years 1', 'years 2'])(
  'what several instances do with their parts of a state is what the whole would have become (%s)',
  (seed) => actAtRandom(seed, ACTIONS),
);

test('this would show if messages were not looked for where they are', async () => {
  jest.spyOn(Dialogue.prototype, 'needNamed').mockImplementation(() => {});
  await expect(actAtRandom('years 1', ACTIONS)).rejects.toThrow('The last actions');
});

test('a message and its notice read none of the games that a pair has played', async () => {
  longField.from = 60;
  const { ids } = await newPair({ ...livedInState(begin), notificationsEnabled: true });
  const instance = newInstance();
  const message: ChatMessage = { id: 'new', from: 'me', text: 'Привет', time: '12:00' };
  await change(instance, ids.me, (state, { dialogue }) =>
    carriedOut(state, dialogue, { type: 'MESSAGE', message }),
  );
  const { tableGames, guessGames } = await withPair(instance, ids.me, async (_, turn) =>
    Object(turn?.stored.state),
  );
  expect([tableGames, guessGames].map(isHole)).toEqual([true, true]);
});

test('a pair from before a field was added has it as a new pair would', async () => {
  const { ids, stateId } = await newPair(livedInState(begin));
  const added = ['browseHints', 'customGames'];
  await database.query('DELETE FROM state_fields WHERE state_id = $1 AND field = ANY($2::text[])', [
    stateId,
    added,
  ]);
  const instance = newInstance();
  await change(instance, ids.me, (state) => {
    expect([state.browseHints, state.customGames]).toEqual([{ questions: false, activities: false }, []]);
    return reducer(state, { type: 'BROWSE_HINT_SEEN', kind: 'questions' });
  });
  expect(await storedIn(stateId)).toMatchObject({ browseHints: { questions: true, activities: false } });
});

test('a new layout makes anew what stands beside the records', async () => {
  longField.from = 60;
  partSize.full = 300;
  const { ids, stateId } = await newPair(livedInState(begin));
  await change(newInstance(), ids.me, (state) => reducer(state, { type: 'MESSAGE_DELETE', id: 't1' }));
  const stored = () =>
    Promise.all([
      database.query('SELECT * FROM state_fields WHERE state_id = $1 ORDER BY field, part', [stateId]),
      database.query('SELECT * FROM messages WHERE state_id = $1 ORDER BY position', [stateId]),
    ]);
  const before = await stored();
  const deleted = before[1].filter(({ content }) => content === '');
  expect(deleted).toMatchObject([{ words: null, names: null }]);
  await database.query(
    `UPDATE state_fields SET summary = replace(summary, '"asStored":true', '"asStored":false') WHERE state_id = $1`,
    [stateId],
  );
  await database.query(
    "UPDATE messages SET words = 'old', names = '{}', wanted_until = 1 WHERE state_id = $1 AND content <> ''",
    [stateId],
  );
  // A message that our rules fail on. Only this message drops out, and the pair goes on.
  const odd = { position: 1_000_000, content: '{"id":"odd","from":"me","text":5}' };
  await database.query(
    'INSERT INTO messages (state_id, position, content, written, touched) VALUES ($1, $2, $3, 0, 0)',
    [stateId, odd.position, odd.content],
  );
  const carried = async () =>
    (await database.query('SELECT layout, carried_to FROM pair_states WHERE id = $1', [stateId]))[0];
  layout.current += 1;
  portion.count = 4;
  try {
    // An instance that ends in the middle leaves the next one what it has done.
    let portions = 3;
    const transaction: Database['transaction'] = (work) => {
      portions -= 1;
      return portions < 0 ? Promise.reject(new Error('The time is over')) : database.transaction(work);
    };
    await expect(loadState({ ...database, transaction }, stateId)).rejects.toThrow('The time is over');
    expect(await carried()).toEqual({ layout: layout.current - 1, carried_to: expect.any(Number) });
    await loadState(database, stateId);
    const [fields, messages] = await stored();
    const isOdd = ({ part }: Record<string, unknown>) => part === `damaged ${odd.position}`;
    expect([fields.filter((row) => !isOdd(row)), messages]).toEqual(before);
    expect(fields.filter(isOdd)).toMatchObject([{ content: odd.content }]);
  } finally {
    layout.current -= 1;
    portion.count = usual.portion;
  }
  // An instance of an earlier version still writes by its own rules.
  await change(newInstance(), ids.me, (state) => reducer(state, { type: 'MESSAGE_DELETE', id: 't2' }));
  expect(await carried()).toMatchObject({ layout: layout.current });
});

/** Writes a pair as the first version did, into tables as they were then. */
async function writeFirstVersion(folder: string, { ids, stateId }: Pair, { state, dialogue }: StoredState) {
  const { connection, close } = openEmbedded(folder);
  await connection.exec(readFileSync(join(__dirname, '../migrations/001_tables.sql'), 'utf8'));
  await connection.exec(
    "CREATE TABLE migrations (name text PRIMARY KEY); INSERT INTO migrations VALUES ('001_tables.sql')",
  );
  const { messages, chatRead, ...fields } = state;
  const statements: [string, unknown[]][] = [
    ['INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, 0)', [stateId]],
    ['INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [stateId, begin]],
    ['INSERT INTO pair_states (id, pair_id, dialogue_revision) VALUES ($1, $1, $2)', [stateId, begin]],
    ...Object.entries(ids).flatMap(([slot, id]): [string, unknown[]][] => [
      ['INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]],
      ['INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, $2, $3)', [stateId, slot, id]],
    ]),
    ...Object.entries(fields).flatMap(([field, value]): [string, unknown[]][] => {
      const row = [stateId, field, JSON.stringify(value)];
      return value === undefined ? [] : [['INSERT INTO state_fields VALUES ($1, $2, $3)', row]];
    }),
    ...dialogue.lines.map(({ position, written, message }): [string, unknown[]] => {
      const seen = [chatRead.me[message.id] ?? null, chatRead.partner[message.id] ?? null];
      const row = [stateId, position, JSON.stringify(message), written, ...seen];
      return ['INSERT INTO messages VALUES ($1, $2, $3, $4, $5, $6)', row];
    }),
  ];
  for (const [sql, values] of statements) await connection.query(sql, values);
  await close();
}

test('a database of the first version is carried over, also by two instances at once', async () => {
  const pair = await newPair(livedInState(begin));
  const old = await wholeCopy(pair.stateId);
  const another = mkdtempSync(join(tmpdir(), 'brenta-data-'));
  const present = database;
  try {
    await writeFirstVersion(another, pair, old);
    database = await openDatabase(another);
    longField.from = 60;
    Object.assign(newest, { count: 5, bytes: 1500 });
    partSize.full = 300;
    await Promise.all([newInstance(), newInstance()].map((each) => loadState(each.database, pair.stateId)));
    expect(await storedIn(pair.stateId)).toEqual(expected(old.state));
    await actAtRandom('years 3', 100, pair);
  } finally {
    await database.close();
    database = present;
    rmSync(another, { recursive: true });
  }
});
