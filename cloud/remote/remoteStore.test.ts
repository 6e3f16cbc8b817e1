import { createForegroundPolling } from '@/cloud/client/foregroundPolling';
import type { RowWatch } from '@/cloud/client/rowWatch';
import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { gate, settled } from '@/cloud/testing/outboxHarness';
import type { AccountSnapshot } from '@/domain/records/account';
import type { ChatMessage, ChatPage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { chatCacheKey } from '@/store/dialogue/chatHistoryCache';
import type { CloudCall, PairReply } from '@/store/functionContract';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { windowGeneration } from './dialogueWindow';
import { createRemoteStoreMaker, type MakeRemoteStore } from './remoteStore';

beforeEach(() => {
  jest.useFakeTimers();
  // Every wait takes as long as it can.
  jest.spyOn(Math, 'random').mockReturnValue(1);
});
afterEach(() => {
  jest.useRealTimers();
});

const messages = (count: number): ChatMessage[] =>
  Array.from({ length: count }, (_, index) => chatMessage({ id: `m${index}`, from: 'partner' }));

/** A state with the given messages as its page, out of a dialogue that goes further back. */
function page(shown: ChatMessage[], changes: Partial<ChatPage> = {}, revision = 1): PairState {
  const ids = shown.map(({ id }) => id);
  const chatPage = {
    scope: {},
    ids,
    tail: ids,
    older: true,
    newer: false,
    revision,
    pinCount: 0,
    ...changes,
  };
  return pairState({ messages: shown, chatPage });
}

type Question = { operation: string; params: Record<string, unknown> };

/** A store whose server answers what the test says. */
function store(
  answer: (question: Question) => Partial<PairReply> | Promise<Partial<PairReply>>,
  ...more: Parameters<MakeRemoteStore> extends [unknown, unknown, unknown, unknown, ...infer More]
    ? More
    : never
) {
  const told = {
    asked: [] as Question[],
    shown: [] as { snapshot: AccountSnapshot; media: Record<string, string> }[],
    refreshed: 0,
    recovered: 0,
    channel: undefined as unknown as RowWatch<'pair_revisions'>,
    listening: 0,
  };
  const call = (async (operation: string, params: Question['params']) => {
    told.asked.push({ operation, params });
    return accountSnapshot(await answer({ operation, params }));
  }) as unknown as CloudCall;
  const make = createRemoteStoreMaker({
    call,
    watchRow: (watch) => {
      told.channel = watch as unknown as typeof told.channel;
      told.listening += 1;
      return () => {
        told.listening -= 1;
      };
    },
    uploadActionMedia: async (action) => action,
    foregroundPolling: createForegroundPolling({ lifecycle: () => 'active', watchLifecycle: () => () => {} }),
    watchWebConnectionRecovery: () => () => {},
  });
  const remote = make(
    'anna',
    'pair',
    'me',
    (snapshot, media) => told.shown.push({ snapshot, media }),
    ...more,
  );
  const subscribe = () =>
    remote.subscribe(
      () => {
        told.refreshed += 1;
      },
      () => {
        told.recovered += 1;
      },
    );
  const read = () => remote.read(new AbortController().signal);
  return Object.assign(told, { remote, subscribe, read });
}

const reaction: Extract<StoreAction, { type: 'MESSAGE_REACT' }> = {
  type: 'MESSAGE_REACT',
  id: 'm0',
  emoji: '❤️',
};

describe('the part of the dialogue that the person looks at', () => {
  const all = messages(10);
  const scopes = ({ asked }: { asked: Question[] }) =>
    asked.map(({ operation, params }) => [operation, params.chatScope]);

  test('changes while an action is under way: the action is not sent again', async () => {
    const slow = gate();
    let revision = 10;
    const box = store(async ({ operation, params }) => {
      revision += 1;
      if (operation === 'action') await slow.opened;
      return { revision, state: page(all.slice(-3), { scope: params.chatScope as never }, revision) };
    });
    const stop = box.subscribe();
    const sent = box.remote.send('id', reaction);
    await settled();
    box.remote.setChatScope({ query: 'чай' });
    expect(box.refreshed).toBe(1);
    slow.open();
    expect((await sent).chatPage?.scope).toEqual({ query: 'чай' });
    expect(scopes(box)).toEqual([
      ['action', {}],
      ['state', { query: 'чай' }],
    ]);
    expect(box.shown).toHaveLength(1);
    box.remote.setChatScope({ query: 'чай' });
    expect(box.refreshed).toBe(1);
    stop();
  });

  test('an answer about another part is none', async () => {
    const box = store(() => ({ state: page(all, { scope: { query: 'кофе' } }) }));
    await expect(box.read()).rejects.toThrow('INVALID_CHAT_WINDOW');
  });

  test('messages that the answer leaves out change with what this device does, and only once', async () => {
    const long = messages(20);
    const tail = long.slice(15).map(({ id }) => id);
    let revision = 10;
    const box = store(({ params }) => {
      const scope = params.chatScope as ChatPage['scope'];
      const end = scope.anchor ? Number(scope.anchor.slice(1)) + 1 : 20;
      revision += 1;
      const ids = long.slice(end - 6, end).map(({ id }) => id);
      const sent = long.filter(({ id }) => ids.includes(id) || tail.includes(id));
      return { revision, state: page(sent, { scope, ids, tail }, revision) };
    });
    await box.read();
    for (const anchor of ['m14', 'm9']) {
      box.remote.setChatScope({ anchor, direction: 'older' });
      await box.read();
    }
    const found = ({ messages: shown }: PairState) => shown.find(({ id }) => id === 'm12');
    for (let again = 0; again < 2; again += 1) {
      const state = await box.remote.send('id', { ...reaction, id: 'm12' });
      expect(state.messages).toHaveLength(16);
      expect(found(state)?.reactions).toEqual({ me: ['❤️'] });
      expect(windowGeneration(state.chatPage)).toBe(0);
    }
    const without = await box.remote.send('other', { type: 'MESSAGE_DELETE', id: 'm12' });
    expect(found(without)).toBeUndefined();
  });

  test('the server is asked about all that is shown, however far back one has read', async () => {
    const long = messages(1300);
    const tail = long.slice(-50).map(({ id }) => id);
    const gone = 'm700';
    let revision = 1;
    const box = store(({ params }) => {
      const scope = params.chatScope as ChatPage['scope'];
      const held = params.chatHistoryIds as string[];
      expect(held.length).toBeLessThanOrEqual(500);
      const end = scope.anchor ? Number(scope.anchor.slice(1)) + 1 : long.length;
      const ids = long.slice(Math.max(0, end - 300), end).map(({ id }) => id);
      const isThere = (id: string) => revision === 1 || id !== gone;
      const sent = long.filter(({ id }) => ids.includes(id) || tail.includes(id));
      const checkedIds = held.filter((id) => !isThere(id));
      return { revision, state: page(sent, { scope, ids, tail, checkedIds }, revision) };
    });
    const stop = box.subscribe();
    await box.read();
    for (const anchor of ['m1000', 'm701', 'm402']) {
      box.remote.setChatScope({ anchor, direction: 'older' });
      await box.read();
    }
    revision += 1;
    let { asked, refreshed } = box;
    let state = await box.read();
    while (box.refreshed > refreshed) {
      ({ refreshed } = box);
      state = await box.read();
    }
    expect(state.messages.length).toBeGreaterThan(1100);
    expect(state.messages.map(({ id }) => id)).not.toContain(gone);
    expect(asked.length).toBeLessThan(10);
    stop();
  });
});

describe("the device's own copy of the dialogue", () => {
  const kept = messages(4);
  const { chatRead } = pairState();
  const owner = 'anna:pair:me';
  const ids = kept.map(({ id }) => id);
  const copy = { version: 1, owner, revision: 7, ids, messages: kept, chatRead, older: true };
  const disk = () => memoryStorage({ [chatCacheKey(owner)]: JSON.stringify(copy) });
  const idsOf = (state: PairState) => state.messages.map(({ id }) => id);

  test('is shown when nothing has happened since, in place of a search too', async () => {
    for (const scope of [{}, { query: 'чай' }]) {
      const box = store(() => ({}), undefined, disk());
      const shown = await box.remote.restore(page(kept.slice(-1), { scope }, 7));
      expect([idsOf(shown), shown.chatPage?.scope]).toEqual([ids, {}]);
    }
  });

  test('is checked by the server when something has, and joined to what is new', async () => {
    const added = chatMessage({ id: 'new' });
    const checkedIds = ids;
    const box = store(
      () => ({ state: page([...kept.slice(2), added], { checkedIds }, 8) }),
      undefined,
      disk(),
    );
    const seed = page(kept.slice(-1), {}, 6);
    expect(await box.remote.restore(seed)).toBe(seed);
    // All that was asked about and not sent is gone.
    expect(idsOf(await box.read())).toEqual(['m2', 'm3', 'new']);
    expect(box.asked[0]?.params.chatHistoryIds).toEqual(ids);
  });

  test('is given up when the server does not speak of it', async () => {
    const box = store(() => ({ state: page(kept.slice(3), {}, 8) }), undefined, disk());
    await box.remote.restore(page([], {}, 6));
    expect(idsOf(await box.read())).toEqual(['m3']);
  });
});

describe('the first state', () => {
  test("is the account's own, without asking the server, and one for everybody", async () => {
    const snapshot = accountSnapshot({ sectionTags: { notes: 'n' }, stateTag: 's', mediaTag: 'm' });
    let given = 0;
    const full = async () => {
      given += 1;
      if (given === 1) throw new Error('NETWORK_UNAVAILABLE');
      return snapshot;
    };
    const box = store(() => ({ revision: 11 }), full);
    await expect(box.read()).rejects.toThrow('NETWORK_UNAVAILABLE');
    expect(await Promise.all([box.read(), box.read()])).toEqual([snapshot.state, snapshot.state]);
    expect([given, box.asked.length]).toEqual([2, 0]);

    await box.read();
    expect(box.asked[0]).toMatchObject({
      operation: 'state',
      params: { sectionTags: { notes: 'n' }, knownTag: 's', knownMediaTag: 'm' },
    });
  });

  test('is asked for when somebody looks at more than the account has', async () => {
    const box = store(
      () => ({ revision: 11 }),
      async () => accountSnapshot(),
    );
    const release = box.remote.watchGame('game');
    await box.read();
    expect(box.asked[0]?.params.gameSessionIds).toEqual(['game']);
    release();
    const move = { type: 'GUESS_NEXT', id: 'other' } as StoreAction;
    await box.remote.send('id', { type: 'LOCAL_GAME_ACTIONS', actions: [move, move] });
    expect(box.asked[1]?.params.gameSessionIds).toEqual(['other']);
  });
});

test.each<[string, Partial<PairReply>, string]>([
  ['of another user', { profile: { ...accountSnapshot().profile, id: 'boris' } }, 'ACCOUNT_CHANGED'],
  ['of another pair', { pair: { id: 'new', role: 'me', connected: true } }, 'ACCOUNT_CHANGED'],
  ["in the partner's place", { state: pairState({ activePerson: 'partner' }) }, 'INVALID_SNAPSHOT_BASE'],
  ['without a state', { state: undefined }, 'INVALID_SNAPSHOT_BASE'],
  ['from the past', { revision: 9 }, 'INVALID_SNAPSHOT_REVISION'],
])('a reply %s changes nothing', async (_what, wrong, code) => {
  const replies: Partial<PairReply>[] = [{ stateTag: 'right', revision: 10 }, wrong, { revision: 10 }];
  const box = store(() => replies.shift() ?? {});
  await box.read();
  await expect(box.read()).rejects.toThrow(code);
  expect(box.shown).toHaveLength(1);
  await box.read();
  expect(box.asked[2]?.params.knownTag).toBe('right');
});

test('a state that the device has is not sent again, and keeps its object', async () => {
  const state = pairState();
  const replies: Partial<PairReply>[] = [{ state }, { state: undefined, notModified: true }];
  const box = store(() => replies.shift() ?? {});
  expect(await box.read()).toBe(state);
  expect(await box.read()).toBe(state);
});

test('addresses of media stay known as long as the dialogue shows them', async () => {
  const [a, b] = ['brenta-file:remote/a.jpg', 'brenta-file:remote/b.jpg'];
  const state = pairState({
    messages: [chatMessage({ imageUri: a }), chatMessage({ id: 'm2', imageUri: b })],
  });
  const replies: Partial<PairReply>[] = [
    { state, mediaUrls: { [a]: 'https://a', old: 'https://old' } },
    { state, mediaUrls: {} },
  ];
  const box = store(() => replies.shift() ?? {});
  await box.read();
  await box.read();
  expect(box.shown[1]?.media).toEqual({ [a]: 'https://a', [b]: '' });
});

describe('while somebody listens', () => {
  test('the server is asked now and then until its signals arrive, more often for whoever waits', async () => {
    const box = store(() => ({}));
    const stop = box.subscribe();
    const refreshesIn = async (time: number) => {
      const before = box.refreshed;
      await jest.advanceTimersByTimeAsync(time);
      return box.refreshed - before;
    };
    expect(await refreshesIn(15_000)).toBe(1);
    const release = box.remote.watchPartnerUpdates();
    expect(await refreshesIn(8_000)).toBe(2);
    box.channel.connected(true);
    expect([await refreshesIn(60_000), box.recovered]).toEqual([0, 1]);
    box.channel.changed({ pair_id: 'pair', revision: 5 });
    expect(await refreshesIn(0)).toBe(0);
    expect(box.refreshed).toBe(4);
    box.channel.connected(false);
    expect(await refreshesIn(4_000)).toBe(1);
    release();
    release();
    expect(await refreshesIn(14_999)).toBe(0);
    stop();
    expect([await refreshesIn(60_000), box.listening]).toEqual([0, 0]);
  });

  test.each([
    ['a time in the future', `${Date.now() + 5_000}.tag`, 5_000],
    ['a time in the past', '1000000000000.tag', 1_000],
    ['no time', 'abc.tag', undefined],
  ])('a state with %s in front of its tag', async (_what, stateTag, after) => {
    jest.setSystemTime(Number(/^\d+/.exec(stateTag)?.[0] ?? 0) - (after === 5_000 ? 5_000 : -1));
    const box = store(() => ({ stateTag }));
    const stop = box.subscribe();
    await box.read();
    await jest.advanceTimersByTimeAsync((after ?? 10_000) - 1);
    expect(box.refreshed).toBe(0);
    await jest.advanceTimersByTimeAsync(1);
    expect(box.refreshed).toBe(after ? 1 : 0);
    stop();
  });

  test('and no longer: what comes back is dropped, and nothing more is asked', async () => {
    const slow = gate();
    const box = store(async () => {
      await slow.opened;
      return {};
    });
    const stop = box.subscribe();
    const reading = box.read();
    const waiting = box.remote.send('id', reaction);
    await settled();
    stop();
    slow.open();
    await expect(reading).rejects.toThrow('REFRESH_CANCELLED');
    await expect(waiting).rejects.toThrow('REFRESH_CANCELLED');
    expect([box.asked.length, box.shown.length]).toEqual([1, 0]);
    box.subscribe()();
    box.subscribe();
    await box.read();
    expect(box.shown).toHaveLength(1);
  });
});

test('another pair than the device believes is told to the account', async () => {
  let resets = 0;
  const refuse = () => Promise.reject(new Error('PAIR_CHANGED'));
  const box = store(refuse, undefined, undefined, () => {
    resets += 1;
  });
  await expect(box.read()).rejects.toThrow('PAIR_CHANGED');
  expect(resets).toBe(1);
});

test('an action at a start waits for the snapshot of the account, and goes without it when that fails', async () => {
  const slow = gate();
  const sectionTags = { notes: 'n1' };
  const waiting = store(
    () => ({}),
    () => slow.opened.then(() => accountSnapshot({ sectionTags })),
  );
  const sent = waiting.remote.send('a', reaction);
  await settled();
  expect(waiting.asked).toEqual([]);
  slow.open();
  await sent;
  expect(waiting.asked).toMatchObject([{ operation: 'action', params: { sectionTags } }]);

  const alone = store(
    () => ({}),
    () => Promise.reject(new Error('NETWORK_UNAVAILABLE')),
  );
  await alone.remote.send('a', reaction);
  expect(alone.asked).toHaveLength(1);
});
