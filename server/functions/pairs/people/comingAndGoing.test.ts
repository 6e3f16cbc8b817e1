/*
 * Follows whole lives of pairs through a test server: joining, leaving, deleting an account and
 * coming back. Phones act through `write`, `keepNote`, `join` and `act`, and `found` shows the
 * pair as one phone sees it, so that the two sides can be compared after each step. What matters
 * throughout is which history, notes and dates go with a person and which stay behind. The tests
 * share one server, whose clock they can put forward through `ahead`.
 */
import { aiSelectionPaused } from '@/domain/ai/aiConsent';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { chatMessage } from '@/store/testing/pairState';

const HOUR = 3_600_000;

let server: TestServer;
/**
 * Milliseconds by which the server's clock is ahead of the real one. The server reads it through a
 * closure, so a test may change it midway. `afterEach` puts it back to 0, or later tests would run
 * in the future.
 */
let ahead = 0;
beforeAll(async () => {
  server = await startTestServer({ now: () => Date.now() + ahead, functions: { trials: true } });
});
afterEach(() => {
  ahead = 0;
});
afterAll(() => server.close());

/**
 * The text is also the message's id, so a pair can't be given the same text twice as two messages.
 * The role comes from a fresh `bootstrap`, since the same person is "me" in one pair and "partner"
 * in another.
 */
async function write(phone: Phone, text: string) {
  const { pair } = await phone.call('bootstrap');
  await phone.send({ type: 'MESSAGE', message: chatMessage({ id: text, from: pair.role, text }) });
}

async function keepNote(phone: Phone, title: string) {
  const note: Note = { id: title, title, text: '', color: '#F3D9C9', visibility: 'private' };
  await phone.send({ type: 'NOTE_SAVE', note });
}

async function join(host: Phone, guest: Phone) {
  const { code } = await host.call('invite_create');
  return guest.call('invite_accept', { code });
}

/**
 * An account action has to name the pair and the revision that the preview has shown, and the word
 * that belongs to the action. So the preview is fetched right before. The request is returned so
 * that a test can send the very same one again, with its `requestId`, as a phone does that has got
 * no answer.
 */
async function act(phone: Phone, action: 'leave' | 'delete', requestId: string = crypto.randomUUID()) {
  const { pairId, revision } = await phone.call('account_action_preview');
  const word = action === 'leave' ? 'покинуть' : 'удалить';
  const request = { action, word, pairId, revision, requestId };
  await phone.call('account_action', request);
  return request;
}

/** The pair as this phone gets it, and the texts and titles in it. */
async function found(phone: Phone) {
  const { pair, state }: { pair: { id: string; role: string; connected: boolean }; state: PairState } =
    await phone.call('bootstrap');
  return {
    ...pair,
    texts: state.messages.map(({ text }) => text),
    notes: state.notes.map(({ title }) => title),
    events: state.sharedEvents.map(({ id }) => id),
    state,
  };
}

test('partners come and go: everybody finds what is theirs, and nobody reads what was for another', async () => {
  const [anna, boris, vera] = await Promise.all(['Анна', 'Борис', 'Вера'].map(server.newPhone));
  // Destructuring an array gives values that may be undefined for the type checker. This narrows
  // them for the rest of the test.
  if (!anna || !boris || !vera) throw new Error();
  await write(anna, 'Анна одна');
  await keepNote(anna, 'Заметка Анны');
  await write(boris, 'Борис один');
  await keepNote(boris, 'Заметка Бориса');
  await boris.call('profile', { birthday: '1990-02-03' });
  await boris.send({ type: 'SPARK_ADULT', person: 'me', choice: 'blocked' });
  const alone = await found(boris);

  // Boris joins Anna.
  const joined = await join(anna, boris);
  expect(joined.pair).toMatchObject({ role: 'partner', connected: true, partner: { nickname: 'Анна' } });
  // Only his phones have to drop the pair that they show. Hers stay in theirs.
  expect(joined.profile.pair_scope_version).toBeGreaterThan(0);
  expect((await anna.call('bootstrap')).profile.pair_scope_version).toBe(0);
  const pair = await found(boris);
  // Boris finds Anna's message, but not what he wrote while alone, which stays in his own
  // dialogue. Of the notes he sees only his: private notes travel with their owner and stay hidden
  // from the other one.
  expect(pair).toMatchObject({ texts: ['Анна одна'], notes: ['Заметка Бориса'] });
  expect(pair.events).toEqual(['pair-date:birthday:partner']);
  // He chose "blocked" as "me" while alone. As the guest he is now "partner", so the choice has to
  // move to the other side, or it would be taken for Anna's.
  expect(pair.state.activitySpark.adult).toEqual({ me: 'ask', partner: 'blocked' });
  await write(boris, 'Вместе');
  await write(anna, 'Да');
  await live(anna, boris);

  // Boris leaves and is in his own dialogue again. His private notes have come along.
  await keepNote(boris, 'Новая заметка');
  await act(boris, 'leave');
  expect(await found(boris)).toMatchObject({
    id: alone.id,
    role: 'me',
    connected: false,
    texts: ['Борис один'],
    notes: ['Новая заметка', 'Заметка Бориса'],
  });
  expect(await found(anna)).toMatchObject({
    id: pair.id,
    connected: false,
    texts: ['Анна одна', 'Вместе', 'Да'],
    notes: ['Заметка Анны'],
    // His birthday has gone along with him. His name stays under what he has written.
    events: [],
    state: { formerNames: { partner: 'Борис' } },
  });

  // With Vera, Anna is in a new pair. When Vera leaves, Anna is back in her past with Boris.
  await join(anna, vera);
  const another = await found(vera);
  expect(another).toMatchObject({ texts: [], notes: [] });
  // The pair's id has changed for Anna too, though she is the host. Her earlier messages stay in
  // the old pair, where Vera can't read them, while her note comes along.
  expect(await found(anna)).toMatchObject({ id: another.id, texts: [], notes: ['Заметка Анны'] });
  await write(anna, 'Для Веры');
  await act(vera, 'leave');
  // The id is compared as well as the texts: Anna has to be back in the very pair she had with
  // Boris, not in a copy of it. "Для Веры" must not be among the texts.
  const back = { id: pair.id, texts: ['Анна одна', 'Вместе', 'Да'] };
  expect(await found(anna)).toMatchObject({ ...back, notes: ['Заметка Анны'] });

  // Boris comes back and finds their past.
  await join(anna, boris);
  expect(await found(boris)).toMatchObject({ ...back, notes: ['Новая заметка', 'Заметка Бориса'] });
  expect((await found(anna)).events).toEqual(['pair-date:birthday:partner']);
  expect(await found(anna)).toMatchObject({ ...back, notes: ['Заметка Анны'] });
});

test('whoever is alone again goes on with the life of today, and a friend who only looked in takes nothing of it', async () => {
  const [anna, gleb, sasha, vera] = await Promise.all(['Анна', 'Глеб', 'Саша', 'Вера'].map(server.newPhone));
  if (!anna || !gleb || !sasha || !vera) throw new Error();
  const talk = async (other: Phone, ...texts: string[]) => {
    // Only Anna writes the given texts. With none given, as when Gleb returns, the two just join
    // and `live`.
    await join(anna, other);
    for (const text of texts) await write(anna, text);
    await live(anna, other);
  };
  // Twenty messages, "Год 0" to "Год 19", against two with Sasha later. If the longest history
  // won, Anna would land with Gleb's pair after Sasha has left.
  const years = Array.from({ length: 20 }, (_, year) => `Год ${year}`);
  await talk(gleb, ...years);
  await act(gleb, 'leave');
  await talk(sasha, 'Новая', 'жизнь');
  await act(sasha, 'leave');
  expect((await found(anna)).texts).toEqual(['Новая', 'жизнь']);

  await talk(vera, 'Вы кто?');
  await act(vera, 'delete');
  // Vera's visit is the latest, yet Anna returns to the pair she had with Sasha. A short visit
  // doesn't replace the life she was leading.
  expect((await found(anna)).texts).toEqual(['Новая', 'жизнь']);

  // Gleb is back, and now it is she who goes.
  await talk(gleb);
  await act(anna, 'leave');
  // This time both sides are checked after one departure. Anna, who goes, gets her latest life,
  // and Gleb, who stays, keeps the twenty years.
  expect([(await found(anna)).texts, (await found(gleb)).texts]).toEqual([['Новая', 'жизнь'], years]);
});

test.each(['invited', 'been invited'])(
  'what somebody who has %s writes to themselves after leaving is theirs alone, and they are told so',
  async (how) => {
    const pair = await server.newPair();
    // The first of a new pair is the one who has invited. Swapping the two lets the same story run
    // with the guest as the leaver.
    const [leaver, left] = how === 'invited' ? pair : [pair[1], pair[0]];
    await live(...pair);
    await act(leaver, 'leave');
    await write(leaver, 'Сама с собой');
    // If the leaver deletes their account now, nothing that two share is deleted. If the one who has stayed does so,
    // all of it is.
    expect(await leaver.call('account_action_preview')).toMatchObject({ hasShared: false });
    expect(await left.call('account_action_preview')).toMatchObject({ hasShared: true });
    // What would stay behind, should the leaver now join somebody, is talk with oneself and not a
    // history with a partner. The invitation has to say so before Vera comes, and below she indeed
    // finds nothing of it.
    expect(await leaver.call('invite_create')).toMatchObject({ stays_behind: 'talk' });
    const vera = await server.newPhone('Вера');
    await join(leaver, vera);
    expect((await found(vera)).texts).toEqual([]);
    await act(vera, 'leave');
    expect((await found(leaver)).texts).toEqual(['Сама с собой']);
  },
);

test('only of somebody who still has an account does an invitation say that the two would go on', async () => {
  const [anna, boris] = await server.newPair();
  await live(anna, boris);
  await act(boris, 'leave');
  const promise = { stays_behind: 'history', may_return: true };
  expect(await anna.call('invite_create')).toMatchObject(promise);
  // The tags describe the state as Anna's phone knows it before Boris deletes his account. Sent
  // back below, they let the server answer `notModified`. The invitation still has to be up to
  // date in that short answer, or her phone would go on promising that Boris may return.
  const { stateTag: knownTag, sectionTags, pair } = await anna.call('bootstrap');
  await act(boris, 'delete');
  const known = await anna.call('state', { pairId: pair.id, knownTag, sectionTags });
  expect(known).toMatchObject({ notModified: true, invitation: { stays_behind: 'history' } });
  expect(known.invitation.may_return).toBeUndefined();
});

test('an invitation lets one person in, once, and only a person without a partner', async () => {
  const [anna, boris, vera, gleb] = await Promise.all(['Анна', 'Борис', 'Вера', 'Глеб'].map(server.newPhone));
  if (!anna || !boris || !vera || !gleb) throw new Error();
  // Three requests at the same time have to end in one code. Otherwise a code that was already
  // passed on could be dead, or several could be open at once.
  const invitations = await Promise.all([1, 2, 3].map(() => anna.call('invite_create')));
  const { code } = invitations[0];
  expect(invitations.map((invitation) => invitation.code)).toEqual([code, code, code]);
  await expect(anna.call('invite_accept', { code })).rejects.toThrow('INVITATION_UNAVAILABLE');
  expect(await boris.call('invite_preview', { code })).toEqual({ nickname: 'Анна' });

  // Which of the two gets in isn't settled, so the outcomes are sorted before they are compared,
  // and the next lines find out who has won. `allSettled` is needed because one of the requests
  // has to fail.
  const results = await Promise.allSettled(
    [boris, vera].map((phone) => phone.call('invite_accept', { code })),
  );
  expect(results.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const [partner, late] = results[0]?.status === 'fulfilled' ? [boris, vera] : [vera, boris];
  // A phone that has got no answer may ask again.
  expect((await partner.call('invite_accept', { code })).pair.connected).toBe(true);
  await expect(late.call('invite_preview', { code })).rejects.toThrow('INVITATION_UNAVAILABLE');
  await expect(anna.call('invite_create')).rejects.toThrow('PAIR_ALREADY_CONNECTED');
  const { code: another } = await gleb.call('invite_create');
  await expect(partner.call('invite_accept', { code: another })).rejects.toThrow('ALREADY_IN_PAIR');

  const guess = () => late.call('invite_preview', { code: 'AAAAAA' });
  await expect(guess()).rejects.toThrow('INVITATION_UNAVAILABLE_UNKNOWN');
  // One wrong guess has been made above and twenty follow, so the one below is at least the 22nd.
  // By then the answer must no longer be about the code but about the number of attempts. The
  // errors of the twenty are ignored, since the refusal may set in among them.
  await Promise.allSettled(Array.from({ length: 20 }, guess));
  await expect(guess()).rejects.toThrow('TOO_MANY_ATTEMPTS');
});

test('a deleted account is gone with its private things, and the partner keeps the history', async () => {
  const [anna, boris] = await server.newPair();
  await write(boris, 'На память');
  await write(anna, 'Сохраню');
  await live(anna, boris);
  await keepNote(boris, 'Заметка Бориса');
  // The reminder is due in 15 minutes and the date itself in 24 hours. Half an hour from now,
  // where the test moves the clock later, the reminder is overdue and the date still ahead, so an
  // invitation would appear if Boris's departure hadn't taken the plan away.
  await boris.send({
    type: 'DATE_SURPRISE_CREATE',
    id: 'secret',
    materialId: catalogueMaterials.find(({ date, adult }) => date && !adult)?.id ?? '',
    scheduledAt: Date.now() + 24 * HOUR,
    remindAt: Date.now() + HOUR / 4,
    leadMinutes: 1440,
    preparation: '',
    timezone: 'Europe/Moscow',
  });
  const plan = await boris.call('account_action_preview');
  expect(plan).toMatchObject({ canLeave: true, deletesShared: false, hasShared: true, hasPartner: true });
  // One valid plan is spoiled in two ways: with the word for the other action, and with a revision
  // one behind. Each has its own error, and neither may delete anything, since the real deletion
  // follows.
  const wrong = { ...plan, action: 'delete', requestId: 'a' };
  await expect(boris.call('account_action', { ...wrong, word: 'покинуть' })).rejects.toThrow(
    'INVALID_REQUEST',
  );
  await expect(
    boris.call('account_action', { ...wrong, word: 'удалить', revision: plan.revision - 1 }),
  ).rejects.toThrow('ACCOUNT_PLAN_CHANGED');

  const request = await act(boris, 'delete');
  // The phone has got no answer and asks again. Its token is still valid, though the account is gone.
  expect(await boris.call('account_action', request)).toEqual({});
  for (const operation of ['bootstrap', 'diagnostics']) {
    await expect(boris.call(operation, { events: [] })).rejects.toThrow('ACCOUNT_GONE');
  }

  // The time for the invitation to Boris's secret date has come, but he has gone. Anna gets none.
  ahead = HOUR / 2;
  const left = await found(anna);
  expect(left).toMatchObject({ connected: false, texts: ['На память', 'Сохраню'], notes: [] });
  // Compare the plan of Boris above. Anna is alone now, so there is nobody to leave, and with her
  // account the shared history goes too.
  expect(await anna.call('account_action_preview')).toMatchObject({ canLeave: false, deletesShared: true });
  await act(anna, 'delete');
  await expect(anna.call('bootstrap')).rejects.toThrow('ACCOUNT_GONE');
});

test.each(['leave', 'delete'] as const)(
  'on "%s" the games for two phones and the dates end, and no others; nor does the mood of who has gone govern the day',
  async (way) => {
    // Each kind of game is set up in three forms: joined on two phones, only offered on two
    // phones, and played on one phone. The first two need the partner and have to end; the third
    // has to go on.
    const [anna, boris] = await server.newPair();
    const table = { type: 'TABLE_GAME_START', gameId: 'tic-tac-toe', wager: 'Какао' } as const;
    const guess = { type: 'GUESS_START', collectionId: 'guess-home', wager: 'Какао' } as const;
    const mode = 'two-devices';
    await anna.send({ ...table, id: 'match', mode });
    await boris.send({ type: 'TABLE_GAME_JOIN', id: 'match', accept: true });
    await anna.send({ type: 'TABLE_GAME_MOVE', id: 'match', round: 0, revision: 1, index: 4 });
    await boris.send({ ...table, id: 'his invitation', gameId: 'truth-or-dare', mode, adultConsent: true });
    await anna.send({ ...table, id: 'on her phone', mode: 'one-device' });
    await anna.send({ ...guess, id: 'joined', mode });
    await boris.send({ type: 'GUESS_JOIN', id: 'joined', adultConsent: false });
    await boris.send({ ...guess, id: 'invited', collectionId: 'guess-travel', mode });
    await anna.send({ ...guess, id: 'on her phone too', mode: 'one-device' });
    // Takes the first two dates of the catalogue that aren't for adults. `flatMap` drops the
    // others, as an empty array adds nothing.
    const [materialId = '', forgotten = ''] = catalogueMaterials.flatMap(({ id, date, adult }) =>
      date && !adult ? id : [],
    );
    await boris.send({ type: 'DATE_SESSION_START', id: 'walk', materialId });
    await boris.send({ type: 'DATE_SESSION_START', id: 'forgotten', materialId: forgotten });
    // The message of this date is deleted while the date itself is still running. Ending the date
    // later must not depend on its message, nor bring it back: just one text with "Свидание" is
    // expected below.
    await anna.send({ type: 'MESSAGE_DELETE', id: 'date-session:forgotten' });
    await boris.send({ type: 'INVITE', title: 'Рисунок', gameId: 'draw' });
    await boris.send({ type: 'MOOD_REQUEST' });
    await boris.send({
      type: 'DATE_SURPRISE_CREATE',
      id: 'evening',
      materialId,
      scheduledAt: Date.now() + HOUR,
      leadMinutes: null,
      preparation: '',
      timezone: 'Europe/Moscow',
    });
    await boris.send({ type: 'MOOD_SAVE', person: 'partner', day: '', mood: 'Грустно', need: 'space' });
    const before = (await found(anna)).state;
    // Makes sure that the mood does pause the selection while Boris is there. Without this the
    // `false` after his departure would prove nothing.
    expect(aiSelectionPaused(before)).toBe(true);

    await act(boris, way);
    const { state, texts } = await found(anna);
    // The order is that of the starts: "match", "his invitation" and "on her phone".
    expect(state.tableGames.map(({ status }) => status)).toEqual(['closed', 'closed', 'playing']);
    expect(state.guessGames.map(({ endedAt }) => endedAt !== undefined)).toEqual([true, true, false]);
    expect(state.messages.filter(({ pinnedAt }) => pinnedAt)).toEqual([]);
    expect(texts.filter((text) => text.includes('Свидание'))).toHaveLength(1);
    // The date has ended with the departure. Finishing it now must bring no points, which the
    // comparison of `pointHistory` with the one from before checks.
    await anna.send({ type: 'DATE_SESSION_FINISH', id: 'walk' });
    expect(texts.filter((text) => /приглашает(:| в «)|выполняет|зовёт|Как ты|Приглашаю/.test(text))).toEqual(
      [],
    );
    expect(aiSelectionPaused(state)).toBe(false);
    expect((await found(anna)).state.pointHistory).toEqual(before.pointHistory);
    expect(state.rewardCounts).toEqual(before.rewardCounts);
  },
);

test('a game that cannot be read keeps nobody from leaving with their things', async () => {
  const [anna, boris] = await server.newPair();
  await keepNote(boris, 'Заметка Бориса');
  const unreadable = { id: 'match', gameId: 'tic-tac-toe', mode: 'two-devices', status: 'playing' };
  // `trial_state` puts in a game that lacks most of what a game has, which is possible because the
  // server was started with `trials: true`. Ending it has to fail, and that failure must be logged
  // and not stop the departure.
  await anna.call('trial_state', { state: { tableGames: [unreadable] } });
  await act(boris, 'leave');
  expect(await found(boris)).toMatchObject({ connected: false, notes: ['Заметка Бориса'] });
  expect(server.log).toContainEqual(expect.stringContaining('could not be ended'));
});

test('a picture that was sent to two partners stays for the one who still has it', async () => {
  const [anna, boris] = await server.newPair();
  const vera = await server.newPhone('Вера');
  const { uri: imageUri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  await anna.send({ type: 'MESSAGE', message: chatMessage({ imageUri }) });
  await write(boris, 'Красиво');
  await live(anna, boris);
  await act(anna, 'leave');
  await join(vera, anna);
  // The same uploaded picture is now used in two pairs. Anna is Vera's guest, so here she speaks
  // as "partner".
  await anna.send({ type: 'MESSAGE', message: chatMessage({ from: 'partner', imageUri }) });

  await act(anna, 'delete');
  await act(vera, 'delete');
  // Both Anna, who uploaded the picture, and Vera are gone, but Boris's pair still shows it. The
  // address is taken now because he can't ask for it once his account is deleted. The 404 at the
  // end then shows that the file goes with its last user.
  const { mediaUrls } = await boris.call('bootstrap');
  expect((await fetch(mediaUrls[imageUri])).status).toBe(200);
  await act(boris, 'delete');
  expect((await fetch(mediaUrls[imageUri])).status).toBe(404);
});
