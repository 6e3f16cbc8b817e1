/*
 * Runs the outbox against a scripted server, a storage and a fake clock, and checks what is sent,
 * in which order, and what stays on the device. A test enqueues actions, sets `answer` to accept,
 * refuse or hold requests, lets the work settle or advances the clock, and then compares `asked`
 * (the requests in order, 'read' being a plain read), `confirmed`, `items`, `status` and the
 * stored items. Restarts are played by opening another queue on the same storage, and browser
 * windows by queues that also share the server's list.
 */
import {
  gate,
  message,
  nameOf,
  outbox,
  react,
  refusal,
  remove,
  settled,
  storedItems,
} from '@/cloud/testing/outboxHarness';
import { deviceRoom, lastingStorage } from '@/platform/storage/lastingStorage';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { memoryWindows } from '@/platform/testing/memoryWindows';
import type { StoreAction } from '@/store/actions';

beforeEach(() => {
  // The fake clock also drives `Date.now()`, on which the test with the locked storage relies to
  // end its eight seconds of failure.
  jest.useFakeTimers();
  // Every wait takes as long as it can.
  jest.spyOn(Math, 'random').mockReturnValue(1);
});
afterEach(() => {
  jest.useRealTimers();
});

/**
 * Brings a queue to rest before the test proper. The start itself reads from the server, so
 * `asked` is emptied afterwards, and the lists that the tests expect hold only what they have
 * caused.
 */
async function started(...args: Parameters<typeof outbox>) {
  const box = outbox(...args);
  await box.queue.start();
  await settled();
  box.asked.length = 0;
  return box;
}

/**
 * Refuses the named requests with the code and accepts all others. The argument may also be
 * 'read', so the read that follows a refusal succeeds unless it is named too.
 */
const refuse =
  (code: string, ...names: string[]) =>
  (name: string) => {
    if (names.includes(name)) throw new Error(code);
  };
/**
 * Builds one action that holds `count` moves of the same game. The game's id is what ties the
 * moves to other actions, such as a wager, that must not overtake them.
 */
const moves = (count: number, id = 'game'): StoreAction => ({
  type: 'LOCAL_GAME_ACTIONS',
  actions: Array.from({ length: count }, () => ({ type: 'GUESS_NEXT', id })) as StoreAction[],
});

describe('sending', () => {
  test('an action is shown at once, written, sent, and shown until it is confirmed', async () => {
    const enqueued: string[] = [];
    const missing: string[] = [];
    let confirmed: string[] = [];
    const box = await started([], {
      base: (state) => {
        confirmed = state;
      },
      // Looks for a gap between the two sources of what is shown. An item that left the outbox
      // before the confirmed state contained it would be in neither list at that moment, and its
      // name would land in `missing`.
      changed: (items) => {
        const shown = [...confirmed, ...items.map(({ action }) => nameOf(action))];
        for (const name of enqueued) if (!shown.includes(name)) missing.push(name);
      },
    });
    for (const name of ['a', 'b', 'c']) {
      enqueued.push(name);
      box.queue.enqueue(message(name));
      await null;
    }
    // The three pauses of one microtask each let the queue react between the actions, yet no
    // request has gone out by now.
    expect(box.asked).toEqual([]);
    await settled();
    // No 'read' follows the three sends, because the answer to a send already brings the confirmed
    // state.
    expect(box.asked).toEqual(['a', 'b', 'c']);
    expect(confirmed).toEqual(['a', 'b', 'c']);
    expect(missing).toEqual([]);
    expect(await box.stored()).toEqual([]);
  });

  test('whatever touches a refused record waits behind it, and everything else goes past', async () => {
    const box = await started();
    box.answer = refuse('STALE_ACTION', 'a');
    for (const action of [message('a'), react('a'), message('b')]) box.queue.enqueue(action);
    await settled();
    expect(box.asked).toEqual(['a', 'b', 'read']);
    // The reaction carries no error of its own: it was never asked, and waits only because its
    // message was refused. Both still count as pending, which gives 2.
    expect(box.items.map(({ error }) => error)).toEqual(['STALE_ACTION', undefined]);
    expect(box.status).toMatchObject({ phase: 'blocked', code: 'STALE_ACTION', failed: true, pending: 2 });
    expect(box.reported).toEqual(['STALE_ACTION']);

    // Even 100 seconds bring no further request, so this refusal is not repeated by a timer. It
    // takes the explicit retry below, which sends the message and then the reaction that waited
    // for it.
    await jest.advanceTimersByTimeAsync(100_000);
    expect(box.asked).toHaveLength(3);
    box.answer = () => {};
    await box.queue.retry();
    expect(box.asked.slice(3)).toEqual(['a', 'MESSAGE_REACT a', 'read']);
    expect(box.status).toMatchObject({ phase: 'ready', failed: false, pending: 0, code: undefined });
  });

  test('what is heavy lets the light go first, but for what belongs to it', async () => {
    const box = await started();
    // The letter is Cyrillic and takes two bytes in UTF-8, so this text alone weighs 100,000
    // bytes. The small reaction to it still has to stay behind it, while the unrelated message
    // goes first.
    const heavy = message('heavy', { text: 'т'.repeat(50_000) });
    for (const action of [heavy, react('heavy'), message('light')]) box.queue.enqueue(action);
    await settled();
    expect(box.asked).toEqual(['light', 'heavy', 'MESSAGE_REACT heavy']);
  });

  test('another refusal is tried again by itself', async () => {
    const box = await started();
    box.answer = refuse('SERVER_ERROR', 'a');
    box.queue.enqueue(message('a'));
    await settled();
    box.answer = () => {};
    // Unlike STALE_ACTION above, this code sets a timer. The first wait is one second, and each of
    // the two attempts is followed by a read.
    await jest.advanceTimersByTimeAsync(1000);
    expect(box.asked).toEqual(['a', 'read', 'a', 'read']);
    expect(box.status.phase).toBe('ready');
  });

  test('one tick of a kind is enough, until it was sent', async () => {
    const box = await started();
    const tick = { type: 'CALENDAR_TICK', now: 1 } as const;
    const slow = gate();
    box.answer = () => slow.opened;
    for (let i = 0; i < 3; i += 1) box.queue.enqueue(tick);
    // The three equal ticks have become one item before anything was sent. The tick that is
    // enqueued after the answer is an item of its own, hence two requests in all.
    expect(box.status.pending).toBe(1);
    slow.open();
    await settled();
    box.queue.enqueue(tick);
    await settled();
    expect(box.asked).toEqual(['CALENDAR_TICK', 'CALENDAR_TICK']);
  });

  test('what was uploaded is not uploaded again', async () => {
    const uploaded: string[] = [];
    const upload = async (action: StoreAction) => {
      uploaded.push(nameOf(action));
      return message(`${nameOf(action)}'`);
    };
    const box = await started([], { upload });
    box.answer = refusal('NETWORK_UNAVAILABLE');
    box.queue.enqueue(message('a'));
    await settled();
    // The result of the upload replaces the action in the storage although sending has failed, so
    // a restart would go on from the uploaded form too.
    expect((await box.stored()).map(({ action }) => nameOf(action))).toEqual(["a'"]);
    box.answer = () => {};
    await jest.advanceTimersByTimeAsync(1000);
    // The second attempt does call `upload` again, but hands it "a'", the result of the first
    // call. With 'a' here again, the photo would travel twice.
    expect(uploaded).toEqual(['a', "a'"]);
  });
});

describe('an outage', () => {
  test('is waited out longer and longer, and nothing counts as refused', async () => {
    const box = await started();
    box.answer = refusal('NETWORK_UNAVAILABLE');
    box.queue.enqueue(message('a'));
    await settled();
    expect(box.status).toMatchObject({ phase: 'offline', code: 'NETWORK_UNAVAILABLE', retrying: false });
    // An outage says nothing about the action itself, so the item gets no `error`. An error would
    // make it look refused and block what depends on it.
    expect(box.items[0]).not.toHaveProperty('error');

    // The wait doubles up to 16 seconds and is then capped at 30, not 32. In the third round, for
    // example, `retries` is 2 and `delay` 4000: three requests stand after 3999 ms, and the fourth
    // goes out one millisecond later. The message enqueued in each round must not bring that
    // moment forward.
    for (const [retries, delay] of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000].entries()) {
      box.queue.enqueue(message(`while offline ${retries}`));
      await jest.advanceTimersByTimeAsync(delay - 1);
      expect(box.asked).toHaveLength(retries + 1);
      await jest.advanceTimersByTimeAsync(1);
      expect(box.asked).toHaveLength(retries + 2);
    }
    // Eight requests have gone out and all were for 'a'. The first failure ends the flush, so the
    // messages behind it are not tried against a connection that is known to be down.
    expect(new Set(box.asked)).toEqual(new Set(['a']));
    expect(new Set(box.reported)).toEqual(new Set(['SYNC_RETRY']));

    const slow = gate();
    box.answer = () => slow.opened;
    // Recovering sends at once instead of waiting for the timer of 30 seconds. Until the answer
    // comes, the status shows `retrying` and `recovering`, and a success clears the latter.
    box.queue.recover();
    await settled();
    expect(box.status).toMatchObject({ phase: 'sending', retrying: true, recovering: true });
    slow.open();
    await settled();
    expect(box.status).toMatchObject({ phase: 'ready', pending: 0, failed: false, recovering: false });

    // The next outage starts from the shortest wait.
    box.asked.length = 0;
    box.answer = refusal('NETWORK_UNAVAILABLE');
    box.queue.enqueue(message('b'));
    await jest.advanceTimersByTimeAsync(1000);
    expect(box.asked).toEqual(['b', 'b']);
  });

  test('of which the device knows leaves no doubt that nothing was sent', async () => {
    let isCutOff = true;
    const box = await started([], { isCutOff: () => isCutOff });
    box.answer = refusal('NETWORK_UNAVAILABLE');
    box.queue.enqueue(message('a'));
    await settled();
    // `tried` means that the server may have got the action. While the device itself reports that
    // it is cut off, the request can't have left, so the mark stays away, and `hasNeverLeft` can
    // still be sure about this item.
    expect((await box.stored())[0]).not.toHaveProperty('tried');
    // The device regains its connection during this attempt, before the failure is known. The
    // request may then have arrived with only its answer lost, so the item has to be marked.
    box.answer = () => {
      isCutOff = false;
      throw new Error('NETWORK_UNAVAILABLE');
    };
    await jest.advanceTimersByTimeAsync(1000);
    expect(await box.stored()).toMatchObject([{ tried: true }]);
  });

  test('that ends while a flush is still failing is over at once', async () => {
    const box = await started();
    const slow = gate();
    // The handler replaces itself before it throws, so exactly the first request fails and the
    // next one is accepted.
    box.answer = async () => {
      await slow.opened;
      box.answer = () => {};
      throw new Error('NETWORK_UNAVAILABLE');
    };
    box.queue.enqueue(message('a'));
    await settled();
    // The connection is reported back while the request is still held, and that request then
    // fails. The clock isn't advanced, so the second 'a' can't come from the retry timer: the news
    // must be remembered until the flush has ended, as `restart` is in `afterFlush`.
    box.queue.recover();
    slow.open();
    await settled();
    expect(box.asked).toEqual(['a', 'a', 'read']);
    expect(box.status.phase).toBe('ready');
  });
});

describe("the partner's changes", () => {
  test('are read once more, by the running flush if it has not read yet', async () => {
    const box = await started();
    const slow = gate();
    // Only the send is held, so the three calls of `flush` arrive before the running flush has
    // read. A send alone needs no read, so the single 'read' in the result answers all three
    // calls.
    box.answer = (name) => (name === 'a' ? slow.opened : undefined);
    box.queue.enqueue(message('a'));
    await settled();
    for (let i = 0; i < 3; i += 1) void box.queue.flush();
    slow.open();
    await settled();
    expect(box.asked).toEqual(['a', 'read']);
  });

  test('are read by one more flush when they come during its read', async () => {
    const box = await started();
    const slow = gate();
    // Here the read itself is held. Its answer may date from before the partner's change, so it
    // can't count for the calls that come during it, and they share one further read.
    box.answer = () => slow.opened;
    void box.queue.flush();
    await settled();
    for (let i = 0; i < 3; i += 1) void box.queue.flush();
    slow.open();
    await settled();
    expect(box.asked).toEqual(['read', 'read']);
  });

  test('wait when there is something to send, since its answer holds them too', async () => {
    const slow = gate();
    const signals: AbortSignal[] = [];
    const read = (signal: AbortSignal) => {
      signals.push(signal);
      return slow.opened.then(() => ['too late']);
    };
    const box = outbox([], { read });
    await box.queue.start();
    await settled();
    box.queue.enqueue(message('a'));
    // The read is aborted within `enqueue` itself, without waiting for a turn of the event loop.
    expect(signals.map(({ aborted }) => aborted)).toEqual([true]);
    slow.open();
    await settled();
    // The aborted read still answers once the gate opens, but 'too late' must not replace the
    // newer state that came with the answer to the send.
    expect(box.confirmed).toEqual(['a']);
  });
});

test('who asks hears when a question has been answered that is no older, also after an outage', async () => {
  const box = await started();
  const slow = gate();
  const heard: string[] = [];
  box.answer = () => slow.opened;
  void box.queue.flush();
  await settled();
  void box.queue.ask().then(() => heard.push('first'));
  // The running read has already taken the old answer and waits at the gate, so it succeeds, and
  // the next read is the one that fails.
  box.answer = refusal('NETWORK_UNAVAILABLE');
  slow.open();
  await settled();
  expect(box.status.phase).toBe('offline');
  // One read has succeeded by now, but it began before `ask` was called and may miss what the
  // asker wants to know. The promise stays open through the outage until a later read is answered.
  expect(heard).toEqual([]);

  box.answer = () => {};
  box.queue.recover();
  await settled();
  expect(heard).toEqual(['first']);
});

describe('a device', () => {
  test('that is full loses nothing: all is sent and read, and what waits is written once there is room', async () => {
    const box = await started();
    box.diskFull = true;
    for (const name of ['a', 'b']) box.queue.enqueue(message(name));
    await settled();
    // Nothing could be written, and yet both messages were sent in their order. Writing protects
    // against a restart, but is no condition for sending.
    expect([box.asked, box.confirmed]).toEqual([
      ['a', 'b'],
      ['a', 'b'],
    ]);
    expect(box.status).toMatchObject({ phase: 'ready', pending: 0, failed: false });

    box.answer = refusal('NETWORK_UNAVAILABLE');
    box.queue.enqueue(message('c'));
    // Half a second is shorter than the first retry, so 'c' is neither sent nor written here and
    // lives in memory alone. Once there is room it is written without being enqueued again.
    await jest.advanceTimersByTimeAsync(500);
    expect([deviceRoom.get().trouble, await box.stored()]).toEqual(['full', []]);
    box.diskFull = false;
    await jest.advanceTimersByTimeAsync(5000);
    expect([deviceRoom.get().trouble, await box.stored()]).toMatchObject([
      undefined,
      [{ action: message('c') }],
    ]);
  });

  test('that is full keeps the earlier words until it has the newer ones', async () => {
    const memory = memoryStorage();
    let isFull = false;
    const disk = {
      ...memory,
      async setItem(key: string, value: string) {
        if (isFull) throw new Error('full');
        await memory.setItem(key, value);
      },
    };
    // Writing several entries at once fails throughout this test, so whatever is stored goes
    // through `setItem` above, which `isFull` controls.
    const box = await started([], { storage: lastingStorage({ ...disk, setItems: refusal('full') }) });
    box.answer = refusal('NETWORK_UNAVAILABLE');
    const place = { type: 'SCENARIO_ANSWER', id: 's', cardId: 'a', person: 'me' } as const;
    const [tea, coffee] = [
      { ...place, answer: 'Чай', now: 1 },
      { ...place, answer: 'Кофе', now: 2, change: true, givenAt: 1 },
    ];
    // Sending the message finds out that there is no connection, so the answer is never tried.
    for (const action of [message('a'), tea]) box.queue.enqueue(action);
    await settled();
    isFull = true;
    box.queue.enqueue(coffee);
    await jest.advanceTimersByTimeAsync(2000);
    // The first answer was never tried, so both become one item. It takes the new text and time
    // but loses `change` and `givenAt`, since for the server there is no earlier answer to change.
    expect(box.items.map(({ action }) => action)).toContainEqual({ ...place, answer: 'Кофе', now: 2 });
    // The storage still holds the old answer: a write that fails must not cost the entry it was to
    // replace. If the application ended now, 'Чай' would survive instead of nothing.
    expect((await storedItems(memory)).map(({ action }) => action)).toEqual([message('a'), tea]);
    isFull = false;
    await jest.advanceTimersByTimeAsync(10_000);
    expect(JSON.stringify(await storedItems(memory))).toContain('Кофе');
  });

  test('that takes ten seconds to write holds up no message', async () => {
    const memory = memoryStorage();
    const slowly =
      <Given extends unknown[]>(write: (...given: Given) => Promise<void>) =>
      async (...given: Given) => {
        await new Promise((resolve) => setTimeout(resolve, 10_000));
        await write(...given);
      };
    // Writing and removing each take ten seconds of the fake clock. The message is confirmed after
    // 300 ms, long before its own entry is on the disk.
    const disk = { ...memory, setItem: slowly(memory.setItem), removeItem: slowly(memory.removeItem) };
    const box = await started([], { storage: lastingStorage(disk) });
    box.queue.enqueue(message('a'));
    await jest.advanceTimersByTimeAsync(300);
    expect(box.confirmed).toEqual(['a']);
    await jest.advanceTimersByTimeAsync(60_000);
    // The entry's removal must come after its slow write. In the other order the entry would stay
    // behind, and the next start would find a message that was already sent.
    expect(await memory.keys()).toEqual([]);
  });
});

describe('moves of a game on one phone', () => {
  test('travel together, at most a hundred, once the round is over', async () => {
    const box = await started();
    for (const count of [60, 40, 1]) box.queue.enqueue(moves(count));
    await settled();
    // 60 and 40 moves fill one item exactly to the limit of 100, so the single move begins a
    // second one. None of them is sent while the round goes on.
    expect(box.items.map(({ action }) => nameOf(action))).toEqual(['100 moves', '1 moves']);
    expect(await box.stored()).toHaveLength(2);
    expect(box.asked).toEqual([]);

    // The second argument tells that the round is over. These 2 moves join the single one, which
    // makes 3, and both items are released. The 5 moves that follow belong to the next round: they
    // neither join the 3 nor go out until `flushGames` is called.
    box.queue.enqueue(moves(2), true);
    box.queue.enqueue(moves(5));
    await settled();
    expect(box.asked).toEqual(['100 moves', '3 moves']);
    box.queue.flushGames();
    await settled();
    expect(box.asked).toEqual(['100 moves', '3 moves', '5 moves']);
  });

  test('go ahead of whatever depends on them', async () => {
    const box = await started();
    box.queue.enqueue(moves(2, 'one'));
    box.queue.enqueue(message('a'));
    await settled();
    expect(box.asked).toEqual(['a']);
    const wager = { type: 'GUESS_WAGER_DONE', id: 'one' } as StoreAction;
    // The unrelated message has passed the waiting moves, but the wager concerns the same game. It
    // releases them before the end of the round and follows them, since the server must know the
    // moves first.
    box.queue.enqueue(wager);
    await settled();
    expect(box.asked).toEqual(['a', '2 moves', 'GUESS_WAGER_DONE one']);
  });
});

describe('what an earlier run has left', () => {
  // Builds an item as the storage holds it. `fields` comes last and may replace the id, which two
  // notes in one list need because `nameOf` gives both the same name.
  const item = (action: StoreAction, fields = {}) => ({ id: nameOf(action), action, ...fields });

  test('is sent first', async () => {
    const box = outbox([item(moves(3)), item(message('a'))]);
    await box.queue.start();
    box.queue.enqueue(message('b'));
    await settled();
    // The moves go out without a sign that their round is over, because the run in which it was
    // played has ended. New actions line up behind everything that was left.
    expect(box.asked).toEqual(['3 moves', 'a', 'b']);
  });

  test('is tried no oftener than after any failure if it can’t be understood', async () => {
    let flushes = 0;
    const damaged = [{ id: 'note', action: { type: 'NOTE_SAVE' } }];
    const box = outbox(damaged, {
      changed: (_, { phase }) => {
        if (phase === 'sending') flushes += 1;
        // Ends a queue that would retry without a pause, so that such an error fails the
        // expectation below instead of hanging the test.
        if (flushes > 50) box.queue.stop();
      },
    });
    await box.queue.start();
    await settled();
    expect([flushes > 0, flushes < 10]).toEqual([true, true]);
  });

  test('and was deleted before anybody had heard of it is not sent', async () => {
    const lost = { tried: true };
    // The two messages differ in `tried` alone. Nobody can have heard of 'a', so only its deletion
    // goes out. The server may have got 'b', so two requests are made for it. Neither message is
    // asked for under its plain name.
    const left = [item(message('a')), item(remove('a')), item(message('b'), lost), item(remove('b'))];
    const box = outbox(left);
    await box.queue.start();
    await settled();
    expect(box.asked).toEqual(['MESSAGE_DELETE a', 'MESSAGE_DELETE b', 'MESSAGE_DELETE b']);
  });

  test('is looked for again when the device could not read it', async () => {
    const memory = memoryStorage();
    const before = outbox([], { storage: memory });
    before.answer = refusal('NETWORK_UNAVAILABLE');
    await before.queue.start();
    before.queue.enqueue(message('a'));
    await settled();
    before.queue.stop();

    // Listing the keys fails for the first eight seconds. The new message comes after one second,
    // when the queue can't know yet what was left.
    const busyUntil = Date.now() + 8000;
    const keys = async () => {
      if (Date.now() < busyUntil) throw new Error('locked');
      return memory.keys();
    };
    // The fixed id differs from the ids that the first queue gave. With an equal one, 'b' would be
    // stored under the key of 'a' and overwrite it.
    const after = outbox([], { storage: lastingStorage({ ...memory, keys }), id: () => 'later' });
    void after.queue.start();
    await jest.advanceTimersByTimeAsync(1000);
    after.queue.enqueue(message('b'));
    await jest.advanceTimersByTimeAsync(20_000);
    expect([after.confirmed, await memory.keys()]).toEqual([['a', 'b'], []]);
  });

  test('is sent again at each start if the server didn’t know it', async () => {
    // This code means that the server didn't know the kind of action, which may change by the next
    // start. The stored error therefore doesn't keep the item from being sent.
    const box = outbox([item(message('new'), { error: 'INVALID_OPERATION' })]);
    await box.queue.start();
    await settled();
    expect(box.asked).toEqual(['new']);
  });

  test('is forgiven what earlier versions did wrong, once', async () => {
    const note = { type: 'NOTE_SAVE', note: { id: 'note', document: [] } } as unknown as StoreAction;
    const text = { type: 'NOTE_SAVE', note: { id: 'text' } } as unknown as StoreAction;
    const box = outbox([
      item(message('photo'), { error: 'INVALID_MEDIA' }),
      item(message('again'), { error: 'INVALID_MEDIA', uploadVersion: 2 }),
      item(note, { error: 'ACTION_REJECTED' }),
      item(text, { id: 'text', error: 'ACTION_REJECTED' }),
    ]);
    box.answer = refuse('INVALID_MEDIA', 'photo');
    await box.queue.start();
    await settled();
    // 'again' isn't asked, because its `uploadVersion` shows that it has had its second chance. Of
    // the two rejected notes one is asked again, and the other keeps its error.
    expect(box.asked).toEqual(['photo', 'NOTE_SAVE', 'read']);
    // The photo was refused once more and now carries `uploadVersion` 2 as well, so it won't be
    // sent by itself at the next start.
    expect(await box.stored()).toMatchObject([
      { id: 'photo', error: 'INVALID_MEDIA', uploadVersion: 2 },
      { id: 'again' },
      { error: 'ACTION_REJECTED' },
    ]);
  });

  // The rows cover a value that is no list, broken JSON, a list without one usable item, and a
  // list in which one item is sound. In the last row {"id":"a"} has no action, so only 'b' is sent
  // from it.
  test.each([
    ['null', []],
    ['{}', []],
    ['[', []],
    ['[null,{"id":"a"},{"id":1,"action":{"type":"MESSAGE"}}]', []],
    [`[{"id":"b","action":${JSON.stringify(message('b'))}},{"id":"a"}]`, ['b']],
  ])('is put aside where it reads %s, and the rest is sent', async (text, sound) => {
    const box = outbox(text);
    await box.queue.start();
    box.queue.enqueue(message('a'));
    await settled();
    expect(box.asked.filter((name) => name !== 'read')).toEqual([...sound, 'a']);
    expect(box.reported).toEqual(['OUTBOX_UNREADABLE']);
    const [aside = '', ...others] = await box.disk.keys();
    // Exactly one key remains and holds the original text to the letter, including the part that
    // was sound and has been sent. Nothing of what couldn't be read is lost.
    expect([await box.disk.getItem(aside), others]).toEqual([text, []]);
  });

  test('stays where it is when the device cannot read it, and holds up nothing', async () => {
    const memory = memoryStorage();
    const before = outbox([], { storage: memory });
    before.answer = refusal('NETWORK_UNAVAILABLE');
    await before.queue.start();
    for (const name of ['a', 'b']) before.queue.enqueue(message(name));
    await settled();
    before.queue.stop();

    let isBroken = true;
    const getItem = async (key: string) => {
      // The key can be listed while its value can't be read, so the queue knows that something is
      // missing. Reading many entries at once fails too, which leaves reading them one by one.
      if (isBroken && key.endsWith('id-1')) throw new Error('I/O error');
      return memory.getItem(key);
    };
    const getItems = refusal('I/O error');
    const open = () => {
      const box = outbox([], {
        storage: lastingStorage({ ...memory, getItem, getItems }),
        id: () => 'later',
      });
      void box.queue.start();
      return box;
    };
    const after = open();
    await jest.advanceTimersByTimeAsync(1000);
    // The one that can't be read may have to go first.
    expect([after.asked, after.reported]).toEqual([['read'], ['OUTBOX_UNREADABLE']]);
    // The wait for the unreadable item has a limit. After it 'b' is sent, although 'a' was
    // enqueued first.
    await jest.advanceTimersByTimeAsync(30_000);
    expect(after.confirmed).toEqual(['b']);
    after.queue.stop();

    // The next start doesn't wait for the unreadable item any more, but sends it once the device can read it.
    const third = open();
    await settled();
    third.queue.enqueue(message('c'));
    await settled();
    // 'c' is confirmed without any advance of the clock, and the trouble isn't reported a second
    // time. 'b' is absent because each queue here has a server list of its own.
    expect([third.confirmed, third.reported]).toEqual([['c'], []]);
    isBroken = false;
    await jest.advanceTimersByTimeAsync(1000);
    // The queue has gone on looking for the item, and sends it within a second of its becoming
    // readable. The order of enqueuing is given up in favour of not blocking the others.
    expect([third.confirmed, await memory.keys()]).toEqual([['c', 'a'], []]);
  });

  test('stays as an earlier version has left it until there is room for its entries', async () => {
    const memory = memoryStorage({ queue: JSON.stringify([item(message('a'))]) });
    let isFull = true;
    // Looks at `isFull` at each call and not when the storage is built, so the same storage begins
    // to accept writes later in the test.
    const ifFree =
      <Given extends unknown[]>(put: (...given: Given) => Promise<void>) =>
      async (...given: Given) =>
        isFull ? Promise.reject(new Error('full')) : put(...given);
    const storage = lastingStorage({
      ...memory,
      setItem: ifFree(memory.setItem),
      setItems: ifFree(memory.setItems),
    });
    const fails = async () => Promise.reject(new Error('offline'));
    const box = outbox([], { storage, read: fails, send: fails });
    await box.queue.start();
    box.queue.stop();
    // The queue works with the item from the list, but the list itself remains, since it is the
    // only copy until the separate entries are written.
    expect([box.items, await memory.keys()]).toMatchObject([[{ id: 'a' }], ['queue']]);
    isFull = false;
    // The queue has already been stopped, so the change to one key per item is finished by the
    // storage, which keeps trying on its own.
    await jest.advanceTimersByTimeAsync(10_000);
    // With the list, the next start would also send what was deleted since.
    expect(await memory.keys()).toEqual(['queue:item:a']);
  });

  test('is read with all that the queue before it is still writing', async () => {
    const memory = memoryStorage();
    const setItem = async (...entry: [string, string]) => {
      // Each write takes 10 ms, and the clock stands still until the second queue has been
      // started. Nothing has reached the memory by then.
      await new Promise((resolve) => setTimeout(resolve, 10));
      await memory.setItem(...entry);
    };
    const storage = lastingStorage({ ...memory, setItem });
    const before = outbox([], { storage });
    await before.queue.start();
    before.answer = () => new Promise(() => {});
    for (const name of ['a', 'b', 'c']) before.queue.enqueue(message(name));
    before.queue.stop();
    // Both queues get the same storage object, which knows of the writes under way. Reading only
    // what the memory holds would miss all three messages.
    const after = outbox([], { storage });
    void after.queue.start();
    await jest.advanceTimersByTimeAsync(1000);
    expect(after.asked).toEqual(['a', 'b', 'c']);
  });
});

describe('a retry that the person asks for during a flush', () => {
  async function flushing() {
    const box = await started();
    const slow = gate();
    // Holds the first request for 'a' and then refuses it, after making sure that the next one
    // will be accepted. Reads pass at once. The caller gets the queue with that request still
    // open.
    box.answer = async (name) => {
      if (name !== 'a') return;
      await slow.opened;
      box.answer = () => {};
      throw new Error('STALE_ACTION');
    };
    box.queue.enqueue(message('a'));
    await settled();
    return { box, slow };
  }

  test('runs once for everybody, after that flush', async () => {
    const { box, slow } = await flushing();
    const retries = [box.queue.retry(), box.queue.retry()];
    slow.open();
    await Promise.all(retries);
    // The first 'a' and 'read' belong to the flush that was running, and the second pair to the
    // one retry that both callers share.
    expect(box.asked).toEqual(['a', 'read', 'a', 'read']);
    expect(box.status.phase).toBe('ready');
  });

  test('fails when the queue is stopped, which then does nothing more', async () => {
    const { box, slow } = await flushing();
    const retry = box.queue.retry();
    box.queue.stop();
    // The retry was waiting for a flush to end, and after the stop none would ever follow. It is
    // rejected, so its caller isn't left waiting, whereas the calls made after the stop below
    // simply resolve.
    await expect(retry).rejects.toThrow('QUEUE_STOPPED');
    const before = box.status;
    slow.open();
    box.queue.enqueue(message('b'));
    await Promise.all([box.queue.flush(), box.queue.retry(), jest.advanceTimersByTimeAsync(100_000)]);
    expect(box.asked).toEqual(['a']);
    // The comparison is by identity: the refusal that arrives after the stop must not even produce
    // an equal new status.
    expect(box.status).toBe(before);
    // The message stays stored without a result, so the next start can send it. 'b' came after the
    // stop and wasn't written.
    expect(await box.stored()).toMatchObject([{ action: message('a') }]);
  });
});

describe('two windows of one browser', () => {
  /** They share the storage and the server, and each can be closed at any moment. */
  function browser(upload?: (action: StoreAction, window: number) => Promise<StoreAction>) {
    const storage = memoryStorage();
    const openWindow = memoryWindows();
    const taken: string[] = [];
    const net = { isUp: true };
    let ids = 0;

    function open(number: number) {
      const windows = openWindow();
      const read = async () => {
        if (!net.isUp) throw new Error('NETWORK_UNAVAILABLE');
        return [...taken];
      };
      const box = outbox([], {
        storage,
        windows,
        read,
        // The counter is shared by all windows, so their items never get the same id and can't
        // overwrite each other in the common storage.
        id: () => `id-${++ids}`,
        upload: async (action) => upload?.(action, number) ?? action,
        send: async (_id, action) => {
          // Reading first makes the send fail before anything is taken when the connection is
          // down. A name that is already there isn't added twice, as both windows may send the
          // same item.
          await read();
          if (!taken.includes(nameOf(action))) taken.push(nameOf(action));
          return read();
        },
      });
      const close = () => {
        box.queue.stop();
        windows.close();
      };
      return Object.assign(box, { close });
    }
    return { open, openWindow, storage, taken, net };
  }

  test('lose nothing of each other, whichever is closed first', async () => {
    const { open, taken, net } = browser();
    const [first, second] = [open(1), open(2)];
    for (const { queue } of [first, second]) await queue.start();
    await settled();
    net.isUp = false;
    first.queue.enqueue(message('a'));
    second.queue.enqueue(message('b'));
    await settled();
    for (const { close } of [first, second]) close();
    net.isUp = true;
    const third = open(3);
    await third.queue.start();
    await settled();
    expect(taken).toEqual(['a', 'b']);
  });

  test('know what the other one has tried to send, also without a connection', async () => {
    const { open, net } = browser();
    const [first, second] = [open(1), open(2)];
    for (const { queue } of [first, second]) await queue.start();
    await settled();
    net.isUp = false;
    // Both windows have to find out that they are offline. The first one then doesn't try the
    // message that it enqueues next, and its item has no `tried`.
    second.queue.flush();
    first.queue.flush();
    await settled();
    first.queue.enqueue(message('a'));
    await settled();
    expect(first.items).toHaveLength(1);
    expect(first.items[0]).not.toHaveProperty('tried');
    // Only the second window tries again, with the item that it has learned of from the first. The
    // attempt fails, and the mark has to reach the first window all the same.
    second.queue.recover();
    await settled();
    expect(first.items).toMatchObject([{ tried: true }]);
  });

  test('leave a game to the one in which it is played, until that is closed', async () => {
    const { open, taken } = browser();
    const first = open(1);
    await first.queue.start();
    first.queue.enqueue(moves(1));
    await settled();
    const second = open(2);
    await second.queue.start();
    second.queue.enqueue(message('word'));
    await settled();
    first.queue.enqueue(moves(2));
    await settled();
    // The second window leaves the moves alone, since the first may still add to them, as it does
    // here: 1 and 2 moves make 3. Sending them early would split the round.
    expect([taken, first.items.map(({ action }) => nameOf(action))]).toEqual([['word'], ['3 moves']]);
    first.close();
    await second.queue.flush();
    expect(taken).toEqual(['word', '3 moves']);
  });

  test('send nothing that was deleted, though they may hear only that the deletion has arrived', async () => {
    const { open, openWindow, taken, net } = browser();
    net.isUp = false;
    const box = open(1);
    await box.queue.start();
    await settled();
    for (const action of [message('a'), remove('a')]) box.queue.enqueue(action);
    await settled();
    // Plays another window that reports 'id-2' as done. The message got id-1 and its deletion
    // id-2, so the queue hears of the deletion alone. If it merely dropped that item, nothing
    // would hold back the message, and it would be sent after all.
    openWindow()
      .meet('queue', () => {})
      .tell(['id-2']);
    await settled();
    net.isUp = true;
    box.queue.recover();
    await settled();
    expect([taken, box.items]).toEqual([[], []]);
  });

  test('send for each other, and go on with what the closed one was uploading', async () => {
    const { open, taken } = browser(async (action, window) => {
      const isPhoto = nameOf(action) === 'photo';
      // The upload in the first window never ends, as if the window were closed in the middle of
      // it. The same photo passes at once in the second.
      return isPhoto && window === 1 ? new Promise<never>(() => {}) : action;
    });
    const [first, second] = [open(1), open(2)];
    for (const { queue } of [first, second]) await queue.start();
    await settled();
    first.queue.enqueue(message('photo', { imageUri: 'file:///a.jpg' }));
    await settled();
    second.queue.enqueue(message('word'));
    await jest.advanceTimersByTimeAsync(12_000);
    // After twelve seconds the photo still belongs to the first window, which is open. The second
    // sends its own message meanwhile and takes over the photo only once the first is closed.
    expect(taken).toEqual(['word']);
    first.close();
    await jest.advanceTimersByTimeAsync(1000);
    expect(taken).toEqual(['word', 'photo']);
    expect([second.items, second.confirmed]).toEqual([[], ['word', 'photo']]);
  });
});
