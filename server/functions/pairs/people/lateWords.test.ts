/*
 * Checks against one running test server what becomes of a message that reaches it after its
 * writer has parted from the partner or moved to another dialogue. The helpers build a meeting,
 * keep the pair's id and role as they were then, and replay a message later as `past_action`,
 * which `withLeftPair` puts into the present pair, puts into the old one or refuses. What people
 * see is read back through `bootstrap`. The tests share the server and its clock, but each one
 * signs in people of its own.
 */
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';

/** What was said to a partner without a connection arrives when the two aren't together any more. */

let server: TestServer;
/**
 * Milliseconds by which the server's clock runs ahead. The times that the tests write into
 * messages come from the plain `Date.now()` and don't move with it.
 */
let ahead = 0;
beforeAll(async () => {
  // The function reads `ahead` anew at each call, so a test can move the time while the server is
  // running.
  server = await startTestServer({ now: () => Date.now() + ahead });
});
afterAll(() => server.close());

/**
 * The phone matters here, not only the person: the one used for leaving can't deliver anything
 * late to that pair afterwards, unless the pair waits for the person's return.
 */
async function leave(phone: Phone) {
  const plan = await phone.call('account_action_preview');
  const requestId = crypto.randomUUID();
  await phone.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId });
}

async function couple() {
  const [anna, boris] = await server.newPair();
  // Her second phone has no connection when she leaves on the first one.
  const hers = await server.anotherPhone(anna);
  await live(anna, boris);
  const { pair } = await anna.call('bootstrap');
  // The text is also the message's id, so a test can delete a message by its words. Without a
  // second argument the message is made at the moment of the call, so whether `say` runs before or
  // after `leave` decides if it still counts.
  const say = (text: string, now = Date.now()): StoreAction => ({
    type: 'MESSAGE',
    message: chatMessage({ id: text, from: pair.role, text }),
    to: boris.id,
    now,
  });
  // Goes on naming the pair that `couple` has read, wherever the two are by now. Calls that leave
  // out `operationId` repeat the same operation, as a phone does that got no answer.
  const sayLate = (phone: Phone, action: StoreAction, operationId = 'late') =>
    phone.call('past_action', { pairId: pair.id, operationId, action });
  return { anna, hers, boris, pair, say, sayLate };
}

const wordsOf = async (phone: Phone) =>
  (await phone.call('bootstrap')).state.messages.map(({ text }: { text: string }) => text);

test('it was said before she has left, and he finds it where the two have been', async () => {
  const { anna, hers, boris, say, sayLate } = await couple();
  // Made before she leaves, since `mayStillSay` compares this time with the one at which they
  // parted.
  const love = say('Люблю тебя');
  await leave(anna);
  await sayLate(hers, love);
  await sayLate(hers, love);
  expect(await wordsOf(boris)).toEqual(['Люблю тебя']);
  expect(await wordsOf(anna)).toEqual([]);

  // What she says after leaving doesn't reach him, and she can't delete anything there.
  await expect(sayLate(hers, say('А ещё!', Date.now() + 1000), 'later')).rejects.toThrow('PAIR_CHANGED');
  // Refused for its type alone: `withLeftPair` lets only messages and voice messages through,
  // before it looks at any pair.
  await expect(sayLate(hers, { type: 'MESSAGE_DELETE', id: 'Люблю тебя' }, 'gone')).rejects.toThrow(
    'PAIR_CHANGED',
  );
  // Neither the phone on which she has left nor one that has signed in since can have anything from before.
  for (const phone of [anna, await server.anotherPhone(anna)]) {
    await expect(sayLate(phone, say('И вот ещё'), 'by-hand')).rejects.toThrow('PAIR_CHANGED');
  }
  // He was never one of the two, so `readLeftPair` finds no row for him, although he sends the
  // right pair id.
  const stranger = await server.newPhone('Гриша');
  await expect(sayLate(stranger, love)).rejects.toThrow('PAIR_CHANGED');

  await boris.call('invite_accept', await anna.call('invite_create'));
  // This was said long after the parting by the message's own time, but Boris is her partner
  // again. So it goes into their present pair, where `mayStillSay` isn't asked.
  await sayLate(hers, say('Привет'), 'here');
  expect(await wordsOf(anna)).toEqual(['Люблю тебя', 'Привет']);

  await leave(anna);
  // Eight days are 691,200,000 ms and `LONGEST_DELAY` is 604,800,000 ms. The message itself was
  // made before they parted, so it is the delay that rules it out.
  ahead = 8 * 86_400_000;
  await hers.client.auth.refreshSession();
  await expect(sayLate(hers, love, 'too-late')).rejects.toThrow('PAIR_CHANGED');
  ahead = 0;
});

test('he has left, and «Вернись» waits for him while she is with somebody else', async () => {
  const { anna, boris, say, sayLate } = await couple();
  await leave(boris);
  const vera = await server.newPhone('Вера');
  await vera.call('invite_accept', await anna.call('invite_create'));
  // Said after Boris had left, so its time alone would rule it out. It is accepted because the old
  // pair waits for Anna's return, and then neither time nor phone counts.
  await sayLate(anna, say('Вернись'));
  expect(await wordsOf(vera)).toEqual([]);
  await leave(vera);
  expect(await wordsOf(anna)).toEqual(['Вернись']);
  await boris.call('invite_accept', await anna.call('invite_create'));
  expect(await wordsOf(boris)).toEqual(['Вернись']);
});

test('what somebody has said to themselves waits for them while they are with somebody else', async () => {
  const [oleg, vera] = [await server.newPhone('Олег'), await server.newPhone('Вера')];
  // Has to be read before he accepts the invitation, since afterwards `bootstrap` would describe
  // the pair with Vera.
  const { pair } = await oleg.call('bootstrap');
  await oleg.call('invite_accept', await vera.call('invite_create'));
  const message = chatMessage({ id: 'ring', from: pair.role, text: 'Кольцо, 17' });
  await oleg.call('past_action', {
    ...{ pairId: pair.id, operationId: 'ring' },
    action: { type: 'MESSAGE', message, now: Date.now() },
  });
  expect([await wordsOf(vera), await wordsOf(oleg)]).toEqual([[], []]);
  await leave(oleg);
  expect(await wordsOf(oleg)).toEqual(['Кольцо, 17']);
});

test.each(['action', 'past_action'])(
  'what somebody has said to themselves before a silent visit isn’t for the visitor, sent as %s',
  async (operation) => {
    const [oleg, vera] = [await server.newPhone('Олег'), await server.newPhone('Вера')];
    const join = async () => oleg.call('invite_accept', await vera.call('invite_create'));
    const { pair } = await oleg.call('bootstrap');
    const message = chatMessage({ id: 'ring', from: pair.role, text: 'Кольцо, 17' });
    // There is no `to`, so it matches no partner. Even while Oleg is with Vera, `withLeftPair`
    // therefore takes it to his own pair and not to their common one.
    const ring = {
      pairId: pair.id,
      operationId: 'ring',
      action: { type: 'MESSAGE', message, now: Date.now() },
    };
    await join();
    const hello = chatMessage({ id: 'hello', from: 'partner', text: 'Привет' });
    // Gives the two a common past, so that Vera has something to come back to and the last check
    // can tell the two dialogues apart.
    await oleg.send({ type: 'MESSAGE', message: hello, to: vera.id });
    await leave(vera);
    // His second phone gets a connection while he is alone, or when the two are together again.
    if (operation === 'action') await oleg.call(operation, ring);
    await join();
    await live(oleg, vera);
    if (operation === 'past_action') await oleg.call(operation, ring);
    expect(await wordsOf(vera)).toEqual(['Привет']);
    await leave(oleg);
    expect(await wordsOf(oleg)).toEqual(['Кольцо, 17']);
  },
);

test('a phone that keeps asking in vain doesn’t lose its say, and nobody is flooded by one who has gone', async () => {
  const { anna, hers, boris, say, sayLate } = await couple();
  const love = say('Люблю тебя');
  await leave(anna);
  // Dated a second ahead, and so after the parting: each attempt with it is refused.
  const inVain = say('А ещё!', Date.now() + 1000);
  const times = Array.from({ length: 310 }, (_, time) => `${time}`);
  await Promise.allSettled(times.map((time) => sayLate(hers, inVain, `vain-${time}`)));
  await sayLate(hers, love);
  expect(await wordsOf(boris)).toEqual(['Люблю тебя']);
  // The same message under 310 different operation ids. Unlike the refused attempts before, these
  // use up what she may still send to that pair.
  await Promise.allSettled(times.map((time) => sayLate(hers, love, time)));
  // Takes over the time of `love`, so that it would count as said before the parting and only the
  // number of attempts stands against it.
  await expect(sayLate(hers, say('Ответь', love.now), 'more')).rejects.toThrow('TOO_MANY_ATTEMPTS');
});

/** Anna has written to Boris without a connection before the two had a common past. Now they are together there. */
async function letterFromBefore() {
  const people = ['Анна', 'Борис'].map((name) => server.newPhone(name));
  const [anna, boris] = (await Promise.all(people)) as [Phone, Phone];
  const join = async (host: Phone, guest: Phone) =>
    guest.call('invite_accept', await host.call('invite_create'));
  const hers = await server.anotherPhone(anna);
  await join(anna, boris);
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'hello', text: 'Привет' }) });
  const { pair } = await anna.call('bootstrap');
  const message = chatMessage({ id: 'late', from: pair.role, text: 'Скучаю', createdAt: Date.now() });
  const action: StoreAction = { type: 'MESSAGE', message, to: boris.id, now: Date.now() };
  const letter = { pairId: pair.id, operationId: 'late', action };
  await leave(boris);
  // Now Boris invites, while Anna did so the first time. Her role may thus differ from the one in
  // the letter, and `withLeftPair` has to swap the slots then.
  await join(boris, anna);
  return { anna, boris, hers, join, letter };
}

test('it was said to one who was away, and they are together again when it arrives', async () => {
  const { boris, hers, letter } = await letterFromBefore();
  await hers.call('past_action', letter);
  expect(await wordsOf(boris)).toEqual(['Привет', 'Скучаю']);
  expect((await boris.call('bootstrap')).state.messages.at(-1).from).toBe('partner');
});

type Letter = Awaited<ReturnType<typeof letterFromBefore>>;
/**
 * Each way gets the same meeting and brings the letter into Anna's own dialogue. While she is
 * alone there an ordinary `action` does it; while she is elsewhere it takes `past_action`.
 */
const ways: [string, (met: Letter) => Promise<unknown>][] = [
  [
    'when she has left him and is alone',
    async ({ anna, hers, letter }) => {
      await leave(anna);
      await hers.call('action', letter);
      expect(await wordsOf(anna)).toEqual(['Скучаю']);
    },
  ],
  [
    'before she has a past with somebody else',
    async ({ anna, hers, join, letter }) => {
      await leave(anna);
      await hers.call('action', letter);
      const vera = await server.newPhone('Вера');
      await join(vera, anna);
      await live(vera, anna);
      await leave(anna);
      expect(await wordsOf(anna)).toEqual(['Скучаю']);
    },
  ],
  [
    'when he has left her where the two were',
    async ({ boris, hers, letter }) => {
      await leave(boris);
      await hers.call('past_action', letter);
    },
  ],
];

test.each(ways)(
  'it arrives in her own dialogue %s, and he finds it when they meet again',
  async (_, arrive) => {
    const met = await letterFromBefore();
    const { anna, boris, join } = met;
    // Said in the common dialogue after the letter was written, so the order below shows that the
    // letter is placed by its arrival and not by its time.
    await boris.send({ type: 'MESSAGE', message: chatMessage({ id: 'answer', text: 'И тебе' }) });
    await arrive(met);
    await join(boris, anna);
    // It comes last, where he sees it, like everything that arrives late.
    expect(await wordsOf(boris)).toEqual(['Привет', 'И тебе', 'Скучаю']);

    // It comes only once.
    await anna.send({ type: 'MESSAGE_DELETE', id: 'late' });
    // Parting and meeting once more would bring the letter back if a copy had stayed in her own
    // dialogue. The last check looks for one there directly.
    await leave(boris);
    await join(anna, boris);
    expect(await wordsOf(boris)).toEqual(['Привет', 'И тебе']);
    await leave(anna);
    expect(await wordsOf(anna)).toEqual([]);
  },
);
