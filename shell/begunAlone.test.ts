/*
 * Checks which waiting actions `bringAlong` moves from the outbox of a former pair into that of
 * the present one, and how they are changed on the way. The tests of actions mainly go through
 * `waiting`: it lets `noteCompany` record whether somebody counted as alone, fills the old outbox,
 * moves, and reads both outboxes back. Drafts, a full device and a way there and back need other
 * steps, so those tests set up the storage themselves.
 */
import { aloneKey, outboxKey } from '@/cloud/outbox/outboxKey';
import { aiConsentPreferences, emptyAiPreferences } from '@/domain/ai/aiConsent';
import type { PairState } from '@/domain/records/pairState';
import { savedMomentId } from '@/domain/space/savedMomentId';
import { deviceValueKey } from '@/host/device/deviceValues';
import { lastingStorage } from '@/platform/storage/lastingStorage';
import { readable } from '@/platform/storage/storageTypes';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { bringAlong, type Company, noteCompany } from './begunAlone';

/**
 * She is `partner` here and `me` in `now`, so a missing exchange of the slots shows in the
 * results. With equal slots it would go unnoticed.
 */
const before = { userId: 'anna', pairId: 'before', person: 'partner' } as const;
const now = { userId: 'anna', pairId: 'now', person: 'me' } as const;
const say = (id: string, more = {}): StoreAction => ({
  type: 'MESSAGE',
  message: { ...chatMessage({ id, from: 'partner' }), ...more },
});

const noteOf = (id: string) => ({ id, title: '', text: '', color: '' });
const wishOf = (id: string) => ({ id, title: '', subtitle: '', category: '', done: false });

/**
 * Somebody comes from the pair `before` into the pair `now` while actions are waiting. Gives those that are left in the
 * old outbox, and those that were brought into the new one.
 *
 * @param said the actions that were waiting already when `company` was noted
 * @param notes ids of notes that the new pair has
 * @param companion the partner in the new pair
 */
async function waiting(
  said: StoreAction[],
  made: StoreAction[],
  company: Company = { connected: false },
  notes: string[] = [],
  companion?: string,
  more: Partial<PairState> = {},
) {
  const storage = lastingStorage(memoryStorage());
  // Ids are positions counted through both lists: with two actions in `said` and one in `made`
  // they are 0, 1 and 2. `itemsOf` sorts the keys as text, which keeps this order for up to ten
  // items.
  const items = [...said, ...made].map((action, place) => ({ id: `${place}`, action, place }));
  // `noteCompany` sees only the items of `said`, as at the moment when the partner left. It stores
  // their ids if that companion isn't new. For a couple it stores nothing, and then no action
  // counts as done alone.
  await noteCompany(storage, before, company, items.slice(0, said.length));
  for (const item of items) {
    await storage.setItem(`${outboxKey(before)}:item:${item.id}`, JSON.stringify(item));
  }
  const there = { ...now, companion, connected: companion !== undefined };
  await bringAlong(storage, there, pairState({ notes: notes.map(noteOf), ...more }));
  const itemsOf = async (place: typeof before | typeof now): Promise<StoreAction[]> => {
    const keys = readable(await storage.keys()).filter((key) => key.startsWith(`${outboxKey(place)}:item:`));
    return Promise.all(
      keys.sort().map(async (key) => JSON.parse(`${readable(await storage.getItem(key))}`).action),
    );
  };
  return { left: await itemsOf(before), brought: await itemsOf(now) };
}

test('what was made alone goes along, and no change of what the former pair has', async () => {
  const base = { title: '', lines: [] };
  const own: StoreAction[] = [
    say('hello'),
    { type: 'NOTE_SAVE', note: noteOf('new') },
    { type: 'NOTE_SAVE', note: noteOf('new'), base },
    // The note has come along already, and what she has written in it since follows.
    { type: 'NOTE_SAVE', note: noteOf('moved'), base },
    { type: 'GAME_CREATE', game: { id: 'quiz', title: 'Кто кого', author: 'Анна', questions: [] } },
  ];
  const theirs: StoreAction[] = [
    { type: 'NOTE_SAVE', note: noteOf('old'), base },
    { type: 'WISH_TOGGLE', id: 'old' },
    say('answer', { replyTo: { id: 'his', from: 'me', text: 'Пока', hasDrawing: false } }),
  ];
  // The new pair has the note `moved`, so a change of it may follow. `new` becomes known through
  // its first save, so the later one with a `base` follows too. `old` is known in neither way and
  // stays.
  const { left, brought } = await waiting([], [...own, ...theirs], undefined, ['moved']);
  expect(left).toEqual(theirs);
  // Here she has the other slot.
  expect(brought).toEqual([
    { ...say('hello'), message: chatMessage({ id: 'hello', from: 'me' }) },
    ...own.slice(1),
  ]);
});

test('what she says of an evening with a former partner isn’t for the next one, who has had the same one', async () => {
  const source = { kind: 'game', id: 'scenario:evening' } as const;
  // The id comes from the source alone, so an evening with the same game has the same id in both
  // pairs. `recordsHere` therefore counts only moments of the kinds `own` and `wish` as known.
  const id = savedMomentId(source);
  const words: StoreAction[] = [
    { type: 'MOMENT_SAVE', source, answer: 'Боря, я скучаю', photos: [] },
    { type: 'MOMENT_ANSWER', id, answer: 'Боря, я скучаю' },
    { type: 'MESSAGE_DELETE', id: 'scenario:evening' },
  ];
  const there = {
    savedMoments: [
      {
        id,
        source,
        paired: true,
        answers: {},
        mediaIds: [],
        createdAt: 1,
        isoDate: '',
        owner: 'me' as const,
      },
    ],
    messages: [chatMessage({ id: 'scenario:evening' })],
  };
  const { left } = await waiting([], words, { connected: false, companion: 'boris' }, [], 'vera', there);
  expect(left).toEqual(words);
});

const surprise: StoreAction = {
  type: 'DATE_SURPRISE_CREATE',
  id: 'surprise',
  materialId: 'date',
  scheduledAt: 0,
  preparation: '',
  leadMinutes: null,
  timezone: 'Europe/Moscow',
};

test('what somebody has refused without a connection holds in the next pair, and a planned surprise is kept', async () => {
  const refusal = { type: 'SPARK_ADULT', person: 'partner', choice: 'blocked' } as const;
  const brought = { ...refusal, person: 'me' };
  expect(await waiting([], [refusal, surprise])).toEqual({ left: [], brought: [brought, surprise] });
  // The surprise was for the one who has gone.
  const couple = { connected: true, companion: 'boris' };
  // For a couple no `Alone` is stored, so `madeAlone` gets no items. The refusal moves through
  // `belongings`, which doesn't ask whether it was done alone.
  expect(await waiting([refusal, surprise], [], couple)).toEqual({ left: [surprise], brought: [brought] });
});

test('whoever has refused one source of selections, and all of them since, has not allowed the others again', async () => {
  const sources = { chat: true, moments: true, notes: false, wishes: true };
  const preferences = { ...aiConsentPreferences(emptyAiPreferences(), true), sources };
  const refusal: StoreAction = { type: 'AI_PREFERENCES', person: 'partner', preferences };
  const couple = { connected: true, companion: 'boris' };
  const broughtTo = async (aiPreferences: PairState['aiPreferences']) =>
    (await waiting([refusal], [], couple, [], undefined, { aiPreferences })).brought;
  expect(await broughtTo({})).toEqual([{ ...refusal, person: 'me' }]);
  const { brought } = await waiting([{ ...refusal, source: 'notes' }], [], couple);
  expect(brought).toEqual([{ ...refusal, person: 'me' }]);
  const none = aiConsentPreferences(preferences, false);
  // The slots are exchanged before the preferences are compared, so her present ones are looked up
  // under `me`. The outcome is `none` itself: the older action still has three sources on and must
  // not switch them on again.
  expect(await broughtTo({ me: none })).toEqual([{ ...refusal, person: 'me', preferences: none }]);
});

test('what is typed or recorded for whoever will come goes along, and nothing for a former partner', async () => {
  const names = ['dialogue-draft', 'dialogue-voice'];
  const keysIn = ({ userId, pairId, person }: typeof before | typeof now) =>
    names.map((name) => deviceValueKey(userId, pairId, person, name));
  const broughtFrom = async (company: Company) => {
    const storage = lastingStorage(memoryStorage());
    await noteCompany(storage, before, company, []);
    for (const key of keysIn(before)) await storage.setItem(key, 'Привет');
    await bringAlong(storage, { ...now, companion: 'gleb', connected: true }, pairState());
    return Promise.all(keysIn(now).map((key) => storage.getItem(key)));
  };
  expect(await broughtFrom({ connected: false })).toEqual(['Привет', 'Привет']);
  // The noted companion `boris` isn't `gleb`, who is in the new pair, so `mayHear` is false and
  // nothing is stored under the new keys.
  expect(await broughtFrom({ connected: false, companion: 'boris' })).toEqual([null, null]);
});

test('a full device loses nothing on the way', async () => {
  const [draft, moved] = [before, now].map(({ userId, pairId, person }) =>
    deviceValueKey(userId, pairId, person, 'dialogue-draft'),
  );
  const item = { id: 'a', action: { type: 'NOTE_SAVE', note: noteOf('new') }, place: 0 };
  const disk = memoryStorage({
    [`${draft}`]: 'Привет',
    [`${outboxKey(before)}:item:a`]: JSON.stringify(item),
    [`${aloneKey(before)}`]: JSON.stringify({ person: 'partner', said: [] }),
  });
  const there = await disk.keys();
  const refuse = async () => {
    throw new Error('full');
  };
  // Only writing fails here, while removing still reaches `disk`. `bringAlong` therefore names the
  // new key or outbox when it removes something, so that the old copy isn't dropped before the new
  // one is stored.
  const storage = lastingStorage({ ...disk, setItem: refuse, setItems: refuse });
  await bringAlong(storage, { ...now, connected: false }, pairState());
  expect(readable(await storage.keys())).toEqual(expect.arrayContaining([moved, `${outboxKey(now)}:item:a`]));
  expect(await disk.keys()).toEqual(there);
});

test('what was said to a former partner stays in that pair', async () => {
  const said = [say('goodbye')];
  const left = { connected: false, companion: 'boris' };
  // The message has no `to`, so it could move only as something done alone. Here its id is in
  // `said`, and for the couple below nothing is noted at all.
  expect(await waiting(said, [], left)).toEqual({ left: said, brought: [] });
  expect(await waiting([], said, { connected: true, companion: 'boris' })).toEqual({
    left: said,
    brought: [],
  });
});

test('whom a message is for is known when it is written', async () => {
  const back = { ...say('come back'), to: 'boris' };
  const wish: StoreAction = { type: 'WISH_ADD', wish: wishOf('sea'), to: 'boris' };
  // He has left, and she waits for somebody else.
  const secret: StoreAction = { ...surprise, to: 'boris' };
  // `isForAnother` holds back `back` and `secret`, because their `to` is `boris` and `gleb` is
  // there. The wish has the same `to` and still moves, since a wish isn't bound to one partner.
  const left = await waiting([], [back, secret, wish], { connected: false, companion: 'boris' }, [], 'gleb');
  expect(left).toEqual({ left: [back, secret], brought: [wish] });
  // She has only just met him, and he turns out to be the wrong one.
  const stranger = { connected: true, isNew: true, companion: 'boris' };
  expect(await waiting([], [back, wish], stranger, [], 'gleb')).toEqual({ left: [back], brought: [wish] });
  // In a pair without a partner nobody could read the message, so it comes along as well.
  expect((await waiting([], [back, wish], stranger)).brought).toHaveLength(2);
});

test('whoever is left while they are in a tunnel finds their answers at home, and what they took back is gone', async () => {
  const to = 'boris';
  const replyTo = { id: 'hello', from: 'partner', text: 'Привет', hasDrawing: false } as const;
  const said: StoreAction[] = [
    { ...say('reply', { replyTo }), to },
    { type: 'SCENARIO_ANSWER', id: 's1', cardId: 'day', person: 'partner', answer: 'В три', to },
    { type: 'MESSAGE_DELETE', id: 'hello', to },
  ];
  const stranger = { connected: true, isNew: true, companion: to };
  const home = { messages: [chatMessage({ id: 'hello' })] };
  // Only the reply could move through `wordsFor`, which takes nothing but messages. The scenario
  // answer and the deletion need `madeAlone`: they have a `to`, and with a partner who is new she
  // still counts as alone.
  expect((await waiting([], said, stranger, [], undefined, home)).left).toEqual([]);
  // With another partner in the new pair, nothing of it comes along.
  expect((await waiting([], said, stranger, [], 'gleb')).brought).toEqual([]);
});

test('what somebody has said to themselves is not for whoever comes, but a secret date is', async () => {
  const wish: StoreAction = { type: 'WISH_ADD', wish: wishOf('sea') };
  const ring = say('ring', { imageUri: 'file:///ring.jpg' });
  // None of the three has a `to`. For the message, `undefined` is then compared with `gleb`, so it
  // isn't for him. In a pair without a partner it would move, as `hello` does in the first test.
  const { left, brought } = await waiting([], [ring, surprise, wish], undefined, [], 'gleb');
  expect([left, brought]).toEqual([[ring], [surprise, wish]]);
});

test.each([
  ['to a partner', { connected: true, companion: 'boris' }, 'boris'],
  ['to oneself', { connected: false }, undefined],
])('a private note that was shared %s is not passed on to the next one', async (_, company, to) => {
  const sharedNote = { sourceId: 'ring', title: 'Кольцо' };
  // The message names a private note that the new pair has as well. `changedBy` leaves out a
  // record that is only passed on, so that sharing the note doesn't count as changing it.
  const shared = { ...say('look', { sharedNote }), to };
  const notes = [{ ...noteOf('ring'), visibility: 'private', owner: 'me' } as const];
  expect((await waiting([], [shared], company, [], 'gleb', { notes })).brought).toEqual([]);
});

test('an answer to the card of something that goes along stays with the one to whom it was given', async () => {
  const answering = (id: string) => ({
    ...say('answer', { replyTo: { id, from: 'partner', text: '', hasDrawing: false } }),
    to: 'boris',
  });
  const wish: StoreAction = { type: 'WISH_ADD', wish: wishOf('sea'), to: 'boris' };
  const toWish = answering('shared-wish:sea');
  const left = { connected: false, companion: 'boris' };
  // `madeAlone` asks `isForAnother` before it looks at known records. So the answer stays,
  // although the wish to whose card it belongs has just moved.
  expect(await waiting([], [wish, toWish], left, [], 'gleb')).toEqual({ left: [toWish], brought: [wish] });
  // The partner has read the card of the note before it was taken away.
  const note = { ...noteOf('ring'), visibility: 'private', owner: 'me' } as const;
  const taken: StoreAction = { type: 'NOTE_SAVE', note, base: { title: '', lines: [] } };
  const toNote = answering('shared-note:ring');
  const couple = { connected: true, companion: 'boris' };
  // Both were waiting in a couple, so nothing counts as done alone. `belongings` takes the save of
  // the private note, and `wordsFor` leaves the answer, whose `to` isn't `gleb`.
  const { brought } = await waiting([taken, toNote], [], couple, [], 'gleb', { notes: [note] });
  expect(brought).toMatchObject([{ type: 'NOTE_SAVE' }]);
});

test('a private entry goes along out of a couple, too, but nothing that the partner was to see', async () => {
  const save = (id: string, visibility: 'private' | 'shared', more = {}): StoreAction => ({
    type: 'NOTE_SAVE',
    note: { ...noteOf(id), visibility, owner: 'partner' },
    ...more,
  });
  const base = { base: { title: '', lines: [] } };
  const own = [save('diary', 'private'), save('diary', 'private', base), save('surprise', 'private')];
  const shown = [save('surprise', 'shared', base), save('plans', 'shared'), say('hello')];
  const couple = { connected: true, companion: 'boris' };
  // `belongings` goes through the items in order. The first save of `surprise` is private and adds
  // the note to her own entries. The second is shared and takes it out again, so the first moves
  // and the second stays.
  const { left, brought } = await waiting([...own, ...shown], [], couple);
  expect(left).toEqual(shown);
  expect(brought).toEqual(own.map((action) => JSON.parse(JSON.stringify(action).replace('partner', 'me'))));
  // He has left while they were waiting.
  const alone = await waiting([...own, ...shown], [], { connected: false, companion: 'boris' });
  // The ids of all six are in `said` now, so the result is the same as for the couple.
  expect(alone.left).toEqual(shown);
});

test('what was said to a partner before the two parted is still hers at home, and is sent when they meet again', async () => {
  const storage = lastingStorage(memoryStorage());
  const item = { id: 'a', place: 0, action: { ...say('a'), to: 'boris' }, error: 'STALE_ACTION' };
  const items = async (place: { userId: string; pairId: string }) => {
    const value = readable(await storage.getItem(`${outboxKey(place)}:item:a`));
    return JSON.parse(`${value}`);
  };
  await noteCompany(storage, before, { connected: true, companion: 'boris' }, []);
  await storage.setItem(`${outboxKey(before)}:item:a`, JSON.stringify(item));
  await bringAlong(storage, { ...now, connected: false }, pairState());
  // `error` is dropped only if `to` is the partner in the pair to which the item comes. Here
  // nobody is, so `boris` is compared with `undefined` and the mark stays.
  expect(await items(now)).toMatchObject({ action: { message: { from: 'me' } }, error: 'STALE_ACTION' });
  // The way back: `before` is the present pair and `now` a former one. The message gets `partner`
  // again, her slot there, and since `boris` is the companion, the error goes.
  await bringAlong(storage, { ...before, connected: true, companion: 'boris' }, pairState());
  expect(await items(before)).toMatchObject({ action: { message: { from: 'partner' } } });
  expect((await items(before)).error).toBeUndefined();
});
