/*
 * Starts instances of the hosted functions on one test project and calls them over HTTP, as
 * phones, a browser, the database's clock and Telegram do. `project.receivers` take the place of
 * the storage, the push service, Telegram and the administration of sign-in: `at` returns the
 * requests that came to a path, and `on` sets the reply. They are reset after each test, while the
 * database and the three common instances stay until the end, with the rows and logs that earlier
 * tests have left. Tests that need special settings start an instance of their own.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { eventually } from '@/server/testing/eventually';
import { openCountedLine } from './testing/countedLine';
import type { Reply } from './testing/receivers';
import {
  type Instance,
  newSigningKey,
  openTestProject,
  secrets,
  type TestProject,
} from './testing/testProject';

let project: TestProject;
let one: Instance;
let other: Instance;
let telegram: Instance;
beforeAll(async () => {
  project = await openTestProject();
  [one, other, telegram] = await Promise.all([
    project.start('brenta'),
    project.start('brenta'),
    project.start('telegram'),
  ]);
});
afterEach(() => project.receivers.reset());
afterAll(() => project.close());

/**
 * Doesn't throw when a request is refused, so tests can look at the status. The answer has to be
 * JSON in any case.
 */
async function post(url: string, body: object, headers: Record<string, string> = {}) {
  const response = await fetch(url, { method: 'POST', headers, body: JSON.stringify(body) });
  return { status: response.status, content: await response.json() };
}

const bearer = (token: string) => ({ Authorization: `Bearer ${token}` });

/** Somebody whose requests reach this instance, unless they name another. */
async function newPerson(nickname: string, home: Instance) {
  const session = await project.signIn(await project.database.signUp());
  // Throws on any status but 200, with the status and code as the message. That is why tests can
  // expect a rejection with '401' or '500'.
  const call = async (operation: string, parameters = {}, { url } = home) => {
    const { status, content } = await post(url, { operation, ...parameters }, bearer(session.token));
    if (status !== 200) throw new Error(`${status} ${content.code}`);
    return content;
  };
  // Each call is a new operation unless the caller gives an id. Giving the same id twice makes the
  // second call a repeat.
  const send = (action: object, operationId = crypto.randomUUID(), at = home) =>
    call('action', { operationId, action }, at);
  await call('profile', { nickname, timezone: 'Europe/Moscow', setup_step: 'done' });
  return {
    ...session,
    call,
    send,
    // `from` names a side of the couple and not whoever is asking: Анна, who has invited, writes
    // as 'me', and Борис, who has accepted, as 'partner'.
    write: (text: string, from = 'me') =>
      send({ type: 'MESSAGE', message: { id: crypto.randomUUID(), from, text, time: '12:00' } }),
    reads: async (): Promise<string[]> =>
      (await call('bootstrap')).state.messages.map(({ text }: { text: string }) => text),
  };
}

/** Each at an instance of their own. Борис gets notices on these phones. */
async function newPair(...phones: string[]) {
  // The two live on different instances, so whatever one reads of the other has gone through the
  // database.
  const [anna, boris] = await Promise.all([newPerson('Анна', one), newPerson('Борис', other)]);
  const { code } = await anna.call('invite_create');
  await boris.call('invite_accept', { code });
  await boris.send({ type: 'NOTIFICATIONS', enabled: true });
  for (const token of phones) await boris.call('push_token', { token, metricsPlatform: 'android' });
  return { anna, boris };
}

describe('two instances on one database', () => {
  test('two people pair and talk, and what is sent to both at once counts once', async () => {
    const { anna, boris } = await newPair();
    await anna.write('Привет');
    await boris.write('И тебе!', 'partner');
    expect(await anna.reads()).toEqual(['Привет', 'И тебе!']);

    // The messages differ, so only the operation's id can tell that it is the same.
    const texts = ['1', '2', '3', '4', '5', '6'];
    // Twelve requests at once, two for each text. The two share an operation id but go to
    // different instances.
    await Promise.all(
      texts.flatMap((text) => {
        const operationId = crypto.randomUUID();
        return [one, other].map((at) => {
          const message = { id: crypto.randomUUID(), from: 'me', text, time: '12:00' };
          return anna.send({ type: 'MESSAGE', message }, operationId, at);
        });
      }),
    );
    // The first two messages are the greetings. The rest is sorted because requests sent at once
    // may be stored in any order. Of the twelve sent, six may remain.
    expect((await boris.reads()).slice(2).sort()).toEqual(texts);
  });

  test('a forged, expired or ended token gets 401', async () => {
    const { token, tokenWith, sessionId } = await newPerson('Анна', one);
    const statusWith = async (given: string) =>
      (await post(one.url, { operation: 'bootstrap' }, bearer(given))).status;
    // The payload is that of a good token, but the header claims that no signature is needed and
    // the signature is empty.
    const unsigned = `${Buffer.from('{"alg":"none"}').toString('base64url')}.${token.split('.')[1]}.`;
    // Each has one thing wrong: a foreign key, no signature, an end one minute ago, another
    // audience, no session, and last a text that isn't a signed token at all.
    const bad = [
      tokenWith({}, newSigningKey().privateKey),
      unsigned,
      tokenWith({ exp: Date.now() / 1000 - 60 }),
      tokenWith({ aud: 'another' }),
      tokenWith({ session_id: undefined }),
      'sb_publishable_test',
    ];
    expect(await Promise.all(bad.map(statusWith))).toEqual(bad.map(() => 401));

    // Shows that the token is good until its session ends, so the refusals below can only come
    // from the deleted session.
    expect(await statusWith(token)).toBe(200);
    await project.database.as('supabase_auth_admin', null)('DELETE FROM auth.sessions WHERE id = $1', [
      sessionId,
    ]);
    // The token is still signed and hasn't expired, so the session itself has to be looked up, and
    // by each of these operations.
    for (const operation of ['bootstrap', 'state', 'action', 'push_remove'])
      expect((await post(one.url, { operation, operationId: 'late' }, bearer(token))).status).toBe(401);
  });

  test('a transaction whose instance has vanished is ended by the database, also behind a pooler', async () => {
    const { database } = project;
    // Reads the limit that holds at this moment on the connection in use, in milliseconds. Zero
    // means no limit.
    const limit = "SELECT setting::int FROM pg_settings WHERE name = 'idle_in_transaction_session_timeout'";
    const limited = [{ setting: 15_000 }];
    expect(await database.transaction((db) => db.query(limit))).toEqual(limited);
    // `atOnce` returns one result for each query it was given, hence the additional brackets.
    expect(await database.atOnce([[limit]])).toEqual([limited]);
    // The limit must not stay on the connection, which somebody else gets next.
    expect(await database.query(limit)).toEqual([{ setting: 0 }]);
  });

  test('a message waits for the database no more than three times, a reply and a photo too', async () => {
    const { anna, boris } = await newPair('phone');
    const line = await openCountedLine(project.database.address);
    try {
      // This instance reaches the database only through the counted line, so the trips of the
      // other instances don't count.
      const far = await project.start('brenta', { SUPABASE_DB_URL: line.address });
      const id = crypto.randomUUID();
      // The fields of `message` come last and replace the defaults. A message without an `id` gets
      // the one that the reply below refers to.
      const send = (message: object, at = far) =>
        anna.send(
          { type: 'MESSAGE', message: { id, from: 'me', text: '', time: '12:00', ...message } },
          undefined,
          at,
        );
      // Not counted: a new instance may still have to open its connection. This is also the
      // message that gets the reply.
      await send({ text: 'Привет' });
      const { uri: imageUri } = await anna.call('media', { base64: 'AAEC', mimeType: 'image/png' });
      const others = [
        { text: 'Ты где?' },
        { text: 'Ау', replyTo: { id, from: 'me', text: 'Привет', hasDrawing: false } },
        { imageUri },
      ];
      for (const message of others) {
        // Борис writes through another instance before each counted message, so a state that `far`
        // might have kept from its last request would be out of date.
        await boris.write('Иду', 'partner');
        const trips = await line.tripsOf(() => send({ id: crypto.randomUUID(), ...message }));
        expect(trips).toBeLessThanOrEqual(3);
      }
      expect(await line.tripsOf(() => anna.call('state', {}, far))).toBe(1);
      // One message at first, then three rounds of two: 1 + 3 × 2 = 7. The photo counts too, with
      // an empty text.
      expect(await boris.reads()).toHaveLength(7);
    } finally {
      // Also runs when an expectation has failed, so the line doesn't stay open.
      line.close();
    }
  });

  test("deleting an account removes the service's user and their files, and may be repeated", async () => {
    const anna = await newPerson('Анна', one);
    const { uri } = await anna.call('media', { base64: 'AAEC', mimeType: 'image/png' });
    // The answer to the preview goes back with the order to delete, so the preview has to come
    // first.
    const plan = await anna.call('account_action_preview');
    const request = { ...plan, action: 'delete', word: 'удалить', requestId: 'once' };

    await anna.call('account_action', request);
    // A `SELECT` without columns still returns an empty object for each row, so an empty list
    // means that the user is gone.
    expect(await project.database.query('SELECT FROM auth.users WHERE id = $1', [anna.id])).toEqual([]);
    expect(project.receivers.at('/storage').at(-1)).toMatchObject({
      method: 'DELETE',
      path: '/storage/v1/object/media',
      body: { prefixes: [uri.split('/').at(-1)] },
    });
    // The user no longer exists, yet the same request id is answered as done, even by another
    // instance. Any other operation with this token gets 401, as the next line shows for one.
    expect(await anna.call('account_action', request, other)).toEqual({});
    await expect(anna.call('bootstrap')).rejects.toThrow('401');
  });

  test("an instance that can't reach its database says which settings lead there", async () => {
    // With `sslmode=disable`, as on a server for tests, nobody asks for a certificate.
    const [DATABASE_URL] = project.database.address.split('?');
    // The certificate here is the name of a file in place of its content. The instance starts all
    // the same, and the failure shows only once `/clock` tries the database.
    const lost = await project.start('brenta', { DATABASE_URL, DATABASE_CERTIFICATE: 'prod-ca-2021.crt' });
    expect((await post(`${lost.url}/clock`, {}, { 'X-Clock-Secret': secrets.clock })).status).toBe(500);
    expect(lost.log()).toContain('DATABASE_CERTIFICATE and DATABASE_URL');
  });

  test('a browser may call, and a missing setting is said in one sentence', async () => {
    const lacking = await project.start('brenta', { CLOCK_SECRET: '' });
    // The header equals the empty setting. That must not count as a match, so the answer is 503
    // and not 200.
    const { status, content } = await post(`${lacking.url}/clock`, {}, { 'X-Clock-Secret': '' });
    expect([status, content.message]).toEqual([
      503,
      expect.stringMatching(/^The setting CLOCK_SECRET is missing[^.]+\.$/),
    ]);
    expect(lacking.log()).toContain(content.message);

    // The limit is no number and the server no address. `AI_WRITER` itself causes no slip, so
    // exactly two are expected.
    const wrong = { AI_WRITER: 'https://writer.example', AI_WRITER_LIMIT: 'many', CLOUD_SERVER: 'cloud' };
    const slipped = await project.start('brenta', wrong);
    const answer = await post(`${slipped.url}/clock`, {}, { 'X-Clock-Secret': secrets.clock });
    const slips = [expect.stringContaining('AI_WRITER_LIMIT'), expect.stringContaining('CLOUD_SERVER')];
    // Slips in optional settings don't stop the clock: it answers 200 and lists them.
    expect(answer).toEqual({ status: 200, content: { slips } });
    for (const slip of answer.content.slips) expect(slipped.log()).toContain(slip);

    // Browsers ask this way before the real request, and without a token, so it has to be answered
    // without one.
    const { headers } = await fetch(one.url, {
      method: 'OPTIONS',
      headers: { Origin: 'https://example.com' },
    });
    expect(headers.get('Access-Control-Allow-Origin')).toBe('*');
    expect(headers.get('Access-Control-Allow-Headers')).toContain('authorization');
  });
});

describe('a file', () => {
  const content = new Uint8Array([0, 1, 2]);
  const put = (address: string, headers: Record<string, string>, body = content) =>
    fetch(address, { method: 'PUT', headers, body });

  test('goes straight from the phone to the storage, and whoever gets to see it has its address', async () => {
    const anna = await newPerson('Анна', one);
    const { uri, address, headers } = await anna.call('media_upload', { mimeType: 'image/png', size: 3 });
    // The same address takes the file twice, so a phone that has lost the first answer can simply
    // send again.
    for (const _ of ['sent', 'sent again']) expect((await put(address, headers)).status).toBe(200);
    const { mediaUrls } = await anna.call('profile', { avatar: uri });
    // Fetched without any header: knowing the address is enough.
    const shown = await fetch(mediaUrls[uri]);
    expect(new Uint8Array(await shown.arrayBuffer())).toEqual(content);
    expect([shown.headers.get('Content-Type'), shown.headers.get('Cache-Control')]).toEqual([
      'image/png',
      'max-age=86400',
    ]);
  });

  test('that a browser could run arrives as mere bytes, or not at all', async () => {
    const anna = await newPerson('Анна', one);
    // Both kinds can contain scripts, which would run if a browser were told the true type.
    for (const mimeType of ['image/svg+xml', 'text/html']) {
      const { uri, address, headers } = await anna.call('media_upload', { mimeType, size: 3 });
      // Claims the dangerous type in place of the one in the headers that the function gave out.
      const refused = [put(address, { ...headers, 'Content-Type': mimeType })];
      // Sends 31 MiB to an address that was asked for with a size of 3 bytes.
      refused.push(put(address, headers, new Uint8Array(31 * 1024 * 1024)));
      expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([400, 400]);
      await put(address, headers);
      // The other way to store a file, through the function itself, has to end in the same
      // harmless type.
      const old = await anna.call('media', { base64: 'AAEC', mimeType });
      for (const reference of [uri, old.uri]) {
        const { mediaUrls } = await anna.call('profile', { avatar: reference });
        const { status, headers: served } = await fetch(mediaUrls[reference]);
        expect([status, served.get('Content-Type')]).toEqual([200, 'application/octet-stream']);
      }
    }
  });

  test('goes the way that phones go', async () => {
    const server = 'https://cloud.example.com';
    // With this setting, the addresses for sending and for reading both have to begin with that
    // server. Only the addresses are compared, and nothing is sent there.
    const anna = await newPerson('Анна', await project.start('brenta', { CLOUD_SERVER: server }));
    const { uri, address } = await anna.call('media_upload', { mimeType: 'image/png', size: 3 });
    const { mediaUrls } = await anna.call('profile', { avatar: uri });
    for (const way of [address, mediaUrls[uri]]) expect(way).toMatch(`${server}/storage/v1/object/`);
  });

  test('that may have arrived though the storage has failed goes with the account', async () => {
    const { receivers } = project;
    const anna = await newPerson('Анна', one);
    // First the storage answers with an error, then the connection breaks. Either way the function
    // can't know whether the file was kept.
    for (const failure of [[507, {}], 'break'] satisfies Reply[]) {
      receivers.on('/storage', () => failure);
      await expect(anna.call('media', { base64: 'AAEC', mimeType: 'image/png' })).rejects.toThrow('500');
      await expect(anna.call('media_upload', { mimeType: 'image/png', size: 3 })).rejects.toThrow('500');
    }
    // The receivers keep refused requests too, so this collects the name of each file that the
    // storage was asked about.
    const asked = receivers.at('/storage').map(({ path }) => path.split('/').at(-1));
    // The storage has to work again before the account is deleted, or the removal would fail as
    // well.
    receivers.on('/storage', () => [200, {}]);
    const plan = await anna.call('account_action_preview');
    await anna.call('account_action', { ...plan, action: 'delete', word: 'удалить', requestId: 'failed' });
    const removed = receivers
      .at('/storage')
      .flatMap(({ method, body }) => (method === 'DELETE' ? body.prefixes : []));
    // The names must match exactly, so each has to be on record although storing it has failed.
    // They are sorted, as the order of removal doesn't matter.
    expect(removed.sort()).toEqual(asked.sort());
  });
});

describe('push', () => {
  test('the notices of a request leave together, short enough, and a dead phone is dropped', async () => {
    const { receivers, database } = project;
    const { anna, boris } = await newPair('alive', 'dead');
    const dead = { status: 'error', details: { error: 'DeviceNotRegistered' } };
    // The service answers 200 for the whole request, with one result for each notice in the same
    // order. Only the result tells that a phone is gone.
    receivers.on('/push', ({ body }) => [
      200,
      { data: body.map(({ to }: { to: string }) => (to === 'dead' ? dead : { status: 'ok' })) },
    ]);

    // Each of these characters takes 4 bytes in UTF-8, so the text has 6000 bytes and can't fit
    // into the 4096 checked below.
    await anna.write('😘'.repeat(1500));
    const phones = () => database.query('SELECT token FROM push_tokens WHERE user_id = $1', [boris.id]);
    // The phone is dropped after the message has been answered, so the test has to wait for it.
    await eventually(async () => (await phones()).length < 2);
    expect(await phones()).toEqual([{ token: 'alive' }]);
    const notice = {
      channelId: 'couple',
      body: expect.stringMatching(/^😘+…$/u),
      data: { deliveryId: expect.any(String) },
    };
    // One request with two notices, one for each phone.
    expect(receivers.at('/push')).toMatchObject([{ body: [notice, notice] }]);
    expect(Buffer.byteLength(JSON.stringify(receivers.at('/push')[0]?.body[0]))).toBeLessThan(4096);
  });

  // The number is the most requests allowed. With the details, 3 are enough: the refused one and
  // one for each project. Without them, halving needs up to 7: five phones are refused, then
  // three, then two, and the groups of 2, 1, 1 and 1 get through.
  test.each([
    ['and the service says which it is', { ours: ['a', 'b', 'c', 'd'], theirs: ['foreign'] }, 3],
    ['and the service says no more', undefined, 7],
  ])('a phone of another project keeps no notice from the others, %s', async (_, details, requests) => {
    const { receivers } = project;
    const phones = ['a', 'foreign', 'b', 'c', 'd'];
    const { anna } = await newPair(...phones);
    const told: string[] = [];
    receivers.on('/push', ({ body }) => {
      const tokens: string[] = body.map(({ to }: { to: string }) => to);
      // A mixed request is refused as a whole, so none of its phones has been told. The foreign
      // phone alone is fine.
      if (tokens.length > 1 && tokens.includes('foreign'))
        return [400, { errors: [{ code: 'PUSH_TOO_MANY_EXPERIENCE_IDS', details }] }];
      told.push(...tokens);
      return [200, { data: tokens.map(() => ({ status: 'ok' })) }];
    });
    await anna.write('Привет');
    await eventually(() => told.length === phones.length);
    // Comparing the whole list also shows that no phone was told twice.
    expect(told.sort()).toEqual(phones.sort());
    expect(receivers.at('/push').length).toBeLessThanOrEqual(requests);
  });

  test('a service that hangs or refuses delays no reply, and gets the notices a minute later', async () => {
    const { receivers, database } = project;
    const { anna, boris } = await newPair('phone');
    // Does nothing until a request has reached the service. Only then is it replaced by the
    // function that ends the wait, so the test must see the request before it calls this.
    let release = (_reply: Reply) => {};
    receivers.on('/push', () => new Promise((resolve) => (release = resolve)));

    await anna.write('Раз');
    await eventually(() => receivers.at('/push').length === 1);
    // The message was answered before the push service has answered. The refusal comes only now, and is still logged.
    release([429, {}]);
    await eventually(() => one.log().includes('The push service answered 429'));
    // From here on the connection breaks without any answer, a different failure from the refusal
    // above.
    receivers.on('/push', () => 'break');
    await anna.write('Два');
    // The receivers count from the start of the test, so the hanging request is the first and this
    // one the second.
    await eventually(() => receivers.at('/push').length === 2);
    await anna.write('Три');
    await eventually(() => receivers.at('/push').length === 3);
    expect(await boris.reads()).toEqual(['Раз', 'Два', 'Три']);

    const waiting = () => database.query('SELECT notice FROM notices_to_send');
    // The notices are saved after the replies, so this waits until all three are there.
    await eventually(async () => (await waiting()).length === 3);
    // Forgets the failed requests and the broken reply, so that below only those of the clock are
    // seen.
    receivers.reset();
    // Another instance sends what was left over, so the notices must wait in the database and not
    // in the memory of the first.
    expect((await post(`${other.url}/clock`, {}, { 'X-Clock-Secret': secrets.clock })).status).toBe(200);
    // Joins the notices of all requests, since it doesn't matter how they are divided.
    const told = receivers
      .at('/push')
      .flatMap(({ body }) => body.map((notice: { body: string }) => notice.body));
    expect(told.sort()).toEqual(['Два', 'Раз', 'Три']);
    expect(await waiting()).toEqual([]);
  });
});

test('the database calls the clock only when work is due, and a call without the secret does nothing', async () => {
  const { receivers, database } = project;
  const { anna } = await newPair('clock-phone');
  // Does by hand what is due each minute, and takes the requests out of the queue so that the next
  // call sees only new ones. The requests aren't sent here: the test posts them itself.
  const minutePasses = async () => {
    await database.query('SELECT private.call_clock()');
    return database.query<{ url: string; body: object; headers: Record<string, string> }>(
      'DELETE FROM net.http_request_queue RETURNING *',
    );
  };
  // Without the address and the secret in the vault, the clock fails with a message instead of
  // silently doing nothing.
  await expect(minutePasses()).rejects.toThrow('The clock needs the secrets');
  await database.query(
    "INSERT INTO vault.decrypted_secrets VALUES ('project_address', 'https://project'), ('clock_secret', $1)",
    [secrets.clock],
  );
  // The secrets are there now, but no work is due, so no request is queued.
  expect(await minutePasses()).toEqual([]);

  // Three seconds from now, which leaves time to create the surprise and still keeps the wait
  // short.
  const remindAt = Date.now() + 3000;
  await anna.send({
    type: 'DATE_SURPRISE_CREATE',
    id: 'secret',
    materialId: catalogueMaterials.find((material) => material.date && !materialAdult(material))?.id,
    scheduledAt: remindAt + 3_600_000,
    remindAt,
    leadMinutes: 60,
    preparation: 'Тёплые носки',
    timezone: 'Europe/Moscow',
    now: remindAt - 3000,
  });
  // Waits until just after the reminder is due, 10 milliseconds to be sure.
  await pause(remindAt - Date.now() + 10);
  // No secret, a wrong one, and the good token of a user, which must not open the clock either.
  for (const headers of [undefined, { 'X-Clock-Secret': 'tock' }, bearer(anna.token)]) {
    expect((await post(`${other.url}/clock`, {}, headers)).status).toBe(401);
  }
  expect(other.log()).toContain('the setting CLOCK_SECRET is not the clock_secret');
  const [call] = await minutePasses();
  expect(call?.url).toBe('https://project/functions/v1/brenta/clock');
  // The refused calls have sent nothing, although the reminder was due already.
  expect(receivers.at('/push')).toEqual([]);

  // Posts the request just as the database has queued it, so its headers must carry the right
  // secret.
  expect((await post(`${other.url}/clock`, call?.body ?? {}, call?.headers)).status).toBe(200);
  expect(receivers.at('/push')[0]?.body).toMatchObject([{ to: 'clock-phone' }]);
  // The reminder has been sent and is no longer due, so it causes no second call.
  expect(await minutePasses()).toEqual([]);
  // With `true` it calls in any case, for an operator who wants to see whether the function answers.
  await database.query('SELECT private.call_clock(true)');
  // Nobody has work due, so the list is empty. `/clock` passes it on as an empty list, which isn't
  // the same as no list.
  expect(await database.query('DELETE FROM net.http_request_queue RETURNING body')).toEqual([
    { body: { people: [] } },
  ]);
});

describe('the bot', () => {
  const chat = { id: 77, type: 'private' };
  // Sends an update as Telegram does, with the webhook's secret in a header. Tests may give
  // another secret to be refused.
  const tell = (update: object, secret = secrets.webhook) =>
    post(`${telegram.url}/webhook`, update, { 'X-Telegram-Bot-Api-Secret-Token': secret });
  // What Telegram sends when somebody presses a button. Message 5 is the one that has the button,
  // which the bot can then edit.
  const press = (data: string) => ({
    callback_query: { id: 'p', from: { id: 77 }, data, message: { message_id: 5, chat } },
  });
  // The bot speaks only after it has answered the webhook, so this waits. It takes the first
  // request of this kind, which is the right one because the receivers are reset after each test.
  const said = async (method: string) =>
    (await eventually(() => project.receivers.at(`/telegram/bot${secrets.bot}/${method}`)[0])).body;

  /** A phone asks to be signed in, and its person opens the link. */
  async function openLink() {
    const { content: challenge } = await post(telegram.url, { operation: 'begin', purpose: 'login' });
    // Opening the link makes Telegram send `/start` with the link's parameter, so the text is
    // built from the challenge's address.
    await tell({ message: { chat, text: `/start ${new URL(challenge.url).searchParams.get('start')}` } });
    const { reply_markup: buttons } = await said('sendMessage');
    // May be called repeatedly, as a phone does while it waits.
    const finish = () => post(telegram.url, { ...challenge, operation: 'finish' });
    return { button: buttons.inline_keyboard[0][0].callback_data, finish };
  }

  test('signs a person in once they press its button, also when Telegram is out of reach', async () => {
    const { receivers, database } = project;
    const { button, finish } = await openLink();
    for (const secret of ['', 'wrong']) expect((await tell(press(button), secret)).status).toBe(401);
    expect(telegram.log()).toContain('TELEGRAM_WEBHOOK_SECRET is not the secret_token');
    // Still pending: neither opening the link nor the two refused presses have confirmed anything.
    expect((await finish()).content).toEqual({ pending: true });

    receivers.on('/telegram', () => 'break');
    // The press has to count even though the bot can't reply, since the challenge is confirmed
    // before the bot's messages are sent.
    expect((await tell(press(button))).status).toBe(200);
    await eventually(() => telegram.log().includes('Telegram was not reached'));
    // The bot's token is part of the address of each request to Telegram, so an error logged with
    // its address would reveal it.
    expect(telegram.log()).not.toContain(secrets.bot);

    receivers.on('/auth/v1/admin/users', () => [503, {}]);
    // The failure comes before the challenge's lifetime is shortened, so the phone can finish the
    // same challenge later.
    expect((await finish()).status).toBe(500);
    // Creates a real user in the test database, since the function goes on to link the new id and
    // read its row.
    receivers.on('/auth/v1/admin/users', async ({ body }) => [
      200,
      { id: await database.signUp(body.email, body.app_metadata) },
    ]);
    receivers.on('/auth/v1/admin/generate_link', ({ body }) => [200, { hashed_token: `for ${body.email}` }]);
    // Two requests at once still make one account.
    const [{ content }, again] = await Promise.all([finish(), finish()]);
    expect(content).toEqual({ tokenHash: `for ${content.email}`, email: content.email, created: true });
    expect(again.content).toEqual(content);
    // One row means that nothing is left of a user made by the slower request, in `auth.users`
    // either.
    expect(
      await database.query(
        "SELECT email, telegram_only FROM auth.users LEFT JOIN users USING (email) WHERE email LIKE '%.invalid'",
      ),
    ).toEqual([{ email: content.email, telegram_only: true }]);
  });

  test('says so when nobody waits for the button any more', async () => {
    // Has the form of a start code, 32 hex digits, but belongs to no challenge.
    await tell(press('0'.repeat(32)));
    // The bot changes the message with the button instead of sending a new one, so the number has
    // to be that of the pressed message.
    expect(await said('editMessageText')).toMatchObject({
      message_id: 5,
      text: expect.stringContaining('не действует'),
    });
  });
});
