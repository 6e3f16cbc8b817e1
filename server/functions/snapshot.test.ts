/*
 * Plays whole requests against a started test server, as phones would, and checks what the answers
 * give away or leave out. Store actions and operations go in through one phone, then the state is
 * read back through the same phone or the partner's. Anna and Boris share one server and keep what
 * earlier tests did to them, such as a new nickname. Tests that replace a pair's state make a pair
 * of their own, so the shared one stays as it was.
 */
import { changedSection } from '@/domain/base/sectionChange';
import { catalogueMaterials, guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { GuessGame, TableGame } from '@/domain/records/games';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { activeTableGame } from '@/store/games/tableGameRules';
import { livedInState } from '@/store/testing/livedInState';

let server: TestServer;
let anna: Phone;
let boris: Phone;
beforeAll(async () => {
  // Needed for `trial_state`, by which two tests below put a prepared state in place of their
  // pair's.
  server = await startTestServer({ functions: { trials: true } });
  [anna, boris] = await server.newPair();
});
afterAll(() => server.close());

const isoDate = '2030-05-01';
/**
 * The id is fixed, so each call saves the same event again. `fields` is spread last and so can
 * replace `isoDate`, while `date` keeps the first day.
 */
const plan = (fields: object): StoreAction => ({
  type: 'EVENT_SAVE',
  event: { id: 'secret-plan', title: 'Тайный план', date: isoDate, isoDate, ...fields },
});

test('nothing that a person keeps to themselves leaves the server for the partner', async () => {
  const date = catalogueMaterials.find((material) => material.date && !material.adult)?.id ?? '';
  const note = { id: 'secret-note', title: 'Тайная заметка', text: '', color: '#F3D9C9' };
  const actions: StoreAction[] = [
    { type: 'NOTE_SAVE', note: { ...note, visibility: 'private' } },
    // The partner was told of the plan while it was for both.
    plan({}),
    plan({ isoDate: '2030-05-02' }),
    plan({ visibility: 'private', reminder: true }),
    { type: 'EVENT_PREVIEW', id: 'secret-plan', now: 1 },
    { type: 'SUGGESTION_DISMISS', key: 'scheduled-suggestion:calendar-preview:secret-plan:1' },
    {
      type: 'DATE_SURPRISE_CREATE',
      id: 'secret-date',
      materialId: date,
      scheduledAt: Date.now() + 86_400_000,
      preparation: 'Тайные носки',
      leadMinutes: 60,
      timezone: 'Europe/Moscow',
    },
    { type: 'TABLE_GAME_START', id: 'secret-game', gameId: 'alias', mode: 'one-device' },
  ];
  // One after another, since the later actions build on the earlier ones: the preview and the
  // dismissed suggestion both name the plan saved before them.
  for (const action of actions) await anna.send(action);

  // Matches the ids by "secret-" and the Russian texts by "Тайн". With the `g` flag a failing test
  // lists every leaked piece, not just the first.
  const secrets = /secret-|Тайн/g;
  const own = JSON.stringify(await anna.call('state'));
  // Shows that the actions took effect. Otherwise the checks on Boris's answers would also pass if
  // nothing had been stored.
  for (const id of ['secret-note', 'secret-plan', 'secret-date', 'secret-game']) expect(own).toContain(id);
  expect(JSON.stringify(await boris.call('state')).match(secrets)).toBeNull();
  expect(JSON.stringify(await boris.call('bootstrap')).match(secrets)).toBeNull();
});

test('in a guessing game a pick is hidden until both have picked', async () => {
  const collectionId = guessCollections.find(({ adult }) => !adult)?.id ?? '';
  await anna.send({ type: 'GUESS_START', id: 'game', collectionId, mode: 'two-devices' });
  await boris.send({ type: 'GUESS_JOIN', id: 'game' });
  // Asks the server anew each time, so that each check sees the round as that phone gets it at
  // that moment.
  const roundOf = async (phone: Phone) => {
    const { state } = await phone.call('state');
    return state.guessGames.find(({ id }: GuessGame) => id === 'game').rounds[0];
  };
  await anna.send({ type: 'GUESS_CHOOSE', id: 'game', index: 0, stage: 'self', option: 1 });
  expect(await roundOf(anna)).toEqual({ actual: 1, submitted: ['me'] });
  // `toEqual` matters here: a leaked `actual: 1` would fail it, while `toMatchObject` would let
  // the extra field pass. That Anna has picked is shown, but not what.
  expect(await roundOf(boris)).toEqual({ submitted: ['me'] });
  await boris.send({ type: 'GUESS_CHOOSE', id: 'game', index: 0, stage: 'guess', option: 0 });
  expect(await roundOf(boris)).toMatchObject({ actual: 1, guess: 0 });
});

test('switches are those of one member, names and ages those of the profiles', async () => {
  await boris.send({ type: 'NOTIFICATIONS', enabled: true });
  await boris.send({ type: 'REMINDER', id: 'pushMood' });
  const before = await anna.call('state');
  expect(before.state).toMatchObject({ notificationsEnabled: false, selfName: 'Анна', partnerName: 'Борис' });
  expect(before.state.reminders).not.toHaveProperty('pushMood');
  expect((await boris.call('state')).state).toMatchObject({
    notificationsEnabled: true,
    activePerson: 'partner',
  });

  await boris.call('profile', { nickname: 'Боря', birthday: '1990-01-01', gender: 'male' });
  const { pair, revision, state } = await anna.call('state');
  expect(revision).toBeGreaterThan(before.revision);
  // An exact comparison, so a birthday handed on to Anna would fail it. She learns just the age
  // group that follows from it, in `profileAges` below.
  expect(pair.partner).toEqual({ nickname: 'Боря', gender: 'male', avatar: null });
  expect(state).toMatchObject({ partnerName: 'Боря', profileAges: { me: 'unknown', partner: 'adult' } });
});

test('a picture of the partner comes with an address, even when nothing else is new', async () => {
  // These tags stand for what Anna's phone has before the picture changes. Sending them back later
  // makes the server compare against this moment.
  const { stateTag: knownTag, mediaTag: knownMediaTag, sectionTags } = await anna.call('state');
  const { uri: avatar } = await boris.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  // Boris uploaded this file, so Anna can't make it her own avatar.
  await expect(anna.call('profile', { avatar })).rejects.toThrow('INVALID_MEDIA');
  await boris.call('profile', { avatar });
  const answer = await anna.call('state', { knownTag, knownMediaTag, sectionTags });
  // The avatar is part of the pair, not of the state's sections, so `stateTag` still matches. It
  // does go into `mediaTag`, which therefore differs and brings the addresses along.
  expect(answer).toMatchObject({ notModified: true, pair: { partner: { avatar } } });
  expect((await fetch(answer.mediaUrls[avatar])).headers.get('Content-Type')).toBe('image/png');
});

test('only a phone that asks for it gets changes, and addresses for what they bring', async () => {
  const [vera] = await server.newPair();
  const wish = (id: string) => ({
    id,
    title: 'Палатка',
    subtitle: '',
    category: '',
    done: false,
    author: 'me' as const,
  });
  // A hundred wishes with a different picture each, so that resending them all is easy to tell
  // from sending one new entry.
  const wishes = Array.from({ length: 100 }, (_, id) => ({
    ...wish(`${id}`),
    imageUri: `brenta-file:remote/${id}.jpg`,
  }));
  const { state, sectionTags, mediaTag } = await vera.call('trial_state', { state: { wishes } });
  const { uri } = await vera.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  await vera.send({ type: 'WISH_ADD', wish: { ...wish('new'), imageUri: uri } });

  const known = { sectionTags, knownMediaTag: mediaTag };
  const plain = await vera.call('state', known);
  expect(plain).not.toHaveProperty('sectionChanges');
  // The 100 prepared pictures and the one just uploaded: without `changeSupport` the phone gets
  // the addresses of all of them again.
  expect(Object.keys(plain.mediaUrls)).toHaveLength(101);

  const slim = await vera.call('state', { ...known, changeSupport: true });
  expect(slim.sections).not.toHaveProperty('wishes');
  // Applying the change to the wishes that Vera's phone already held must give the same list as
  // the whole section does.
  expect(changedSection(state.wishes, slim.sectionChanges.wishes)).toEqual(plain.sections.wishes);
  expect([slim.mediaUrls, slim.moreMediaUrls]).toEqual([undefined, { [uri]: plain.mediaUrls[uri] }]);
});

test('games that ended long ago come as summaries, unless the phone is looking at them', async () => {
  const [vera] = await server.newPair();
  const longAgo = Date.now() - 31 * 86_400_000;
  const lived = livedInState(longAgo);
  // Ends the games in different ways: alias by its phase, others by their status, and the truth
  // game stays as it came. A tic game gets a fresh `updatedAt`, so it has ended but not long ago,
  // and must still come whole.
  const tableGames = lived.tableGames.map((game) => {
    if (game.alias) return { ...game, alias: { ...game.alias, phase: 'complete' } };
    return game.truth ? game : { ...game, status: 'closed', ...(game.tic && { updatedAt: Date.now() }) };
  });
  // The copy differs by its id and its `endedAt`, so the pair of them shows that the end time
  // decides which one is shortened.
  const guessGames = lived.guessGames.flatMap((game) => [game, { ...game, id: 'q2', endedAt: longAgo }]);
  const { state } = await vera.call('trial_state', { state: { tableGames, guessGames } });
  const summaries = (games: Pick<TableGame, 'id' | 'detailsPending'>[]) =>
    games.flatMap(({ id, detailsPending }) => (detailsPending ? id : []));

  expect(summaries(state.tableGames)).toEqual(['g2', 'wish-cards-dark-1', 'wish-cards-dark-2']);
  expect(summaries(state.guessGames)).toEqual(['q2']);
  // A finished alias game must not pass for a running one after its details were left out.
  expect(activeTableGame(state, 'alias', 'one-device')).toBeUndefined();
  const { state: watched } = await vera.call('state', { gameSessionIds: ['g2', 'q2'] });
  // Index 1 is the game asked for in either list. Named in `gameSessionIds`, it comes back exactly
  // as it was put in.
  expect([watched.tableGames[1], watched.guessGames[1]]).toEqual([tableGames[1], guessGames[1]]);
});

// `gzip;q=0` refuses gzip outright, so finding the word in the header isn't enough. `null` means
// that the answer has no `Content-Encoding` header.
test.each([
  ['gzip, deflate, br', 'gzip'],
  ['br, gzip;q=0', null],
  ['identity', null],
])('whoever reads "%s" gets the encoding %s', async (reads, encoding) => {
  const { data } = await anna.client.auth.getSession();
  // A bare `fetch` lets the test set `Accept-Encoding` and see the reply's headers. It unpacks
  // gzip itself, so `json()` below works in each case.
  const reply = await fetch(`${server.url}/functions/v1/brenta`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${data.session?.access_token}`, 'Accept-Encoding': reads },
    body: JSON.stringify({ operation: 'bootstrap' }),
  });
  expect(reply.headers.get('Content-Encoding')).toBe(encoding);
  expect(await reply.json()).toMatchObject({ profile: { nickname: 'Анна' } });
});
