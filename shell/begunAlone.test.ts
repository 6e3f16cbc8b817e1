import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';
import { bringAlong, noteCompany, outboxKey } from './begunAlone';

const before = { userId: 'anna', pairId: 'before', person: 'partner' } as const;
const now = { userId: 'anna', pairId: 'now', person: 'me' } as const;
const note = { title: '', text: '', color: '' };
const say = (id: string, more = {}): StoreAction => ({
  type: 'MESSAGE',
  message: { ...chatMessage({ id, from: 'partner' }), ...more },
});

/** What waits in both pairs once somebody has got into the next one. */
async function waiting(actions: StoreAction[], from: (since: number) => number, hasPartner = false) {
  const storage = memoryStorage();
  await noteCompany(storage, before, hasPartner);
  for (const [place, action] of actions.entries()) {
    const item = { id: `${place}`, action, place: from(Date.now()) + place };
    await storage.setItem(`${outboxKey(before)}:item:${place}`, JSON.stringify(item));
  }
  await bringAlong(storage, now);
  const itemsOf = async (place: typeof before | typeof now): Promise<StoreAction[]> => {
    const keys = (await storage.keys()).filter((key) => key.startsWith(`${outboxKey(place)}:item:`));
    return Promise.all(keys.sort().map(async (key) => JSON.parse(`${await storage.getItem(key)}`).action));
  };
  return { left: await itemsOf(before), brought: await itemsOf(now) };
}

test('what was made alone goes along, and no change of what the former pair has', async () => {
  const [made, changed] = ['new', 'old'].map((id) => ({ ...note, id }));
  const base = { title: '', lines: [] };
  const own: StoreAction[] = [
    say('hello'),
    { type: 'NOTE_SAVE', note: made as typeof note & { id: string } },
    { type: 'NOTE_SAVE', note: made as typeof note & { id: string }, base },
  ];
  const theirs: StoreAction[] = [
    { type: 'NOTE_SAVE', note: changed as typeof note & { id: string }, base },
    { type: 'WISH_TOGGLE', id: 'old' },
    say('answer', { replyTo: { id: 'his', from: 'me', text: 'Пока', hasDrawing: false } }),
  ];
  const { left, brought } = await waiting([...own, ...theirs], (since) => since);
  expect(left).toEqual(theirs);
  // Here she has the other slot.
  expect(brought).toEqual([
    { ...say('hello'), message: chatMessage({ id: 'hello', from: 'me' }) },
    ...own.slice(1),
  ]);
});

test('what was said to a former partner stays in that pair', async () => {
  const said = [say('goodbye')];
  expect(await waiting(said, (since) => since - 60_000)).toEqual({ left: said, brought: [] });
  expect(await waiting(said, (since) => since, true)).toEqual({ left: said, brought: [] });
});
