import { catalogueMaterials, guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { GuessGame } from '@/domain/records/games';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';

// A server that starts on a busy machine takes its time.
jest.setTimeout(60_000);

let server: TestServer;
let anna: Phone;
let boris: Phone;
beforeAll(async () => {
  server = await startTestServer();
  [anna, boris] = await server.newPair();
});
afterAll(() => server.close());

const isoDate = '2030-05-01';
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
  for (const action of actions) await anna.send(action);

  const secrets = /secret-|Тайн/g;
  const own = JSON.stringify(await anna.call('state'));
  for (const id of ['secret-note', 'secret-plan', 'secret-date', 'secret-game']) expect(own).toContain(id);
  expect(JSON.stringify(await boris.call('state')).match(secrets)).toBeNull();
  expect(JSON.stringify(await boris.call('bootstrap')).match(secrets)).toBeNull();
});

test('in a guessing game a pick is hidden until both have picked', async () => {
  const collectionId = guessCollections.find(({ adult }) => !adult)?.id ?? '';
  await anna.send({ type: 'GUESS_START', id: 'game', collectionId, mode: 'two-devices' });
  await boris.send({ type: 'GUESS_JOIN', id: 'game' });
  const roundOf = async (phone: Phone) => {
    const { state } = await phone.call('state');
    return state.guessGames.find(({ id }: GuessGame) => id === 'game').rounds[0];
  };
  await anna.send({ type: 'GUESS_CHOOSE', id: 'game', index: 0, stage: 'self', option: 1 });
  expect(await roundOf(anna)).toEqual({ actual: 1, submitted: ['me'] });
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
  expect(pair.partner).toEqual({ nickname: 'Боря', gender: 'male', avatar: null });
  expect(state).toMatchObject({ partnerName: 'Боря', profileAges: { me: 'unknown', partner: 'adult' } });
});

test('a picture of the partner comes with an address, even when nothing else is new', async () => {
  const { stateTag: knownTag, mediaTag: knownMediaTag, sectionTags } = await anna.call('state');
  const { uri: avatar } = await boris.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  await expect(anna.call('profile', { avatar })).rejects.toThrow('INVALID_MEDIA');
  await boris.call('profile', { avatar });
  const answer = await anna.call('state', { knownTag, knownMediaTag, sectionTags });
  expect(answer).toMatchObject({ notModified: true, pair: { partner: { avatar } } });
  expect((await fetch(answer.mediaUrls[avatar])).headers.get('Content-Type')).toBe('image/png');
});
