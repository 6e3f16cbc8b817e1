import type { RemoteStore } from '@/cloud/remote/remoteStore';
import { deviceNow, hearServerTime, serverNow } from '@/domain/base/clocks';
import type { TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { Lifecycle } from '@/platform/running/lifecycle';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { KEPT_ANSWER } from '@/store/sessions/arrivedAnswer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { createPairStore } from './pairStore';

const outboxKey = 'brenta-outbox:anna:pair';
const message = (id: string): StoreAction => ({ type: 'MESSAGE', message: chatMessage({ id }) });
const settled = () => new Promise((resolve) => setTimeout(resolve, 5));

let stop = () => {};
afterEach(() => stop());

/** Anna's phone, with a server that takes whatever isn't for a former partner. */
function phone(stored: Record<string, string> = {}, fields: Partial<PairState> = {}) {
  const seed = pairState({ calendarStartedAt: Date.now(), ...fields });
  const storage = memoryStorage(stored);
  const listeners = new Set<(state: Lifecycle) => void>();
  const told = {
    sent: [] as StoreAction[],
    reads: 0,
    reported: [] as string[],
    toasts: [] as string[],
    asked: 0,
    connected: false,
    companion: undefined as string | undefined,
    isNew: undefined as true | undefined,
    state: seed,
    recover: () => {},
  };
  const remote = {
    userId: 'anna',
    pairId: 'pair',
    person: 'me',
    restore: async (known: PairState) => known,
    read: async () => {
      told.reads += 1;
      return told.state;
    },
    uploadAction: async (action: StoreAction) => action,
    send: async (_id: string, action: StoreAction) => {
      if (action.to !== told.companion && action.to) throw new Error('STALE_ACTION');
      told.sent.push(action);
      told.state = reducer(told.state, action);
      return told.state;
    },
    subscribe: (_refresh: () => void, recover = () => {}) => {
      told.recover = recover;
      return () => {};
    },
  } as unknown as RemoteStore;

  let ids = 0;
  const store = createPairStore(remote, seed, {
    storage,
    foreground: {
      lifecycle: () => 'active',
      watchLifecycle: (listener) => {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
    },
    id: () => `id-${ids++}`,
    toast: (text) => told.toasts.push(text),
    pair: () => ({ connected: told.connected, companion: told.companion, isNew: told.isNew }),
    askNotifications: () => {
      told.asked += 1;
    },
    reportDiagnostic: (code) => told.reported.push(code),
    trackAnalyticsAction: () => {},
    trackActivityMetrics: () => {},
  });
  const start = async () => {
    stop = store.start(remote, seed);
    await settled();
  };
  const setLifecycle = (state: Lifecycle) => {
    for (const listener of [...listeners]) listener(state);
  };
  return Object.assign(told, { store, storage, start, setLifecycle });
}

test('what is done shows at once and goes to the server, but not before all that was kept is read', async () => {
  const waiting = [{ id: 'old', action: message('earlier') }];
  const { store, start, sent } = phone({ [outboxKey]: JSON.stringify(waiting) });
  const shown = () => store.view().state.messages.map(({ id }) => id);
  store.dispatch(message('too soon'));
  await start();
  store.dispatch(message('now'));
  expect(shown()).toEqual(['earlier', 'now']);
  await settled();
  expect(sent).toMatchObject([{ message: { id: 'earlier' } }, { message: { id: 'now' } }]);
  expect(store.view().heardOfServer).toBe(true);
  expect(store.sync.get().status).toMatchObject({ phase: 'ready', pending: 0 });
  expect(store.sync.get().confirmedState.messages).toHaveLength(2);
});

test('what is done is stamped by the time of the server, whatever the phone says, and with whom it is for', async () => {
  const told = phone();
  told.companion = 'boris';
  const { store, start, sent } = told;
  const right = Date.now() - 600_000;
  hearServerTime(new Headers({ 'x-server-time': `${right}` }), deviceNow());
  await start();
  store.dispatch(message('now'));
  await settled();
  hearServerTime(new Headers({ 'x-server-time': `${Date.now()}` }), deviceNow());
  expect(Math.abs(Number(sent[0]?.now) - right)).toBeLessThan(5000);
  expect(sent[0]?.to).toBe('boris');
});

const nuances: StoreAction = {
  type: 'MY_NUANCES_SAVE',
  person: 'me',
  revision: 'r',
  answers: [0, 1, 2].map(() => ({ choices: [], text: 'Люблю тишину' })),
};

test.each([
  ['partner without an answer, words are still for that one, and a secret date is for the next', true],
  ['common past, all is for the one who has left', undefined],
])('after a %s', async (_, isNew) => {
  const anna = phone();
  Object.assign(anna, { companion: 'boris', isNew });
  await anna.start();
  anna.store.dispatch(message('now'));
  const date = { materialId: '', preparation: '', scheduledAt: 0, leadMinutes: null, timezone: 'UTC' };
  anna.store.dispatch({ type: 'DATE_SURPRISE_CREATE', id: 'date', ...date });
  anna.store.dispatch(nuances);
  await settled();
  const others = isNew ? undefined : 'boris';
  expect(anna.sent.map(({ to }) => to)).toEqual(['boris', others, others]);
});

test.each([
  ['message', {}],
  ['photo', { imageUri: 'https://example.com/a.jpg' }],
])('a %s for one who has gone can be sent to the one who is here now', async (_, content) => {
  const hi = { type: 'MESSAGE', message: chatMessage({ id: 'hi', ...content }) };
  const refused = { id: 'old', action: { ...hi, to: 'gleb' }, error: 'STALE_ACTION' };
  const anna = phone({ [`${outboxKey}:item:old`]: JSON.stringify(refused) });
  anna.companion = 'boris';
  await anna.start();
  const [item] = anna.store.sync.get().items;
  expect([item?.error, anna.sent]).toEqual(['STALE_ACTION', []]);
  anna.store.dispatch(item?.action as StoreAction);
  await settled();
  expect(anna.sent).toMatchObject([{ ...hi, to: 'boris' }]);
  expect(anna.store.sync.get().items).toEqual([]);
});

test('a question for one who has gone is asked anew together with its answer', async () => {
  const session = { id: 's', gameId: 'g', title: '', createdAt: 1, cards: [{ id: 'c', prompt: 'Куда?' }] };
  const start = { type: 'SCENARIO_START', session, to: 'gleb' };
  const answer = {
    type: 'SCENARIO_ANSWER',
    id: 's',
    cardId: 'c',
    person: 'me',
    answer: 'К морю',
    to: 'gleb',
  };
  const anna = phone({
    [`${outboxKey}:item:1`]: JSON.stringify({ id: '1', place: 1, action: start, error: 'STALE_ACTION' }),
    [`${outboxKey}:item:2`]: JSON.stringify({ id: '2', place: 2, action: answer }),
  });
  anna.companion = 'boris';
  await anna.start();
  expect(anna.sent).toEqual([]);
  await anna.store.sync.get().retry(({ type }) => type === 'SCENARIO_ANSWER');
  expect(anna.sent).toMatchObject([
    { ...start, to: 'boris' },
    { ...answer, to: 'boris' },
  ]);
});

test('a message that is sent again doesn’t take along what else was for one who has gone', async () => {
  const date = { type: 'DATE_SURPRISE_CREATE', id: 'date', materialId: '', preparation: '', to: 'gleb' };
  const items = [{ ...message('hi'), to: 'gleb' }, date].map((action, place) =>
    JSON.stringify({ id: `${place}`, place, action, error: 'STALE_ACTION' }),
  );
  const anna = phone(Object.fromEntries(items.map((item, place) => [`${outboxKey}:item:${place}`, item])));
  anna.companion = 'boris';
  await anna.start();
  await anna.store.sync.get().retry(({ type }) => type === 'MESSAGE');
  expect(anna.sent).toMatchObject([{ type: 'MESSAGE', to: 'boris' }]);
  expect(anna.store.sync.get().items).toMatchObject([{ action: date, error: 'STALE_ACTION' }]);
});

test('the screens are drawn when a message shows and when it has arrived, whatever it does on its way', async () => {
  const { store, start } = phone();
  await start();
  const changes = { view: 0, sync: 0 };
  store.subscribe(() => void changes.view++);
  store.sync.subscribe(() => void changes.sync++);
  store.dispatch(message('now'));
  await settled();
  expect(store.sync.get().items).toEqual([]);
  expect(changes.view).toBe(2);
  expect(changes.sync).toBeGreaterThan(2);
});

test('what has left the outbox is confirmed, however much is left in it', async () => {
  const ids = Array.from({ length: 400 }, (_, place) => `m${place}`);
  const { store, start } = phone({
    [outboxKey]: JSON.stringify(ids.map((id) => ({ id, action: message(id) }))),
  });
  const lost = new Set<string>();
  store.sync.subscribe(() =>
    queueMicrotask(() => {
      const known = new Set(store.sync.get().items.map(({ id }) => id));
      for (const { id } of store.sync.get().confirmedState.messages) known.add(id);
      for (const id of ids) if (!known.has(id)) lost.add(id);
    }),
  );
  await start();
  while (store.sync.get().items.length > 0) await settled();
  expect(lost.size).toBe(0);
});

test('who writes is not kept waiting for what the partner does', async () => {
  const told = phone();
  const { store, start } = told;
  await start();
  store.dispatch(message('now'));
  expect(store.view().beforeNews).toBeUndefined();
  await settled();
  told.state = reducer(told.state, message('theirs'));
  told.recover();
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(store.view().state.messages).toHaveLength(2);
  expect(store.view().beforeNews?.state.messages).toHaveLength(1);
  store.dispatch({ type: 'CHAT_READ', person: 'me', versions: { theirs: '1' } });
  expect(store.view().beforeNews?.state.messages).toHaveLength(1);
  // The moves of a game on one phone wait as one.
  store.dispatch({ type: 'TABLE_GAME_START', id: 'game', gameId: 'tic-tac-toe', mode: 'one-device' });
  const { round, revision } = store.view().state.tableGames.at(-1) as TableGame;
  store.dispatch({ type: 'TABLE_GAME_MOVE', id: 'game', round, revision, index: 0 });
  expect(store.view().state.tableGames.at(-1)?.revision).toBe(revision + 1);
  expect(store.view().beforeNews).toBeUndefined();
});

test('the server hears nothing of what is the device’s own, nor of who somebody is', async () => {
  const { store, start, sent } = phone();
  await start();
  store.dispatch({ type: 'QUESTION_DRAFT', person: 'me', key: 'q', text: 'почти' });
  store.dispatch({ type: 'WISH_BOARD_VIEW', view: { x: 1, y: 0, scale: 2 } });
  store.dispatch({ type: 'SPARK_SEEN', person: 'me', key: 'game:alias', now: 5 });
  store.dispatch({ type: 'HEART_TICK' });
  store.dispatch({ type: 'PERSON', person: 'partner' } as StoreAction);
  await settled();
  expect(sent).toEqual([]);
  const { activePerson, wishBoardView, activitySpark } = store.view().state;
  expect([activePerson, wishBoardView.scale]).toEqual(['me', 2]);
  expect(activitySpark.recent.me).toEqual([{ key: 'game:alias', at: 5 }]);
  store.dispatch(message('later'));
  // It is still the same object, so the screens that show the suggestions aren't drawn anew.
  expect(store.view().state.activitySpark).toBe(activitySpark);
});

test('whoever leafs faster than the screens follow has seen every card', async () => {
  const { store, start } = phone();
  await start();
  const keys = ['game:alias', 'question:one', 'question:two'];
  for (const key of keys) store.dispatch({ type: 'SPARK_SEEN', person: 'me', key });
  store.dispatch(message('later'));
  expect(store.view().state.activitySpark.recent.me.map(({ key }) => key)).toEqual(keys);
});

test('the points of who waits alone have faded at the first sight, and are the same after every message', async () => {
  const then = Date.now() - 59 * 3_600_000;
  const heart = { basis: 40, at: then, seenAt: then };
  const { store, start } = phone({}, { activityPoints: 40, heart });
  const points = () => store.view().state.activityPoints;
  expect(points()).toBe(30);
  await start();
  expect(points()).toBe(30);
  store.dispatch({ type: 'CHAT_READ', person: 'me', versions: {} });
  await settled();
  expect(points()).toBe(30);
});

test('who deletes what the partner has written on meanwhile keeps it, and hears why', async () => {
  const list = { id: 'list', title: 'Купить', color: '#DCE5D3', text: 'Хлеб' };
  const device = phone({}, { notes: [list] });
  await device.start();
  device.state = { ...device.state, notes: [{ ...list, text: 'Хлеб и молоко' }] };
  device.store.dispatch({ type: 'NOTE_DELETE', id: 'list' });
  expect(device.store.view().state.notes).toEqual([]);
  await settled();
  expect(device.store.view().state.notes).toMatchObject([{ text: 'Хлеб и молоко' }]);
  expect(device.toasts).toEqual(['Не удалено: партнёр успел здесь что-то добавить.']);
});

test('moves of a game on one phone travel together, when it ends or nobody plays any more', async () => {
  const { store, start, sent, setLifecycle } = phone();
  await start();
  const play = (id: string, moves: number[]) => {
    store.dispatch({ type: 'TABLE_GAME_START', id, gameId: 'tic-tac-toe', mode: 'one-device' });
    for (const index of moves) {
      const { round, revision } = store.view().state.tableGames.at(-1) as TableGame;
      store.dispatch({ type: 'TABLE_GAME_MOVE', id, round, revision, index });
    }
  };
  const batches = () =>
    sent.splice(0).map((action) => (action.type === 'LOCAL_GAME_ACTIONS' ? action.actions.length : action));
  play('won', [0, 3, 1, 4, 2]);
  await settled();
  expect(batches()).toEqual([6]);
  store.dispatch({ type: 'TABLE_GAME_CLOSE', id: 'won' });
  await settled();
  expect(batches()).toEqual([1]);
  play('left', [0, 3]);
  await settled();
  expect(batches()).toEqual([]);
  setLifecycle('background');
  await settled();
  expect(batches()).toEqual([3]);
});

test('a connected pair is visited as soon as somebody looks', async () => {
  const told = phone();
  told.connected = true;
  await told.start();
  told.setLifecycle('active');
  await settled();
  expect(told.sent.map(({ type }) => type)).toEqual(['RUBY_VISIT']);
});

test('an outbox that cannot be read locks nobody out', async () => {
  const { store, start, reported, sent } = phone({ [outboxKey]: '{"not":"a list"}' });
  await start();
  store.dispatch(message('now'));
  await settled();
  expect([store.view().ready, sent.length, reported]).toEqual([true, 1, ['outbox_unreadable']]);
});

test('signs of a connection that come together make one attempt', async () => {
  const told = phone();
  await told.start();
  const before = told.reads;
  for (let sign = 0; sign < 3; sign++) told.recover();
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(told.reads).toBe(before + 1);
});

const place = { id: 's', cardId: 'c', person: 'me' } as const;
const begun = (c: { me?: string; partner?: string } = {}): Pick<PairState, 'scenarioSessions'> => ({
  scenarioSessions: [
    {
      ...{ id: 's', gameId: 'g', title: '', createdAt: 0, index: 0, activityKind: 'question' },
      ...{ cards: [{ id: 'c', prompt: 'Куда поедем?' }], answers: { c } },
    },
  ],
});
const typing = (text: string) =>
  ({ type: 'QUESTION_DRAFT', key: 'session:s:c', person: 'me', text }) as const;

test('an answer from a tunnel takes its draft along, and the open answers are news for whoever gave it', async () => {
  const { store, sent, start } = phone({}, begun());
  await start();
  store.dispatch(typing('К морю '));
  store.dispatch({ type: 'SCENARIO_ANSWER', ...place, answer: 'К морю', now: serverNow() - 60_000 });
  await settled();
  expect(store.deviceValues.get('draft:session:s:c')).toBeNull();
  store.dispatch({ type: 'SCENARIO_ANSWER', ...place, answer: 'В лес', change: true });
  await settled();
  expect(sent).toMatchObject([{ first: true }, { answer: 'В лес' }]);
  expect(sent[1]).not.toHaveProperty('first');
});

test.each(['К морю', 'К тёплому морю'])(
  'whoever is rewording an answer when it arrives keeps what the field has: %s',
  async (text) => {
    const { store, start } = phone({}, begun());
    await start();
    store.dispatch(typing('К морю'));
    store.dispatch({ type: 'SCENARIO_ANSWER', ...place, answer: 'К морю' });
    store.dispatch(typing(text));
    await settled();
    expect(store.sync.get().items).toEqual([]);
    expect(store.deviceValues.get('draft:session:s:c')).toBe(text);
  },
);

test('what was reworded too late is a note, told in one sentence, also where the draft has gone', async () => {
  const device = phone({}, begun({ me: 'В лес' }));
  const { store, start, toasts } = device;
  await start();
  device.state = { ...device.state, ...begun({ me: 'В лес', partner: 'В горы' }) };
  const reword = (answer: string) =>
    store.dispatch({ type: 'SCENARIO_ANSWER', ...place, answer, change: true });
  store.dispatch(typing('К морю'));
  reword('К морю');
  await settled();
  expect(store.deviceValues.get('draft:session:s:c')).toBeNull();
  reword('К озеру');
  await settled();
  expect(device.state.notes).toMatchObject([
    { title: 'Куда поедем?', text: 'К озеру', visibility: 'private' },
    { title: 'Куда поедем?', text: 'К морю', visibility: 'private' },
  ]);
  expect(toasts).toEqual([KEPT_ANSWER, KEPT_ANSWER]);
});

test('of an answer that was reworded twice in a tunnel the last words become one note, also when they are sent again', async () => {
  const entries = ['К морю', 'К озеру'].map((answer, index) => {
    const action = { type: 'SCENARIO_ANSWER', ...place, answer, change: true };
    return [
      `${outboxKey}:item:${index}`,
      JSON.stringify({ id: `${index}`, place: index, tried: true, action }),
    ];
  });
  let state = pairState(begun({ me: 'В лес', partner: 'В горы' }));
  // Both times the device has both answers, as if the application had been ended before it could remove them.
  for (const _ of ['ended', 'opened again']) {
    const device = phone(Object.fromEntries(entries));
    device.state = state;
    await device.start();
    await settled();
    stop();
    expect(device.toasts).toEqual([KEPT_ANSWER]);
    state = device.state;
  }
  expect(state.notes).toMatchObject([{ text: 'К озеру' }]);
});
