import { UNREADABLE } from '@/platform/storage/storageTypes';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { pairState } from '@/store/testing/pairState';
import { applyDeviceAction, createDeviceValues, deviceRecent, whenRead } from './deviceValues';

const key = (name: string) => `brenta-device:user:pair:me:${name}`;

function device(stored: Record<string, string> = {}) {
  const storage = memoryStorage(stored);
  return { storage, values: createDeviceValues(storage, 'user', 'pair', 'me') };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

test('a value shows at once, and only the last of several is written', async () => {
  const { storage, values } = device();
  const written: string[] = [];
  const write = storage.setItem;
  storage.setItem = async (name, value) => {
    written.push(value);
    await settled();
    await write(name, value);
  };
  const heard: unknown[] = [];
  const stop = values.subscribe('draft', () => heard.push(values.get('draft')));
  for (const value of ['А', 'Б', 'В']) values.set('draft', value);
  expect(heard).toEqual(['А', 'Б', 'В']);
  stop();
  await settled();
  await settled();
  expect(written).toEqual(['А', 'В']);
  expect(await storage.getItem(key('draft'))).toBe('В');

  values.set('draft', null);
  await settled();
  expect(await storage.keys()).toEqual([]);
  expect(heard).toHaveLength(3);
});

test('a draft that was begun before somebody joined a pair goes along, but none of a card', async () => {
  const alone = (name: string) => `brenta-device:user:alone:me:${name}`;
  // Her diary has gone along, too.
  const going = ['draft:my-nuances:v1', 'draft:note:v1:existing:diary'];
  const staying = ['draft:["trip"]', 'draft:wish:v1:existing:activity-wish%3Ame'];
  const all = [...going, ...staying];
  const { storage, values } = device(Object.fromEntries(all.map((name) => [alone(name), 'Начато'])));
  await Promise.all(all.map(values.load));
  expect(all.filter((name) => values.get(name))).toEqual(going);
  expect((await storage.keys()).sort()).toEqual([...staying.map(alone), ...going.map(key)].sort());
});

test.each([
  ['a new one', undefined, 'private'],
  ['her diary', { visibility: 'private' }, 'private'],
  ['one that she has shown before', {}, 'shared'],
])('a note that was begun for a former partner isn’t for the next: %s', async (_, base, visibility) => {
  const name = 'draft:note:v1:new:note';
  const draft = { version: 1, document: { title: 'Борис, …', nodes: [] }, visibility: 'shared', base };
  const { storage, values } = device({ [`brenta-device:user:former:me:${name}`]: JSON.stringify(draft) });
  await values.load(name);
  expect(JSON.parse(values.get(name) ?? '')).toEqual({ ...draft, visibility });
  expect(await storage.getItem(key(name))).toBe(values.get(name));
});

test.each([
  ['who had been alone there', {}, 'shared'],
  ['whose partner had gone', { companion: 'boris' }, 'private'],
])('a note that was begun by somebody %s', async (_, company, visibility) => {
  const name = 'draft:note:v1:new:note';
  const { values } = device({
    [`brenta-device:user:alone:me:${name}`]: JSON.stringify({ version: 1, visibility: 'shared' }),
    'brenta-outbox:user:alone:alone': JSON.stringify({ person: 'me', said: [], ...company }),
  });
  await values.load(name);
  expect(JSON.parse(values.get(name) ?? '')).toMatchObject({ visibility });
});

test('what is stored is read once, and never over something newer', async () => {
  const { storage, values } = device({ [key('old')]: 'старое', [key('other')]: 'тоже старое' });
  const read = jest.spyOn(storage, 'getItem');
  expect(values.get('old')).toBeUndefined();
  values.subscribe('old', () => {});
  const loads = [values.load('old'), values.load('other'), values.load('none')];
  values.set('other', 'новое');
  await Promise.all(loads);
  expect(read).toHaveBeenCalledTimes(3);
  expect(['old', 'other', 'none'].map(values.get)).toEqual(['старое', 'новое', null]);
});

test.each([
  [2000, 'Начато'],
  [Number.POSITIVE_INFINITY, undefined],
])(
  'whoever goes on with a draft that can’t be read for %d ms waits for it, but not for ever',
  async (time, found) => {
    jest.useFakeTimers();
    const storage = memoryStorage({ [key('draft')]: 'Начато' });
    const end = Date.now() + time;
    const getItem = async (name: string) => (Date.now() < end ? UNREADABLE : storage.getItem(name));
    const values = createDeviceValues({ ...storage, getItem }, 'user', 'pair', 'me');
    const seen: unknown[] = [];
    void whenRead(values, 'draft').then(() => seen.push(values.get('draft')));
    await jest.advanceTimersByTimeAsync(20_000);
    jest.useRealTimers();
    expect(seen).toEqual([found]);
  },
);

test('drafts, seen suggestions and the view of the board stay on the device', () => {
  const { values } = device();
  const state = pairState({ questionDrafts: { old: { me: 'из прежней версии' } } });
  const apply = (action: StoreAction) => applyDeviceAction(values, state, action);
  const draft = (fields: object) =>
    apply({ type: 'QUESTION_DRAFT', person: 'me', key: 'new', text: 'почти', ...fields });

  expect(apply({ type: 'DAILY_DONE' } as unknown as StoreAction)).toBe(false);
  for (const refused of [
    { person: 'partner' },
    { key: '' },
    { key: 'k'.repeat(20_001) },
    { text: 'т'.repeat(3001) },
  ]) {
    expect(draft(refused)).toBe(true);
  }
  expect(values.get('draft:new')).toBeUndefined();
  draft({});
  expect(values.get('draft:new')).toBe('почти');
  // Only an empty text hides what the pair's state still has.
  draft({ text: '' });
  draft({ key: 'old', text: '' });
  expect([values.get('draft:new'), values.get('draft:old')]).toEqual([null, '']);

  apply({ type: 'SPARK_SEEN', person: 'partner', key: 'game:alias', now: 5 });
  expect(values.get('recent')).toBeUndefined();
  apply({ type: 'SPARK_SEEN', person: 'me', key: 'game:alias', now: 5 });
  expect(deviceRecent(values.get('recent'), 'me')).toEqual([{ key: 'game:alias', at: 5 }]);
  expect([deviceRecent('{}', 'me'), deviceRecent('[]', 'me'), deviceRecent('[{', 'me')]).toEqual([
    undefined,
    [],
    undefined,
  ]);

  apply({ type: 'WISH_BOARD_VIEW', view: { x: 9, y: 0, scale: 10 } });
  expect(JSON.parse(values.get('board-view') ?? '')).toEqual({ x: 3, y: 0, scale: 4 });
});

test('a draft that can’t be read right now shows later, unless something else is typed', async () => {
  jest.useFakeTimers();
  const stored = memoryStorage({ [key('draft')]: 'Начато', [key('other')]: 'Забыто' });
  let busy = true;
  const getItem = async (name: string) => (busy ? UNREADABLE : stored.getItem(name));
  const values = createDeviceValues({ ...stored, getItem }, 'user', 'pair', 'me');
  await Promise.all([values.load('draft'), values.load('other')]);
  expect(values.get('draft')).toBeUndefined();
  values.set('other', 'Новое');
  busy = false;
  await jest.advanceTimersByTimeAsync(5000);
  jest.useRealTimers();
  expect([values.get('draft'), values.get('other')]).toEqual(['Начато', 'Новое']);
});
