/*
 * Sends people through chatting, leaving, deleting and meeting again, then looks where no phone
 * can: into the tables, the list of paths given to the storage, and the log. One set of functions
 * and one database serve the whole run, so rows of earlier tests are still there, and a test
 * searches for words or people of its own. The clock and the storage are replaced once at the
 * start. Tests steer them by `ahead` and `storageFails`, which go back to normal before each test.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { clockWork } from '@/server/functions/clockWork';
import { longField } from '@/server/functions/pairs/state/longFields';
import type { Database } from '@/server/functions/services';
import { type Functions, openFunctions } from '@/server/testing/openFunctions';
import { live } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';

/**
 * What is left in the database and in the storage of things that people have deleted or hidden. No phone shows that.
 */

const HOUR = 3_600_000;
let functions: Functions;
/**
 * Milliseconds by which the server's clock runs ahead of the real one. `plan` below calls
 * `Date.now()` directly and so doesn't notice it.
 */
let ahead = 0;
/**
 * Paths in the order in which the storage has removed them. A path that is removed twice stands
 * here twice.
 */
const removed: string[] = [];
let storageFails = false;

beforeAll(async () => {
  functions = await openFunctions();
  const { services } = functions;
  services.now = () => Date.now() + ahead;
  services.media.remove = async (paths) => {
    // Thrown before the paths are noted, so `removed` holds nothing of a failed call.
    if (storageFails) throw new Error('The storage is out of reach');
    removed.push(...paths);
  };
});
beforeEach(() => {
  ahead = 0;
  storageFails = false;
  functions.log.length = 0;
  // Emptied in place, because the replaced `media.remove` pushes into this very array.
  removed.length = 0;
});
afterAll(() => functions.close());

/** How many rows of messages and records contain this text. */
async function traces(text: string): Promise<number> {
  // ILIKE ignores case, so 'кольцо' finds the title 'Кольцо для Анны'. UNION ALL is needed for
  // counting: a plain UNION would fold the equal rows of 1 into a single one.
  const rows = await functions.database.query(
    `SELECT 1 FROM messages WHERE concat(content, words) ILIKE $1
     UNION ALL SELECT 1 FROM state_fields WHERE content ILIKE $1`,
    [`%${text}%`],
  );
  return rows.length;
}

test('of what is deleted, or planned in secret, no word stays with the partner', async () => {
  const [anna, boris] = await functions.newPair();
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'm', text: 'Мой пароль 1234' }) });
  expect(await traces('пароль')).toBe(1);
  await anna.send({ type: 'MESSAGE_DELETE', id: 'm' });
  expect(await traces('пароль')).toBe(0);

  const event = { id: 'ring', title: 'Кольцо для Анны', date: '', isoDate: '2036-05-01' } as const;
  await boris.send({ type: 'EVENT_SAVE', event: { ...event, visibility: 'private' } });
  // This plan isn't private. It is the counterpart that has to outlast both his leaving and his
  // deletion.
  await boris.send({ type: 'EVENT_SAVE', event: { ...event, id: 'dinner', title: 'Ужин' } });
  for (const id of ['ring', 'dinner']) await boris.send({ type: 'EVENT_PREVIEW', id });
  // At least two rows: the plan among his events, and the preview of its reminder in the dialogue.
  expect(await traces('кольцо')).toBeGreaterThan(1);
  await boris.act('leave');
  // Only the plan itself is left, which has gone along with him. The reminder in Anna's dialogue is deleted.
  expect(await traces('кольцо')).toBe(1);
  await boris.act('delete');
  expect(await traces('кольцо')).toBe(0);
  expect((await anna.state()).sharedEvents.map(({ title }) => title)).toEqual(['Ужин']);
  expect(functions.log).toEqual([]);
});

test('files of a deleted account are removed however often it takes, and none that somebody still has', async () => {
  const [anna, boris] = await functions.newPair();
  const upload = async (): Promise<string> =>
    (await boris.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' })).uri;
  // `seen` is uploaded but never put into a message or note, while `taken` goes into both. So the
  // first is lost with Boris, and the second is still shown by Anna's note.
  const [seen, taken] = [await upload(), await upload()];
  // `media` and the storage know a file by its bare path, without the prefix that texts carry.
  const pathOf = (uri: string) => uri.replace('brenta-file:remote/', '');
  await boris.send({ type: 'MESSAGE', message: chatMessage({ from: 'partner', imageUri: taken }) });
  const note: Note = {
    id: 'n',
    title: 'Моё',
    text: '',
    color: '',
    visibility: 'private',
    document: [{ id: 'i', type: 'image', caption: '', uri: taken }],
  };
  // The private note goes along with Anna when she leaves, and with it a picture that belongs to
  // Boris.
  await anna.send({ type: 'NOTE_SAVE', note });
  await live(anna, boris);
  await anna.act('leave');

  storageFails = true;
  // The account is already deleted when the storage fails, because files are removed after the
  // transaction. The error carries the request, so that the very same one can be sent again.
  const failed = await boris.act('delete').catch((error) => error);
  expect(failed.message).toBe('500 SERVER_ERROR');
  expect(removed).toEqual([]);
  // A repeated request tries the noted files again instead of reporting success while they are
  // still in the storage.
  await expect(boris.call('account_action', failed.request)).rejects.toThrow('500');
  storageFails = false;
  expect(await boris.call('account_action', failed.request)).toEqual({});
  expect(removed).toEqual([pathOf(seen)]);

  // Anna doesn't ask again. `clockWork` removes the file later.
  storageFails = true;
  // With Anna goes the last state that shows `taken`. Its owner is gone already, so it is found
  // through the pairs that are lost with her.
  await expect(anna.act('delete')).rejects.toThrow('500');
  storageFails = false;
  await clockWork(functions.services);
  // The second run must add nothing: after a removal, `due_at` is moved to `open_until`, which is
  // still about two hours away.
  await clockWork(functions.services);
  expect(removed).toEqual([pathOf(seen), pathOf(taken)]);

  // A phone may still have uploaded to these addresses, so the files are removed once more when the addresses have
  // closed.
  ahead = 3 * HOUR;
  // Three hours are past the two of `UPLOAD_LIFETIME`. This run removes both files again and
  // deletes their rows, so the next run finds none.
  await clockWork(functions.services);
  await clockWork(functions.services);
  // The first two entries are from before. Both files now come in one batch without a fixed order,
  // hence the sorting.
  expect(removed.slice(2).sort()).toEqual([pathOf(seen), pathOf(taken)].sort());
});

test.each([
  ['stays with a partner who has it among the moments', true],
  ['is gone with an account that has only met somebody', false],
])('a photo that was sent alone %s', async (_, areCouple) => {
  const [anna, boris] = [await functions.come('Анна'), await functions.come('Борис')];
  const { uri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  // Sent before the two meet, so it lies in Anna's own dialogue at first.
  await anna.send({ type: 'MESSAGE', message: chatMessage({ text: '', imageUri: uri }) });
  await anna.call('invite_accept', await boris.call('invite_create'));
  if (areCouple) await live(anna, boris);
  await anna.act('delete');
  expect((await boris.state()).memories).toHaveLength(areCouple ? 1 : 0);
  expect(removed).toHaveLength(areCouple ? 0 : 1);
});

test('whoever brings a full wish board can come, the first time and again', async () => {
  const usual = longField.from;
  // A low limit makes even the small fields of this test count as long ones. The setting is shared
  // by the whole module, so it is put back at the end.
  longField.from = 60;
  const [anna, boris] = [await functions.come('Анна'), await functions.come('Борис')];
  // Each request comes to an instance that remembers nothing of the two, and reads long fields only when it needs them.
  const anew = () => functions.personOf(boris.id, { database: { ...functions.database } });
  for (const [name, count] of [
    ['Море', 1],
    ['Горы', 2],
  ] as const) {
    const { uri: imageUri } = await anew().call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
    const wish = { id: name, title: name, subtitle: '', category: '', done: false, imageUri };
    await anew().send({ type: 'WISH_SAVE', wish });
    await anew().send({ type: 'WISH_BOARD_ADD', wishIds: [name] });
    await anew().call('invite_accept', await anna.call('invite_create'));
    // Anna's board has 1 wish after the first round and 2 after the second. Coming back must
    // neither replace 'Море' nor add it twice.
    expect((await anna.state()).wishBoard).toHaveLength(count);
    await live(anna, boris);
    await anew().act('leave');
  }
  longField.from = usual;
});

test('leaving reads the games that it has to end, and logs no failure', async () => {
  const usual = longField.from;
  longField.from = 60;
  const [anna, boris] = await functions.newPair();
  await live(anna, boris);
  await anna.send({
    type: 'TABLE_GAME_START',
    id: 'match',
    gameId: 'tic-tac-toe',
    wager: 'Какао',
    mode: 'two-devices',
  });
  // The request comes to an instance that remembers nothing of the pair.
  await functions.personOf(boris.id, { database: { ...functions.database } }).act('leave');
  longField.from = usual;
  // The game was never finished, so 'closed' can only come from Boris's leaving, which had to load
  // the games first.
  expect((await anna.state()).tableGames.map(({ status }) => status)).toEqual(['closed']);
  expect(functions.log).toEqual([]);
});

/**
 * Chosen by its properties, so that the test doesn't depend on one entry of the catalogue.
 */
const material = catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '';
/**
 * The reminder comes an hour before the date unless `wait` says otherwise: 3 hours give a date at
 * 3 and a reminder at 2.
 */
const plan = (id: string, hours: number, wait = hours - 1): StoreAction => ({
  type: 'DATE_SURPRISE_CREATE',
  id,
  materialId: material,
  scheduledAt: Date.now() + hours * HOUR,
  remindAt: Date.now() + wait * HOUR,
  leadMinutes: 60,
  preparation: '',
  timezone: 'Europe/Moscow',
});
const invitationsIn = ({ messages }: PairState) =>
  messages.filter(({ text }) => text.startsWith('Приглашаю на тайное свидание')).length;

test('a secret date reaches only a partner who is there, and only before the date', async () => {
  const [anna, boris] = await functions.newPair();
  await anna.send(plan('for Boris', 3));
  await boris.act('leave');
  // Between the reminder at 2 hours and the date at 3: the invitation is due, but Boris has gone.
  ahead = 2.5 * HOUR;
  await clockWork(functions.services);
  const alone = await anna.state();
  expect(invitationsIn(alone)).toBe(0);

  // Vera plans two secret dates before she has a partner. The one whose time has not passed comes along to Anna.
  ahead = 0;
  const vera = await functions.come('Вера');
  await vera.send(plan('late', 3));
  await vera.send(plan('in time', 8));
  // 'late' was at 3 hours and is over. 'in time' has its reminder at 7, so Anna must not see an
  // invitation yet.
  ahead = 4 * HOUR;
  await clockWork(functions.services);
  await vera.call('invite_accept', await anna.call('invite_create'));
  expect(invitationsIn(await anna.state())).toBe(0);
  ahead = 7.5 * HOUR;
  // Past 7 and before 8. `clockWork` isn't run again, so reading the state has to be enough to
  // bring the invitation.
  expect(invitationsIn(await anna.state())).toBe(1);
  expect((await vera.state()).dateSurprises.map(({ id }) => id)).toEqual(['in time']);
});

test('a database that was brought back from an older copy is read anew', async () => {
  const [anna] = await functions.newPair();
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'm', text: 'Раз' }) });
  // Puts the counter far behind the revision that the running instance has already seen. Whoever
  // waits for a higher number would miss the change.
  await functions.database.query('UPDATE pair_revisions SET revision = revision - 100000');
  expect((await anna.state()).messages.map(({ text }) => text)).toEqual(['Раз']);
});

test('who acts at the moment at which another phone deletes the account learns that it is gone', async () => {
  const anna = await functions.come('Анна');
  const { database } = functions;
  // Wraps the write of `slower` alone. The deletion inside goes through `anna`, whose database
  // isn't wrapped, and so doesn't end up here again.
  const atOnce: Database['atOnce'] = async (statements) => {
    // The deletion is done on another instance, right before this one writes the message.
    await anna.act('delete');
    return database.atOnce(statements);
  };
  const slower = functions.personOf(anna.id, { database: { ...database, atOnce } });
  const message = chatMessage({ id: 'm', text: 'Привет' });
  await expect(slower.send({ type: 'MESSAGE', message })).rejects.toThrow('401 ACCOUNT_GONE');
  // Losing this race is an expected answer to the phone and not a failure of the server.
  expect(functions.log).toEqual([]);
});
