import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Note } from '@/domain/records/notes';
import { callerAccount } from '@/server/functions/accounts';
import {
  accountActionPreview,
  accountAction as carryOut,
} from '@/server/functions/operations/accountActions';
import { inviteAccept, inviteCreate } from '@/server/functions/operations/invitations';
import { readPair } from '@/server/functions/pairs/changePair';
import { Outdated } from '@/server/functions/pairs/state/revisions';
import type { Services } from '@/server/functions/services';
import { openDatabase } from '@/server/local/database';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { chatMessage } from '@/store/testing/pairState';
import { deleteAccount } from './deletion';
import { ensurePair, joinPair } from './membership';

/** What goes wrong only when two things happen at once, or one of them comes again. */

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer({ functions: { trials: true } });
});
afterAll(() => server.close());

const accountAction = async (phone: Phone, action: 'leave' | 'delete', requestId: string) => {
  const { pairId, revision } = await phone.call('account_action_preview');
  const word = action === 'leave' ? 'покинуть' : 'удалить';
  return { action, word, pairId, revision, requestId };
};
const twoPhones = async () => [await server.newPhone('Анна'), await server.newPhone('Борис')] as const;

test('whoever joins while the other one deletes their account is left with a pair', async () => {
  const folder = await newDataFolder();
  const database = await openDatabase(join(folder, 'database'));
  const now = Date.now;
  const services = { database, now, settings: {}, log: () => {} } as unknown as Services;
  const [host, guest] = [randomUUID(), randomUUID()];
  for (const id of [host, guest]) {
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]);
    await ensurePair(services, database, id);
  }
  const { account, turn } = await readPair(services, host);
  const pairId = turn?.membership.pairId ?? '';
  await database.query(
    'INSERT INTO invitations (code, pair_id, invited_by, expires_at) VALUES ($1, $2, $3, $4)',
    ['AAAAAA', pairId, host, now() + 60_000],
  );

  // The one has looked whether anybody is there, and the other one comes.
  await joinPair(services, guest, { code: 'AAAAAA', pairId, invitedBy: host });
  const deletion = database.transaction((db) => deleteAccount(services, db, account, turn));
  await expect(deletion).rejects.toThrow(Outdated);
  expect((await readPair(services, guest)).turn?.membership.pairId).toBe(pairId);

  await database.close();
  rmSync(folder, { recursive: true });
});

/** Two who have only just met, on a database into which a test can reach. */
async function newlyMet() {
  const folder = await newDataFolder();
  const database = await openDatabase(join(folder, 'database'));
  const services = { database, now: Date.now, settings: {}, log: () => {} } as unknown as Services;
  const [host, guest] = [randomUUID(), randomUUID()];
  for (const id of [host, guest]) {
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]);
    await database.query(`UPDATE profiles SET content = '{"nickname":"Анна"}' WHERE user_id = $1`, [id]);
  }
  const call = (id: string, body = {}, own = database) => {
    const caller = { id, sessionId: randomUUID() };
    return { services: { ...services, database: own }, caller, body } as never;
  };
  const { code } = (await inviteCreate(call(host))) as { code: string };
  await inviteAccept(call(guest, { code }));
  const act = async (id: string, action: 'leave' | 'delete', own = database) => {
    const plan = await accountActionPreview(call(id, {}, own));
    const word = action === 'leave' ? 'покинуть' : 'удалить';
    await carryOut(call(id, { ...plan, action, word, requestId: randomUUID() }, own));
  };
  const close = async () => {
    await database.close();
    rmSync(folder, { recursive: true });
  };
  const membershipOf = async (id: string) => (await callerAccount(database, id, Date.now())).membership;
  return { database, host, guest, call, act, membershipOf, close };
}

test.each(['leave', 'delete'] as const)(
  'nobody is kept in a pair by one who never stops: %s',
  async (action) => {
    const { database, host, guest, act, membershipOf, close } = await newlyMet();
    let tries = 0;
    const busy: typeof database = {
      ...database,
      async transaction(work) {
        tries += 1;
        if (tries > 20) throw new Error('They are still there');
        // On another server the partner is always a little quicker.
        await database.query('UPDATE pair_revisions SET revision = revision + 1');
        return database.transaction(work);
      },
    };
    await act(guest, action, busy);
    expect((await membershipOf(host))?.partner).toBeNull();
    await close();
  },
);

test('whoever leaves and invites at once leaves no invitation where the other one stays', async () => {
  const { database, host, guest, call, act, membershipOf, close } = await newlyMet();
  let looks = 0;
  const crossed: typeof database = {
    ...database,
    async query(sql, values) {
      if (sql.includes('may_return')) looks += 1;
      // By now this phone has its pair, and only looks whether anybody else is there.
      if (looks === 3) {
        looks += 1;
        await act(guest, 'leave');
      }
      return database.query(sql, values);
    },
  };
  await inviteCreate(call(guest, {}, crossed));
  expect(looks).toBeGreaterThan(3);
  const invitations = [await membershipOf(host), await membershipOf(guest)].map((each) => each?.invitation);
  expect(invitations).toEqual([null, expect.anything()]);
  await close();
});

test.each(['host', 'guest'] as const)(
  'where what the host had before is damaged, the %s still leaves, and nothing is deleted',
  async (leaver) => {
    const { database, act, membershipOf, close, ...ids } = await newlyMet();
    const { pairId } = (await membershipOf(ids.host)) ?? {};
    await database.query(
      `UPDATE state_fields SET content = '{"br' FROM pair_states JOIN pairs ON pairs.id = pair_id
       WHERE state_fields.state_id = pair_states.id AND pairs.id = $1 AND pairs.state_id <> pair_states.id`,
      [pairId],
    );
    await act(ids[leaver], 'leave');
    const [host, guest] = [await membershipOf(ids.host), await membershipOf(ids.guest)];
    expect([host, guest]).toEqual([
      expect.objectContaining({ partner: null }),
      expect.objectContaining({ partner: null }),
    ]);
    const states = await database.query('SELECT FROM pair_states WHERE pair_id = $1', [pairId]);
    expect(states).toHaveLength(2);
    await close();
  },
);

test("two who accept each other's invitations are together, and both hear so", async () => {
  for (let round = 0; round < 4; round += 1) {
    const [anna, boris] = await twoPhones();
    const [hers, his] = [await anna.call('invite_create'), await boris.call('invite_create')];
    const answers = await Promise.allSettled([
      anna.call('invite_accept', { code: his.code }),
      boris.call('invite_accept', { code: hers.code }),
    ]);
    const refused = answers.flatMap((answer) => (answer.status === 'rejected' ? answer.reason.message : []));
    expect(refused).not.toContain('ALREADY_IN_PAIR');
    for (const phone of [anna, boris]) {
      expect((await phone.call('bootstrap')).pair).toMatchObject({ connected: true });
    }
  }
});

// On a PostgreSQL server the two can wait for each other.
test('who deletes their account while a former partner comes back is deleted, and no request fails', async () => {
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
  // Alone he has the other slot, and this message speaks for somebody else.
  expect((await boris.call('action', sent)).pair).toMatchObject({ connected: false });
  await expect(boris.call('action', { ...sent, operationId: randomUUID() })).rejects.toThrow();

  // The id of the leaving confirms no deletion.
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
  await boris.send({ type: 'EVENT_SAVE', event: { ...plan, title: 'Поздний ужин' } });

  await anna.send({ type: 'EVENT_PREVIEW', id: 'p' });
  const { state } = await anna.call('bootstrap');
  const reminder = state.messages.findLast((each: { scheduledEventId?: string }) => each.scheduledEventId);
  await anna.send({ type: 'EVENT_SAVE', event: { ...plan, ...hidden, title: 'Сюрприз для Бориса' } });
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
  const { id, time } = state.messages.findLast(
    (each: { scheduledEventId?: string }) => each.scheduledEventId,
  );
  const guess = { from: 'partner', text: 'Что там?' } as const;
  const forwardedFrom = { id, from: 'system', time } as const;
  const replyTo = { id, from: 'system', text: '', hasDrawing: false } as const;
  await boris.send({ type: 'MESSAGE', message: chatMessage({ ...guess, id: 'f', forwardedFrom }) });
  await boris.send({ type: 'MESSAGE', message: chatMessage({ ...guess, id: 'r', replyTo }) });
  expect(JSON.stringify(await boris.call('bootstrap'))).not.toContain('Кольцо');
  // Her own reminder she may pass on.
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'hers', text: 'Смотри', forwardedFrom }) });
  expect(JSON.stringify(await boris.call('bootstrap'))).toContain('Кольцо');
});

test('a quote says what the message says', async () => {
  const [anna, boris] = await server.newPair();
  await boris.send({
    type: 'MESSAGE',
    message: chatMessage({ id: 'b', from: 'partner', text: 'Люблю тебя' }),
  });
  const replyTo = { id: 'b', from: 'partner', text: 'Ненавижу тебя', hasDrawing: false } as const;
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'a', text: 'Что?', replyTo }) });
  const { state } = await boris.call('bootstrap');
  expect(state.messages.at(-1).replyTo).toMatchObject({ from: 'partner', text: 'Люблю тебя' });
});
