/*
 * Checks what the outbox still sends when a later action corrects, replaces or deletes something
 * that was refused or hasn't been sent yet. Most tests get their queue from one of two helpers:
 * `strict` has a server that refuses certain content, and `inTunnel` has no connection until
 * `comeOut` is called. A test enqueues actions, waits with `settled` until the queue has done what
 * it can, and then compares the list of what the server took. The order in that list matters as
 * much as its content. The helpers record an action only when its sending succeeds, so failed
 * attempts don't appear there.
 */
import { message, nameOf, outbox, react, remove, settled } from '@/cloud/testing/outboxHarness';
import type { Edit } from '@/domain/base/edits';
import type { SharedEvent } from '@/domain/records/calendar';
import type { Note } from '@/domain/records/notes';
import type { StoreAction } from '@/store/actions';
import { noteBase } from '@/store/notes/mergeNotes';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

/**
 * `base` stands for what the writer had before the change: the given title and no lines. Without
 * it the action has no such field.
 */
const note = (text: string, base?: string) =>
  ({
    type: 'NOTE_SAVE',
    note: { id: 'note', text },
    ...(base && { base: { title: base, lines: [] } }),
  }) as StoreAction;
/**
 * In `edit`, `fields` names what was changed and `words` holds the earlier wording of those
 * fields. A save without `edit` is that of a new wish.
 */
const wish = (title: string, edit?: Edit) =>
  ({ type: 'WISH_SAVE', wish: { id: 'wish', title }, ...(edit && { edit }) }) as StoreAction;
/**
 * The source is the same in each call, so two calls are two versions of one moment. The id of a
 * photo is also part of its `uri`, which is how the photo `bad` gets refused.
 */
const moment = (...photos: string[]) =>
  ({
    type: 'MOMENT_SAVE',
    source: { kind: 'own', id: 'day' },
    photos: photos.map((id) => ({ id, uri: `https://example.com/${id}.jpg` })),
  }) as StoreAction;
const momentId = 'saved-moment:["own","day","",""]';
/**
 * Takes a photo out of the moments, while `remove` with the same id deletes its message from the
 * dialogue. The tests below tell these two apart.
 */
const forget = (id: string): StoreAction => ({ type: 'MEMORY_DELETE', id: `message-moment:${id}` });

/** A server that takes no file and no text with the word "bad" in it. */
async function strict(stored: unknown = [], changes: Parameters<typeof outbox>[1] = {}) {
  const taken: StoreAction[] = [];
  const box = outbox(stored, {
    send: async (_id, action) => {
      // Searches the action's JSON, but only the values of these four fields. An `id` isn't among
      // them, so `remove('bad')` and `forget('bad')` get through although they name the refused
      // record.
      if (/"(?:uri|text|title|key)":"[^"]*bad/.test(JSON.stringify(action))) throw new Error('INVALID_MEDIA');
      taken.push(action);
      return [];
    },
    ...changes,
  });
  await box.queue.start();
  // What was stored has been tried by the time the helper returns, so a test that passes stored
  // items can look at `sent` at once.
  await settled();
  const act = async (...actions: StoreAction[]) => {
    // There is no wait between the actions of one call, so the later ones are already in the queue
    // when the first is refused. Two calls of `act` give the other order: the refusal first, then
    // the new action.
    for (const action of actions) box.queue.enqueue(action);
    await settled();
  };
  // Adds to the object itself. A copy would keep the status and the items of this moment, but the
  // tests read both again after each step.
  return Object.assign(box, { act, sent: taken });
}

// Each row has what is refused, what is done afterwards and what arrives. The server has never
// seen the refused version, so the new one must start from what came before it. For the note,
// `bad` was written over `first` and `good` over `second`, and `good` arrives with the base
// `first`. For the wish, the fields of both edits are joined, and the earlier title is `first`,
// not `bad`.
test.each<[string, StoreAction[], StoreAction[], StoreAction[]]>([
  ['a corrected note', [note('bad')], [note('good')], [note('good')]],
  [
    'a corrected note keeps what its writer began with',
    [note('bad', 'first')],
    [note('good', 'second')],
    [note('good', 'first')],
  ],
  [
    'a corrected wish keeps all that was changed in it',
    [wish('bad', { fields: ['title', 'imageUri'], words: { title: 'first' } })],
    [wish('good', { fields: ['title', 'link'], words: { title: 'bad', link: '' } })],
    [wish('good', { fields: ['title', 'imageUri', 'link'], words: { title: 'first', link: '' } })],
  ],
  [
    'a new wish that is saved again unchanged is still new',
    [wish('bad')],
    [wish('good', { fields: [], words: {} })],
    [wish('good')],
  ],
  ['a moment without the photo', [moment('bad', 'b')], [moment('b')], [moment('b')]],
  [
    'a deleted moment',
    [moment('bad')],
    [{ type: 'MOMENT_DELETE', id: momentId }],
    [{ type: 'MOMENT_DELETE', id: momentId }],
  ],
  [
    'a deleted photo, but not the others',
    [moment('bad', 'b')],
    [forget('bad')],
    [moment('b'), forget('bad')],
  ],
  ['a deleted message', [message('bad')], [remove('bad')], [remove('bad')]],
])('%s settles what was refused', async (_what, refused, since, arrive) => {
  const box = await strict();
  await box.act(...refused);
  expect(box.status).toMatchObject({ phase: 'blocked', pending: 1 });
  await box.act(...since);
  expect(box.sent).toEqual(arrive);
  expect(box.status).toMatchObject({ phase: 'ready', pending: 0 });
  // The refused version isn't lost without a trace: `archive` leaves one copy under a
  // `:cancelled:` key.
  expect((await box.disk.keys()).filter((key) => key.includes(':cancelled:'))).toHaveLength(1);
});

test('a newer version that has waited since before the refusal goes on at once, also after a restart', async () => {
  const item = (id: string, action: StoreAction, error?: string) => ({ id, action, error });
  // The first item carries the error of an earlier run, the second has none and was written later.
  // Only the second is sent, with the base `first` taken over from the item it replaces.
  const stuck = [item('a', note('bad', 'first'), 'TOO_LARGE'), item('b', note('good', 'second'))];
  const restarted = await strict(stuck);
  expect(restarted.sent).toEqual([note('good', 'first')]);

  const running = await strict();
  // Both are waiting before anything is refused, so here the refusal itself has to set the newer
  // version free, with no further action from the person.
  await running.act(note('bad'), note('good'));
  expect(running.sent).toEqual([note('good')]);
});

test('what was done to a record in between comes after its corrected version', async () => {
  const box = await strict();
  // The toggle waits behind the refused save of its wish. The good version is enqueued last but
  // takes the place of the refused one. At the end of the queue it would come after a toggle that
  // needs the wish.
  await box.act(wish('bad'), { type: 'WISH_TOGGLE', id: 'wish' }, wish('good'));
  expect(box.sent.map(({ type }) => type)).toEqual(['WISH_SAVE', 'WISH_TOGGLE']);
});

test('a message that is deleted before anybody has heard of it is not sent', async () => {
  const box = outbox();
  await box.queue.start();
  await settled();
  // Drops what the start has asked for, so that the list begins with the attempt to send `tried`.
  box.asked.length = 0;
  box.answer = () => {
    throw new Error('NETWORK_UNAVAILABLE');
  };
  box.queue.enqueue(message('tried'));
  await settled();
  // The connection is known to be lost by now, so the message `a` is never tried, unlike `tried`,
  // which may have reached the server without a reply.
  for (const action of [message('a'), react('a'), remove('a'), remove('tried')]) box.queue.enqueue(action);
  await settled();
  box.answer = () => {};
  box.queue.recover();
  await settled();
  // The first entry is the failed attempt to send `tried`; what remains was asked for after the
  // connection had returned.
  const sent = box.asked.filter((name) => name !== 'read').slice(1);
  const deletion = 'MESSAGE_DELETE tried';
  // The message `a` is left out, though its reaction and its deletion still go. In place of
  // `tried` its deletion is sent, and then once more at the deletion's own place in the queue.
  expect(sent).toEqual([deletion, 'MESSAGE_REACT a', 'MESSAGE_DELETE a', deletion]);
  expect(box.items.map(({ action }) => nameOf(action))).toEqual([]);
});

test('an answer that is changed or taken back before anybody has heard of it never opens as it was', async () => {
  const place = (id: string) => ({ id, cardId: 'card', person: 'me' }) as const;
  // `change` marks a new wording of an answer given before. Left out, it is undefined, which
  // `toEqual` treats like a missing field.
  const answer = (id: string, text: string, change?: true) =>
    ({ type: 'SCENARIO_ANSWER', ...place(id), answer: text, change }) as const;
  // Items with the same id in `place` belong together. `now` is when a wording was given, and
  // `givenAt` names the wording that is changed or withdrawn by that time. For `reworded`, the
  // first change goes from 1 to 2 and the second starts from 2. The server knows only the wording
  // of 1, so a single change with `givenAt: 1` must arrive.
  const box = await strict([
    { id: 'a', action: answer('changed', 'Чай') },
    { id: 'b', action: answer('deleted', 'Чай') },
    { id: 'c', action: answer('twice', 'Чай') },
    { id: 'd', action: answer('changed', 'Кофе', true) },
    { id: 'e', action: { ...remove('card'), withdraws: place('deleted') } },
    { id: 'g', action: { ...answer('known', 'Кофе', true), givenAt: 1, now: 2 } },
    { id: 'h', action: { ...remove('other'), withdraws: { ...place('known'), givenAt: 2 } } },
    { id: 'i', action: { ...answer('reworded', 'Какао', true), givenAt: 1, now: 2 } },
    { id: 'j', action: { ...answer('reworded', 'Кофе', true), givenAt: 2 } },
    // The deletion is for an answer that another phone has given at 3. So the one given here at 4 is still sent.
    { id: 'k', action: { ...answer('later', 'Чай'), now: 4 } },
    { id: 'l', action: { ...remove('earlier'), withdraws: { ...place('later'), givenAt: 3 } } },
    // The same, but the answer of the other phone is reworded and not deleted.
    { id: 'o', action: { ...answer('beside', 'Чай'), now: 4 } },
    { id: 'p', action: { ...answer('beside', 'Кофе', true), givenAt: 3 } },
    { id: 'm', action: answer('alone', 'Скучаю') },
    { id: 'n', action: { ...remove('one-way:alone'), withdraws: place('alone') } },
    // Without `change`, since it was given in another window that didn't know of the first answer.
    { id: 'f', action: answer('twice', 'Кофе') },
  ]);
  // A joined answer stands where the earlier of its two items stood: `changed` comes first
  // although its new wording was fourth in the queue. The two answers `twice` aren't joined and
  // keep their own places.
  expect(box.sent.flatMap((action) => (action.type === 'SCENARIO_ANSWER' ? [action] : []))).toEqual([
    // Without `change`, or it would replace what the person may have answered on another phone meanwhile.
    answer('changed', 'Кофе'),
    answer('twice', 'Чай'),
    { ...answer('reworded', 'Кофе', true), givenAt: 1 },
    { ...answer('later', 'Чай'), now: 4 },
    { ...answer('beside', 'Чай'), now: 4 },
    { ...answer('beside', 'Кофе', true), givenAt: 3 },
    answer('twice', 'Кофе'),
  ]);
  // What is deleted is the wording that the server has.
  expect(box.sent.filter(({ type }) => type === 'MESSAGE_DELETE')).toEqual([
    { ...remove('card'), withdraws: place('deleted') },
    { ...remove('other'), withdraws: { ...place('known'), givenAt: 1 } },
    { ...remove('earlier'), withdraws: { ...place('later'), givenAt: 3 } },
    { ...remove('one-way:alone'), withdraws: place('alone') },
  ]);
});

describe('what was deleted before it was sent', () => {
  const photo = message('a', { imageUri: 'https://example.com/a.jpg' });
  const drawing = message('a', { drawing: ['M0 0'] });
  const file = message('a', { file: { uri: 'https://example.com/a.pdf', name: 'a.pdf', size: 1 } });
  const words = { ...moment('a', 'b'), answer: 'Закат' } as StoreAction;
  // What must be left of `words` once the photo `a` is taken out: the other photo and the answer.
  const without = { ...moment('b'), answer: 'Закат' } as StoreAction;
  const captured: StoreAction = {
    ...{ type: 'MOMENTS_CAPTURE', person: 'me' },
    photos: [{ id: 'a', uri: 'https://example.com/a.jpg' }],
  };
  const titled = {
    type: 'MEMORY_SAVE',
    memory: { id: 'message-moment:a', title: 'Закат', sourceMessageId: 'a' },
  } as StoreAction;
  // This moment has the wish as its source, and `share` refers to it too. Either one is a reason
  // to send the wish even though its deletion is already waiting.
  const wished = { ...words, source: { kind: 'wish', id: 'wish' } } as StoreAction;
  const share = message('b', { sharedWish: { sourceId: 'wish' } });
  const invitation = { type: 'INVITE', title: 'Ужин на ковре', dateId: 'date-1', now: 1 } as const;
  const asking = { type: 'MOOD_REQUEST', now: 1 } as const;
  const game = { type: 'TABLE_GAME_START', id: 'g', gameId: 'tic-tac-toe', mode: 'two-devices' } as const;
  const rematch = { type: 'TABLE_GAME_REMATCH', id: 'g', round: 0, revision: 6 } as const;
  const guessing = { type: 'GUESS_START', id: 'g', collectionId: 'guess-home', mode: 'two-devices' } as const;
  const secret = {
    type: 'DATE_SURPRISE_CREATE',
    id: 's',
    materialId: 'activity-21-5',
    scheduledAt: 2,
    preparation: '',
    leadMinutes: null,
    timezone: 'Europe/Moscow',
    now: 1,
  } as const;
  const alone = { type: 'SCENARIO_ANSWER', id: 'a', cardId: 'card', person: 'me', answer: 'Скучаю' } as const;
  const withdrawn = {
    ...remove('one-way:a'),
    withdraws: { id: 'a', cardId: 'card', person: 'me' },
  } as StoreAction;
  // A moment made from the answer `alone`. It needs that answer at the server, so deleting the
  // answer's message must not keep the answer from being sent.
  const shown = { ...words, source: { kind: 'question', id: 'a' } } as StoreAction;
  // Runs the action on a fresh state and takes the id of the message it makes. So the deletion
  // names the same card as the application does, and the id isn't spelled out here.
  const cardOf = (action: StoreAction) => run(pairState(), action).messages[0]?.id ?? '';

  // The last list holds only what arrives of the first one; the deletions follow in any case. A
  // photo lives in two places, so it is dropped only when both are deleted. After `remove` alone
  // it is sent with `deleted: true` for the moments, and after `forget` alone it goes unchanged
  // for the dialogue. Where it was taken out and put back before, the photo and the putting back
  // are dropped, but the earlier `forget` is still sent.
  test.each<[string, StoreAction[], StoreAction[], StoreAction[]]>([
    ['a photo stays in the moments', [photo], [remove('a')], [{ ...photo, deleted: true } as StoreAction]],
    [
      'a drawing stays in the moments',
      [drawing],
      [remove('a')],
      [{ ...drawing, deleted: true } as StoreAction],
    ],
    ['a photo stays in the dialogue', [photo], [forget('a')], [photo]],
    ['a photo that is deleted in both places stays nowhere', [photo], [remove('a'), forget('a')], []],
    [
      'nor does one that was taken out of the moments and put back before',
      [photo, forget('a'), { type: 'MOMENT_FROM_MESSAGE', id: 'a' }],
      [remove('a'), forget('a')],
      [forget('a')],
    ],
    ['a file stays nowhere', [file], [remove('a')], []],
    ['nobody is called to a date', [invitation], [remove(cardOf(invitation))], []],
    ['nor to a secret one', [secret], [remove(cardOf(secret))], []],
    ['nor is anybody asked how they are', [asking], [remove(cardOf(asking))], []],
    ['nor to a game', [game], [{ type: 'TABLE_GAME_CLOSE', id: 'g', discard: true }], []],
    ['nor to one whose card is deleted', [game], [remove(cardOf(game))], []],
    ['nor to another match', [rematch], [{ type: 'TABLE_GAME_CLOSE', id: 'g', discard: true }], []],
    ['nor to «Кто из нас»', [guessing], [{ type: 'GUESS_CLOSE', id: 'g' }], []],
    ['nor to that one by its card', [guessing], [remove(cardOf(guessing))], []],
    ['a moment keeps photos whose messages are gone', [words], [remove('a'), remove('b')], [words]],
    ['a photo keeps its new title when its message goes', [titled], [remove('a')], [titled]],
    ['a moment keeps what one did alone', [alone, shown], [remove('one-way:a')], [alone, shown]],
    ['the photos of a moment go with it', [words], [{ type: 'MOMENT_DELETE', id: momentId }], []],
    ['a photo of a moment goes alone', [words], [forget('a')], [without]],
    ['one without words goes nowhere', [captured], [forget('a')], []],
    [
      'the moment of a wish keeps its title and picture',
      [wish('a'), wished],
      [{ type: 'WISH_DELETE', id: 'wish' }],
      [wish('a'), wished],
    ],
    [
      'a wish is there to be passed on',
      [wish('a'), share],
      [{ type: 'WISH_DELETE', id: 'wish' }],
      [wish('a'), share],
    ],
  ])('%s', async (_what, made, deletions, arrive) => {
    const box = await inTunnel();
    // Sending this reaction finds out that there is no connection, so the actions after it are never tried.
    box.queue.enqueue(react('earlier'));
    await settled();
    for (const action of [...made, ...deletions]) box.queue.enqueue(action);
    // The reaction appears once, although it was tried twice, because its first attempt threw
    // before it was recorded.
    expect(await box.comeOut()).toEqual([react('earlier'), ...arrive, ...deletions]);
  });

  // Unlike in the table above, the action has been tried once. The server may have it already, so
  // dropping it wouldn't be enough.
  test.each<[string, StoreAction, ...StoreAction[]]>([
    ['a message', message('a'), remove('a')],
    ['a photo', photo, forget('a'), remove('a')],
    ['what one did alone', alone, withdrawn],
    ['an answer', alone, { ...withdrawn, id: 'scenario:a:card' } as StoreAction],
    ['an invitation', secret, remove(cardOf(secret))],
    ['a wish', wish('a'), { type: 'WISH_DELETE', id: 'wish' }],
  ])(
    '%s that may still be on its way is told to nobody, and stays nowhere',
    async (_what, made, ...deletions) => {
      const box = await inTunnel();
      box.queue.enqueue(made);
      await settled();
      // Taken before the deletions are enqueued, since the id of the tried item is needed at the
      // end.
      const [tried] = box.items;
      // Makes sure that the attempt has really been made. An item without this mark could simply
      // be left out, and the test would check another case.
      expect(tried).toMatchObject({ tried: true });
      for (const deletion of deletions) box.queue.enqueue(deletion);
      // The first deletion is sent twice: in place of the tried action and at its own place.
      expect(await box.comeOut()).toEqual([deletions[0], ...deletions]);
      // The replacement goes out under the id of the tried item. It is the first of all that was
      // sent: with two deletions there are three ids, and `at(-3)` is the first.
      expect(box.ids.at(-1 - deletions.length)).toBe(tried?.id);
    },
  );
});

test('a note that was made private in a tunnel has never been for both, and its card says nothing', async () => {
  const box = await inTunnel();
  const saved = (visibility: 'shared' | 'private', base?: object) =>
    ({ type: 'NOTE_SAVE', note: { id: 'gift', title: 'Подарок', visibility }, base }) as StoreAction;
  // This save is tried at once and fails, so the rule is checked for an item that may have reached
  // the server as well as for those that follow.
  box.queue.enqueue(saved('shared'));
  await settled();
  const base = { title: 'Подарок', lines: [] };
  const card = message('shared-note:gift', { sharedNote: { sourceId: 'gift' } });
  const hidden = saved('private', base);
  for (const action of [card, hidden, saved('shared', base), hidden]) box.queue.enqueue(action);
  // Five actions were enqueued and four arrive. The card of the note is left out, and both saves
  // that were `shared` go as `private`, so no step on the way shows the note.
  expect(await box.comeOut()).toEqual([saved('private'), hidden, hidden, hidden]);
});

const gift: Note = { id: 'gift', title: 'Подарок', text: 'Кольцо', color: '' };
const hiddenGift: StoreAction = {
  type: 'NOTE_SAVE',
  note: { ...gift, visibility: 'private' },
  base: noteBase(gift),
};
const trip: SharedEvent = { id: 'trip', title: 'Сюрприз', date: '', isoDate: '2100-05-10' };
/**
 * The event carries the whole plan, but `fields` names only the given changes.
 */
const tripWith = (changes: Partial<SharedEvent>): StoreAction => ({
  type: 'EVENT_SAVE',
  event: { ...trip, ...changes },
  edit: { fields: Object.keys(changes), words: {} },
});

// The second column is what both already know before the tunnel, and the third is what is done
// without a connection.
test.each<[string, StoreAction, StoreAction[]]>([
  [
    'a note that was hidden and deleted',
    { type: 'NOTE_SAVE', note: gift },
    [hiddenGift, { type: 'NOTE_DELETE', id: 'gift' }],
  ],
  [
    'a plan that was hidden and deleted',
    { type: 'EVENT_SAVE', event: trip },
    [tripWith({ visibility: 'private' }), { type: 'EVENT_DELETE', id: 'trip' }],
  ],
  [
    'a plan that was moved and hidden',
    { type: 'EVENT_SAVE', event: trip },
    [tripWith({ isoDate: '2100-05-11' }), tripWith({ isoDate: '2100-05-11', visibility: 'private' })],
  ],
])('%s in a tunnel leaves no word of it in the dialogue', async (_what, shown, actions) => {
  // The record goes only into this state, which stands for what the partner sees. The outbox
  // itself never gets the action that made it.
  let state = reducer(pairState(), shown);
  const box = await inTunnel();
  for (const action of actions) box.queue.enqueue(action);
  // Each time the partner may look.
  for (const action of await box.comeOut()) {
    state = reducer(state, action);
    const { notes, sharedEvents, messages } = state;
    const shared = [...notes, ...sharedEvents].filter(({ visibility }) => visibility !== 'private');
    // Checked after each action, not just at the end. So the first one sent must already hide the
    // record: a move that went ahead on its own would leave the plan visible for a moment.
    expect([shared, messages]).toEqual([[], []]);
  }
});

test('what is sent says which messages were deleted since', async () => {
  const sent: unknown[] = [];
  const mood = { type: 'MOOD_SAVE', person: 'me', day: '2026-03-01', mood: 'Грустно' } as const;
  // The same mood is saved before and after the deletion. Only the first save is told of `mood`,
  // because a deletion counts just for what stands before it in the queue.
  const waiting = [mood, remove('mood'), mood].map((action, index) => ({ id: `${index}`, action }));
  const { queue } = outbox(waiting, {
    async send(_id, { type }, deletedSince) {
      sent.push([type, deletedSince]);
      return [];
    },
  });
  await queue.start();
  await settled();
  expect(sent).toEqual([
    ['MOOD_SAVE', ['mood']],
    ['MESSAGE_DELETE', []],
    ['MOOD_SAVE', []],
  ]);
});

/** Without a connection, until `comeOut` gives what is sent then. */
async function inTunnel() {
  const net = { isUp: false };
  const sent: StoreAction[] = [];
  const ids: string[] = [];
  const box = outbox([], {
    async send(id, action) {
      // Throws before anything is recorded, so all that `comeOut` returns was sent after the
      // connection came back.
      if (!net.isUp) throw new Error('NETWORK_UNAVAILABLE');
      sent.push(action);
      ids.push(id);
      return [];
    },
  });
  await box.queue.start();
  const comeOut = async () => {
    net.isUp = true;
    box.queue.recover();
    await settled();
    return sent;
  };
  return Object.assign(box, { comeOut, ids });
}

test('only what was refused for good can be given up', async () => {
  const box = await strict();
  await box.act(note('bad'), { type: 'NOTE_CHECK', id: 'note', index: 0 });
  // Goes from the last item to the first, so that the check is up while the note still holds it
  // back. It was never refused, so giving it up has no effect. In the other order, it could be
  // sent before its turn came. The list is copied because `reverse` changes an array in place.
  for (const { id } of [...box.items].reverse()) await box.queue.discard(id);
  await settled();
  expect(box.sent.map(({ type }) => type)).toEqual(['NOTE_CHECK']);
  expect(box.status).toMatchObject({ phase: 'ready', pending: 0 });
});

test('what shows nowhere is let go once the person has tried again', async () => {
  const box = await strict();
  await box.act(note('bad'), { type: 'SUGGESTION_DISMISS', key: 'bad' });
  // After the first refusal both are kept. Only when the retry is refused too does the dismissal
  // go, while the note stays for the person to correct.
  expect(box.status.pending).toBe(2);
  void box.queue.retry();
  await settled();
  expect(box.items.map(({ action }) => action.type)).toEqual(['NOTE_SAVE']);
});

test('with the last refusal its alarm ends, and does not come back for a moment', async () => {
  const alarms: boolean[] = [];
  const box = await strict([], { changed: (_items, { failed }) => void alarms.push(Boolean(failed)) });
  await box.act(message('bad'));
  // Empties the same array that the callback writes to, so only what happens from the deletion on
  // is looked at.
  alarms.length = 0;
  await box.act(remove('bad'));
  // Once the alarm has ended, no later change may raise it again. If it never ended, `indexOf`
  // gives -1, the slice holds only the last entry, which is `true`, and the test fails.
  expect(alarms.slice(alarms.indexOf(false))).not.toContain(true);
  expect(alarms.at(-1)).toBe(false);
});

test('a refusal holds nothing up but its own record', async () => {
  const box = await strict();
  const dismiss = (key: string): StoreAction => ({ type: 'SUGGESTION_DISMISS', key });
  await box.act(dismiss('bad'), dismiss('good'));
  expect(box.sent).toEqual([dismiss('good')]);

  const changes = [remove('a'), { type: 'NOTE_DELETE', id: 'note' } as StoreAction, remove('photo')];
  // A refused message that refers to another message, a note and a moment. The deletions in
  // `changes` concern just those three and must not wait for it.
  const answering = message('bad', {
    replyTo: { id: 'a' },
    sharedNote: { sourceId: 'note' },
    momentId: 'message-moment:photo',
  });
  const card = remove('shared-wish:wish');
  await box.act(
    answering,
    wish('bad', { fields: ['title'], words: { title: 'Кольцо' } }),
    ...changes,
    card,
    react('bad'),
  );
  // The reaction to `bad` is the one later action that is missing: it belongs to the refused
  // message itself. The wish's card can be deleted although the save of the wish was refused.
  expect(box.sent).toEqual([dismiss('good'), ...changes, card]);
});

test('a reply does without what it answers, if that was refused', async () => {
  const box = await strict();
  const replies = [message('a', { replyTo: { id: 'bad' } }), message('b', { replyTo: { id: 'a' } })];
  await box.act(message('bad'), ...replies);
  // Both arrive unchanged, so `a` still names the message that the server doesn't have.
  expect(box.sent).toEqual(replies);
});

test('the refused beginning of a question stays with the answer to it, and goes along with it', async () => {
  const place = { id: 's', cardId: 'c', person: 'me' } as const;
  const start = { type: 'SCENARIO_START', session: { id: 's', title: 'bad' } } as unknown as StoreAction;
  const box = await strict();
  await box.act(start, { type: 'SCENARIO_ANSWER', ...place, answer: 'Чай', now: 1 });
  void box.queue.retry();
  await settled();
  // The answer was never refused itself, but it needs the session. So the retry must not let the
  // refused start go while the answer waits.
  expect(box.items.map(({ action }) => action.type)).toEqual(['SCENARIO_START', 'SCENARIO_ANSWER']);
  // `givenAt` is 1 like the `now` of the answer, so the deletion is for exactly this wording. It
  // takes both waiting items with it, and nothing but the deletion is sent.
  const deletion = { ...remove('scenario:s:c'), withdraws: { ...place, givenAt: 1 } };
  await box.act(deletion);
  expect([box.sent, box.status]).toMatchObject([[deletion], { phase: 'ready', pending: 0 }]);
});

test('whatever was refused about a record, the record can be deleted', async () => {
  const box = await strict();
  const deletion = { type: 'EVENT_DELETE', id: 'e' } as const;
  await box.act(
    { type: 'EVENT_PREVIEW', id: 'e', preview: { title: 'bad' } } as unknown as StoreAction,
    deletion,
  );
  // The refused preview is about the same event, yet the deletion doesn't wait for it, and the
  // queue moves on.
  expect(box.sent).toEqual([deletion]);
});

test('a reaction for which there was no room keeps nobody from making some, nor from writing on', async () => {
  const box = await strict();
  // The reaction is to the card of the note, and its text makes the server refuse it. Neither a
  // new version of the note nor the deletion of that card may wait behind it.
  const heart = { ...react('shared-note:note'), text: 'bad' } as StoreAction;
  const next = [note('Хлеб', 'Молоко'), remove('shared-note:note')];
  await box.act(heart, ...next);
  expect(box.sent).toEqual(next);
});
