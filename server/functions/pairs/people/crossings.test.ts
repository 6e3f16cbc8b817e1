/*
 * Lets requests overlap or repeat and checks that nobody loses a pair, reads what is another's or
 * sees a needless error. Some tests send real requests in parallel to `server`; others use
 * `functions`, where `personOf` can give one person a changed database or storage. `atEachPause`
 * builds on that to place a second event at each step of a request. The last tests need no
 * overlap: they send actions again, or with forged or guessed contents, and look at what the other
 * person gets.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import type { Note } from '@/domain/records/notes';
import { clockWork } from '@/server/functions/clockWork';
import { readPair } from '@/server/functions/pairs/changePair';
import { Outdated } from '@/server/functions/pairs/state/revisions';
import type { Database } from '@/server/functions/services';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { chatMessage } from '@/store/testing/pairState';
import { deleteAccount } from './deletion';

/** What goes wrong only when two requests cross, or one of them comes twice. */

let server: TestServer;
let functions: Functions;
beforeAll(async () => {
  server = await startTestServer({ functions: { trials: true } });
  functions = await openFunctions();
});
afterAll(async () => {
  await server.close();
  await functions.close();
});

/**
 * Only prepares the request and doesn't send it. A test can then send it twice with one
 * `requestId`, or let it race with something else without the preview taking part in the race.
 */
const accountAction = async (phone: Pick<Phone, 'call'>, action: 'leave' | 'delete', requestId: string) => {
  const { pairId, revision } = await phone.call('account_action_preview');
  const word = action === 'leave' ? 'покинуть' : 'удалить';
  return { action, word, pairId, revision, requestId };
};
const twoPhones = async () => [await server.newPhone('Анна'), await server.newPhone('Борис')] as const;

test('whoever joins while the other one deletes their account is left with a pair', async () => {
  const { database, services, come } = functions;
  const [host, guest] = [await come('Анна'), await come('Борис')];
  // `account` and `turn` are read before the guest joins and are out of date when the deletion
  // uses them. The deletion has to notice this inside its transaction and throw `Outdated`. If it
  // went on, it would delete a pair in which the guest already is.
  const { account, turn } = await readPair(services, host.id);
  // The host's deletion has read that nobody else is in the pair. Before it goes on, the guest comes.
  const { pair } = await guest.call('invite_accept', await host.call('invite_create'));
  const deletion = database.transaction((db) => deleteAccount(services, db, account, turn));
  await expect(deletion).rejects.toThrow(Outdated);
  expect((await guest.call('bootstrap')).pair.id).toBe(pair.id);
});

test.each(['leave', 'delete'] as const)(
  'nobody is kept in a pair by one who never stops: %s',
  async (action) => {
    const { database } = functions;
    const [host, guest] = await functions.newPair();
    let tries = 0;
    // A database in which each transaction finds the revisions changed since they were read. Only
    // `transaction` is replaced; the rest is passed through.
    const busy: Database = {
      ...database,
      async transaction(work) {
        tries += 1;
        // Puts an end to endless retries. Leaving must get through within 20 tries although the
        // revision moves before each one, so retrying alone can't be what makes it succeed.
        if (tries > 20) throw new Error('They are still there');
        // The partner, on another server, changes the pair right before each try.
        await database.query('UPDATE pair_revisions SET revision = revision + 1');
        return database.transaction(work);
      },
    };
    // The busy database is given to this person's instance only. The host below reads through the
    // usual one.
    await functions.personOf(guest.id, { database: busy }).act(action);
    expect((await host.call('bootstrap')).pair.connected).toBe(false);
  },
);

type Request = (phone: Person) => Promise<unknown>;

/**
 * Tries a request against something else that happens at the same time, at every possible moment. The story is told
 * again and again. In the first round, `standingStill` halts the request before its first question to the database or
 * the storage, runs `meanwhile` on another instance, and lets the request go on. In the second round it does so before
 * the second question, and so on. In the last round `meanwhile` comes after the request.
 */
async function atEachPause(
  story: (
    standingStill: (person: Person, request: Request, meanwhile: () => Promise<void>) => Promise<void>,
  ) => Promise<void>,
) {
  let isOver = false;
  // Suppose a request asks three questions. Rounds 1 to 3 halt it before the first, second and
  // third. In round 4 `asked` ends at 3, which is less than 4, so `meanwhile` runs after the
  // request and the loop stops. A story has to call `standingStill` in each round, as nothing else
  // sets `isOver`.
  for (let place = 1; !isOver; place += 1) {
    await story(async ({ id }, request, meanwhile) => {
      let asked = 0;
      const pausing =
        <Asked extends unknown[], Answer>(ask: (...asked: Asked) => Promise<Answer>) =>
        async (...values: Asked) => {
          asked += 1;
          // The count passes `place` once, so `meanwhile` runs once, however many questions
          // follow. It works through instances without this wrapper, so its own questions are
          // neither counted nor halted.
          if (asked === place) await meanwhile();
          return ask(...values);
        };
      const { database, media } = functions.services;
      const { query, atOnce, transaction } = database;
      // A transaction counts as one question. What its work asks through the handle it is given
      // isn't halted, so `meanwhile` falls before a transaction and not into the middle of it.
      const asking = { query: pausing(query), atOnce: pausing(atOnce), transaction: pausing(transaction) };
      const instance = {
        database: { ...database, ...asking } as Database,
        media: { ...media, save: pausing(media.save) },
      };
      await request(functions.personOf(id, instance));
      isOver = asked < place;
      if (isOver) await meanwhile();
    });
  }
}

const meet = async (host: Person, guest: Person) =>
  guest.call('invite_accept', await host.call('invite_create'));

test.each(['host', 'guest'])(
  'an action of the %s that changes nothing doesn’t tell one what was said to the next',
  async (role) => {
    const visit: Request = (phone) => phone.send({ type: 'RUBY_VISIT', utcOffsetMinutes: 180 });
    await atEachPause(async (standingStill) => {
      const [anna, gleb, boris] = await Promise.all(['Анна', 'Глеб', 'Борис'].map(functions.come));
      if (!anna || !gleb || !boris) return;
      await (role === 'host' ? meet(anna, gleb) : meet(gleb, anna));
      // The first visit is made beforehand, so that the same visit, repeated under
      // `standingStill`, has nothing left to change. It's this empty action that must not answer
      // or save with what was read in another pair.
      await visit(anna);
      // While Anna's request stands still, she changes from Gleb's pair to one with Boris and
      // writes there. When the request goes on, what it knew of her pair is out of date.
      await standingStill(anna, visit, async () => {
        await gleb.act('leave');
        const { pair } = await meet(boris, anna);
        const message = chatMessage({ id: 'm', from: pair.role, text: 'Борис, это тебе' });
        await anna.send({ type: 'MESSAGE', message });
        await anna.send({ type: 'NOTE_SAVE', note: { id: 'n', title: 'Купить чай', text: '', color: '' } });
      });
      // First the message must have reached Boris, or its absence at Gleb's would mean nothing.
      // The note is looked for as well, since it belongs to Anna and has to follow her back to
      // Gleb. The whole state is searched as text, so a leak in any field is found.
      expect(JSON.stringify(await boris.state())).toContain('Борис, это тебе');
      await anna.act('leave');
      await meet(anna, gleb);
      expect(JSON.stringify(await anna.state())).toContain('Купить чай');
      expect(JSON.stringify(await gleb.state())).not.toContain('Борис, это тебе');
    });
  },
);

test('whoever leaves and invites at once leaves no invitation where the other one stays', async () => {
  await atEachPause(async (standingStill) => {
    const [anna, boris] = [await functions.come('Анна'), await functions.come('Борис')];
    await standingStill(
      anna,
      (phone) => phone.call('invite_create'),
      async () => {
        // Here Anna invites, is joined, lives with Boris and leaves, all while her other
        // `invite_create` is halted. That one then goes on from a pair she is no longer in, and an
        // invitation saved there would show up at Boris's.
        await meet(anna, boris);
        await live(anna, boris);
        await anna.act('leave');
      },
    );
    expect((await boris.call('bootstrap')).invitation).toBeUndefined();
  });
});

test.each(['leave', 'delete'] as const)(
  'whoever presses twice has done it once, and reads of no error: %s',
  async (action) => {
    await atEachPause(async (standingStill) => {
      const [, boris] = await functions.newPair();
      // Asked for once, before the halt, so that both presses carry the same `requestId`, pair and
      // revision. There is no `expect`: an error from either press rejects `standingStill` and
      // fails the test.
      const asked = await accountAction(boris, action, randomUUID());
      const press: Request = (phone) => phone.call('account_action', asked);
      await standingStill(boris, press, async () => void (await press(boris)));
    });
  },
);

test('whoever accepts an invitation twice at once reads of no error', async () => {
  await atEachPause(async (standingStill) => {
    const [anna, boris] = [await functions.come('Анна'), await functions.come('Борис')];
    const { code } = await anna.call('invite_create');
    const accept: Request = (phone) => phone.call('invite_accept', { code });
    // The second acceptance may come before, between or after the steps of the first. Both have to
    // succeed, although the one that comes later finds Boris already in the pair.
    await standingStill(boris, accept, async () => void (await accept(boris)));
    expect((await boris.call('bootstrap')).pair.connected).toBe(true);
  });
});

test('a photo that is on its way while its account is deleted doesn’t stay', async () => {
  const { media, now } = functions.services;
  const files = new Set<string>();
  // The storage is replaced by a set of paths. `atEachPause` reads `media.save` anew in each round
  // and so halts this version too, which puts the deletion right before the file is saved in one
  // of the rounds.
  media.save = async (path) => void files.add(path);
  media.remove = async (paths) => paths.forEach((path) => void files.delete(path));
  await atEachPause(async (standingStill) => {
    const anna = await functions.come('Анна');
    // An upload may succeed or be refused because the account is gone, depending on the round. Any
    // other error fails the test.
    const send: Request = (phone) =>
      phone.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' }).catch(({ message }) => {
        expect(message).toBe('401 ACCOUNT_GONE');
      });
    await standingStill(anna, send, () => anna.act('delete'));
    // The file may be saved after the deletion has done its work, so the clock is put three hours
    // forward and the regular work is run to clear up. `now` is the function taken at the start;
    // calling `functions.services.now` here would make it call itself.
    functions.services.now = () => now() + 3 * 3_600_000;
    await clockWork(functions.services);
    functions.services.now = now;
    expect([...files]).toEqual([]);
  });
});

test.each(['host', 'guest'])(
  'whoever leaves a damaged pair has another one, and finds theirs again once it is repaired: %s',
  async (role) => {
    const { database } = functions;
    const [anna, boris] = [await functions.come('Анна'), await functions.come('Борис')];
    const note: Note = { id: 'n', title: 'Кольцо', text: '', color: '', visibility: 'private' };
    // Both notes have the same id and title on purpose. At the end each person must have exactly
    // one, so neither may be lost, doubled or replaced by the other's.
    for (const person of [anna, boris]) await person.send({ type: 'NOTE_SAVE', note });
    const { pair } = await meet(anna, boris);
    await boris.send({
      type: 'MESSAGE',
      message: chatMessage({ id: 'his', from: 'partner', text: 'Привет' }),
    });
    // Damages or repairs the stored notes of this one pair by replacing text in the database, past
    // the server's own checks. With '[{' turned into '{"br' the content is no longer valid JSON;
    // the opposite replacement restores it.
    const change = (from: string, to: string) =>
      database.query(
        `UPDATE state_fields SET content = replace(content, $2, $3) FROM pairs
         WHERE pairs.id = $1 AND pairs.state_id = state_fields.state_id AND field = 'notes'`,
        [pair.id, from, to],
      );
    await change('[{', '{"br');
    // An instance that remembers nothing of the two reads the damaged state.
    const [hers, his] = [anna, boris].map(({ id }) => functions.personOf(id, { database: { ...database } }));
    if (!hers || !his) return;
    const [leaver, other] = role === 'host' ? [hers, his] : [his, hers];
    await leaver.act('leave');
    const gleb = await functions.come('Глеб');
    // The leaver must get a working pair although the old one can't be read. That Gleb finds no
    // messages shows that nothing of the damaged pair has come along.
    await meet(leaver, gleb);
    expect((await gleb.state()).messages).toEqual([]);
    await leaver.act('leave');

    await change('{"br', '[{');
    // The one who stayed invites this time, whichever role they had before, because the shared
    // history is in their pair.
    await meet(other, leaver);
    expect((await hers.state()).messages.map(({ text }) => text)).toEqual(['Привет']);
    for (const person of [hers, his])
      expect((await person.state()).notes).toMatchObject([{ title: 'Кольцо' }]);
  },
);

test("two who accept each other's invitations are together, and both hear so", async () => {
  // Which of the crossing requests the server handles first isn't fixed, so new people try it four
  // times.
  for (let round = 0; round < 4; round += 1) {
    const [anna, boris] = await twoPhones();
    const [hers, his] = [await anna.call('invite_create'), await boris.call('invite_create')];
    const answers = await Promise.allSettled([
      anna.call('invite_accept', { code: his.code }),
      boris.call('invite_accept', { code: hers.code }),
    ]);
    // One request may be refused, for instance because its invitation is used up. But it must not
    // say that the sender is already in a pair, since that pair is the very one they asked for.
    const refused = answers.flatMap((answer) => (answer.status === 'rejected' ? answer.reason.message : []));
    expect(refused).not.toContain('ALREADY_IN_PAIR');
    for (const phone of [anna, boris]) {
      expect((await phone.call('bootstrap')).pair).toMatchObject({ connected: true });
    }
  }
});

// On a PostgreSQL server these two transactions can wait for each other, and it ends one of them (a deadlock).
test('who deletes their account while a former partner comes back is deleted, and no request fails', async () => {
  // Anna's deletion starts at once and Boris's return `delay` milliseconds later. Both requests
  // are prepared beforehand, so that only these two overlap.
  const cross = async (delay: number) => {
    const [anna, boris] = await twoPhones();
    await boris.call('invite_accept', await anna.call('invite_create'));
    await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'm', text: 'Ты где?' }) });
    await boris.call('account_action', await accountAction(boris, 'leave', randomUUID()));
    const invitation = await anna.call('invite_create');
    const deletion = await accountAction(anna, 'delete', randomUUID());
    return Promise.allSettled([
      anna.call('account_action', deletion),
      pause(delay).then(() => boris.call('invite_accept', invitation)),
    ]);
  };
  // Six pairs run in parallel with delays from 0 to 25 milliseconds, to meet the deletion at
  // different stages. Either request may be refused for a reason the server knows; only a
  // `SERVER_ERROR`, as an unhandled deadlock would give, isn't allowed.
  const answers = (await Promise.all([0, 5, 10, 15, 20, 25].map(cross))).flat();
  const refused = answers.flatMap((answer) => (answer.status === 'rejected' ? answer.reason.message : []));
  expect(refused).not.toContain('SERVER_ERROR');
});

test('what was carried out once is confirmed again, in whatever pair its sender is by then', async () => {
  const [anna, boris] = await server.newPair();
  await live(anna, boris);
  const message = chatMessage({ id: 'm', from: 'partner', text: 'Пока' });
  const sent = { operationId: randomUUID(), action: { type: 'MESSAGE', message } };
  await boris.call('action', sent);
  const requestId = randomUUID();
  await boris.call('account_action', await accountAction(boris, 'leave', requestId));
  // In his own dialogue he is "me". There, a new message from "partner" speaks for somebody else and is refused.
  expect((await boris.call('action', sent)).pair).toMatchObject({ connected: false });
  // The action is the same, only the `operationId` is new. So it was the known id that let the
  // repeated one through above, not a lack of checking.
  await expect(boris.call('action', { ...sent, operationId: randomUUID() })).rejects.toThrow();

  // A request to delete is carried out, though the one to leave had the same id.
  await boris.call('account_action', await accountAction(boris, 'delete', requestId));
  await expect(boris.call('bootstrap')).rejects.toThrow('ACCOUNT_GONE');
  expect((await anna.call('bootstrap')).pair.connected).toBe(false);
});

test('only its author hides an entry, and no quote tells what has become a secret', async () => {
  const [anna, boris] = await server.newPair();
  const note: Note = { id: 'n', title: 'Список', text: 'Чай', color: '#403022' };
  await anna.send({ type: 'NOTE_SAVE', note });
  const plan = { id: 'p', title: 'Ужин', date: '', isoDate: '2036-05-01', visibility: 'shared' } as const;
  await anna.send({ type: 'EVENT_SAVE', event: plan });

  const hidden = { visibility: 'private' } as const;
  await expect(boris.send({ type: 'NOTE_SAVE', note: { ...note, ...hidden } })).rejects.toThrow('INVALID');
  await expect(boris.send({ type: 'EVENT_SAVE', event: { ...plan, ...hidden } })).rejects.toThrow('INVALID');
  // Boris may change the shared event itself. What was refused above is only that he hides it.
  await boris.send({ type: 'EVENT_SAVE', event: { ...plan, title: 'Поздний ужин' } });

  await anna.send({ type: 'EVENT_PREVIEW', id: 'p' });
  const { state } = await anna.call('bootstrap');
  const reminder = state.messages.findLast((each: { scheduledEventId?: string }) => each.scheduledEventId);
  await anna.send({ type: 'EVENT_SAVE', event: { ...plan, ...hidden, title: 'Сюрприз для Бориса' } });
  // The quote comes from Anna's side with the new, secret title in it, while the message it points
  // to was made when the event was shared. The server has to keep that text from Boris, so his
  // whole `bootstrap` is searched for it.
  const replyTo = { id: reminder.id, from: 'system', text: 'Сюрприз для Бориса', hasDrawing: false } as const;
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'r', text: 'Помню', replyTo }) });
  expect(JSON.stringify(await boris.call('bootstrap'))).not.toContain('Сюрприз');
});

test('nobody passes on what they can’t see, however well they guess its id', async () => {
  const [anna, boris] = await server.newPair();
  const plan = { id: 'p', title: 'Кольцо', date: '', isoDate: '2036-05-01', visibility: 'private' } as const;
  await anna.send({ type: 'EVENT_SAVE', event: plan });
  await anna.send({ type: 'EVENT_PREVIEW', id: 'p' });
  const { state } = await anna.call('bootstrap');
  // The id is taken from Anna's state and handed to Boris, as if he had guessed it right. He tries
  // it both as a forward and as a quote, and neither may put the hidden title into what he
  // receives.
  const { id, time } = state.messages.findLast(
    (each: { scheduledEventId?: string }) => each.scheduledEventId,
  );
  const guess = { from: 'partner', text: 'Что там?' } as const;
  const forwardedFrom = { id, from: 'system', time } as const;
  const replyTo = { id, from: 'system', text: '', hasDrawing: false } as const;
  await boris.send({ type: 'MESSAGE', message: chatMessage({ ...guess, id: 'f', forwardedFrom }) });
  await boris.send({ type: 'MESSAGE', message: chatMessage({ ...guess, id: 'r', replyTo }) });
  expect(JSON.stringify(await boris.call('bootstrap'))).not.toContain('Кольцо');
  // The reminder is hers, so she may pass it on.
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'hers', text: 'Смотри', forwardedFrom }) });
  expect(JSON.stringify(await boris.call('bootstrap'))).toContain('Кольцо');
});

test('a quote says what the message says', async () => {
  const [anna, boris] = await server.newPair();
  await boris.send({
    type: 'MESSAGE',
    message: chatMessage({ id: 'b', from: 'partner', text: 'Люблю тебя' }),
  });
  // The text in the quote is false on purpose. The server must go by the `id` and fill in what
  // message "b" really says, or anyone could put words into the other one's mouth.
  const replyTo = { id: 'b', from: 'partner', text: 'Ненавижу тебя', hasDrawing: false } as const;
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'a', text: 'Что?', replyTo }) });
  const { state } = await boris.call('bootstrap');
  expect(state.messages.at(-1).replyTo).toMatchObject({ from: 'partner', text: 'Люблю тебя' });
});
