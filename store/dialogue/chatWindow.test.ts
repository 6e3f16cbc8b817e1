/*
 * Feeds replies of the server one after another to `reconcileChatWindow`, each with the window
 * kept so far, and checks what the reader then has. `page` and `reply` build a reply from a string
 * of ids, `read` folds the replies into a window, and `outline` shortens that window to a few
 * values. Further tests cover deletions, pins, read marks, unread counts and the identity of
 * message objects.
 */
import type { ChatPage, ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { livedInState } from '@/store/testing/livedInState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { type ChatWindow, reconcileChatWindow, sameChatScope } from './chatWindow';
import { unreadChatCount } from './readMarks';
import { visibleChatMessages } from './visibleMessages';

/** The whole dialogue has the messages "1" to "9", and the newest two come with every page. */
const tail = ['8', '9'];
/**
 * Every character is the id of one message, and an empty text gives none.
 */
const names = (text: string) => text.split('').filter(Boolean);

/**
 * `older` and `newer` follow from the ends of the ids: "789" has older messages but no newer ones.
 * `fields` overrides this where a page is not a plain stretch of the dialogue.
 */
const page = (ids: string, fields: Partial<ChatPage> = {}): ChatPage => ({
  scope: {},
  ids: names(ids),
  tail,
  older: !ids.startsWith('1'),
  newer: !ids.endsWith('9'),
  revision: 1,
  pinCount: 0,
  ...fields,
});
/**
 * A reply carries the messages of the page and of its tail, each once: "345" brings 3, 4, 5, 8 and
 * 9. All are from the partner and read by both unless `fields` says otherwise.
 */
const reply = (chatPage: ChatPage, fields: Partial<PairState> = {}): PairState => {
  const ids = [...new Set([...chatPage.ids, ...chatPage.tail])];
  const messages = ids.map((id) => chatMessage({ id, from: 'partner' }));
  const read = Object.fromEntries(ids.map((id) => [id, 'legacy']));
  return pairState({ chatPage, messages, chatRead: { me: read, partner: read }, ...fields });
};
/**
 * A bare page is wrapped in a reply, while a whole state goes in as it is. The order matters,
 * since every step builds on the window before it.
 */
const read = (...pages: (ChatPage | PairState)[]) =>
  pages.reduce<ChatWindow | undefined>(
    (kept, next) => reconcileChatWindow(kept, 'owner', 'ids' in next ? reply(next) : next),
    undefined,
  ) as ChatWindow;
/**
 * Gives the ids of the page, the ids of all messages held, the two ends and the generation. "<"
 * and ">" mean that there is more on that side, "|" that the dialogue ends there.
 */
const outline = ({ page: shown, messages, generation }: ChatWindow) => [
  shown?.ids.join(''),
  messages.map(({ id }) => id).join(''),
  `${shown?.older ? '<' : '|'}${shown?.newer ? '>' : '|'}`,
  generation,
];

/**
 * The page that answers such a scope includes the anchor itself, and this shared message is what
 * joins it to the window.
 */
const older = (anchor: string, query?: string): ChatScope => ({ anchor, direction: 'older', query });
const newer = (anchor: string): ChatScope => ({ anchor, direction: 'newer' });

// Each row gives the replies in order and the outline after the last one. "789" and then "4567"
// share the 7 and become "456789", still with generation 0 because the reader only went on. A jump
// to "345" touches nothing, so the page is replaced and the generation rises to 1, but 7, 8 and 9
// stay among the messages. That is how the way back can show "6789" again although the server sent
// only "89".
test.each<[string, (ChatPage | PairState)[], ReturnType<typeof outline>]>([
  ['the newest page', [page('789')], ['789', '789', '<|', 0]],
  [
    'reading on to the oldest',
    [page('789'), page('4567', { scope: older('7') })],
    ['456789', '456789', '<|', 0],
  ],
  [
    'and to the very first',
    [page('789'), page('4567', { scope: older('7') }), page('1234', { scope: older('4') })],
    ['123456789', '123456789', '||', 0],
  ],
  ['a jump', [page('789'), page('345', { scope: { anchor: '4' } })], ['345', '345789', '<>', 1]],
  [
    'a jump to a message that is deleted then, so that the server knows no page around it',
    [
      page('789'),
      page('345', { scope: { anchor: '4' } }),
      page('789', { scope: { anchor: '4' }, checkedIds: ['4'] }),
    ],
    ['35', '35789', '<>', 1],
  ],
  [
    'reading on from a message that the partner has just deleted',
    [page('789'), page('4567', { scope: older('7') }), page('789', { scope: older('4'), checkedIds: ['4'] })],
    ['56789', '56789', '<|', 0],
  ],
  [
    'the way back from a jump',
    [page('6789'), page('234', { scope: { anchor: '3' } }), page('89')],
    ['6789', '6789', '<|', 2],
  ],
  [
    'the way back from further up',
    [page('789'), page('4567', { scope: older('7') }), page('89')],
    ['456789', '456789', '<|', 1],
  ],
  [
    'reading on from there to the newest',
    [page('789'), page('123', { scope: { anchor: '2' } }), page('34567', { scope: newer('3') })],
    ['1234567', '123456789', '|>', 1],
  ],
  [
    'until the newest messages are reached',
    [page('345', { scope: { anchor: '4' } }), page('5678', { scope: newer('5') })],
    ['3456789', '3456789', '<|', 0],
  ],
  [
    'the same page after messages were deleted and one arrived',
    [page('6789'), page('689', { tail: ['9', 'a'], revision: 2 })],
    ['689a', '689a', '<|', 0],
  ],
  [
    'so many new messages that nothing is left of the page before',
    [page('123'), page('789')],
    ['789', '789', '<|', 1],
  ],
  [
    'so many new messages, for somebody who has read on to older ones',
    [page('234'), page('12', { scope: older('2') }), page('12', { scope: older('2') })],
    ['1234', '123489', '|>', 0],
  ],
  ['the first messages of all', [page('', { tail: [] }), page('789')], ['789', '789', '<|', 0]],
  [
    'a search, whose results don’t go on to the newest messages',
    [page('789'), page('26', { scope: { query: 'море' }, newer: false })],
    ['26', '26789', '<>', 1],
  ],
  [
    'reading on in a search',
    [page('48', { scope: { query: 'море' } }), page('24', { scope: older('4', 'море') })],
    ['248', '2489', '<>', 0],
  ],
  [
    'a page of a search doesn’t continue the dialogue itself',
    [page('789'), page('27', { scope: older('7', 'море') })],
    ['27', '2789', '<>', 1],
  ],
])('%s', (_, pages, expected) => {
  const window = read(...pages);
  expect(outline(window)).toEqual(expected);
  // The source is the very page object of the last reply, not a merged copy.
  expect(window.source).toBe(pages.at(-1));
});

test('a card that comes down to the newest takes nothing along, and no reader either', () => {
  // Changes `createdAt` of this one message and leaves the others as `reply` built them.
  const cameDown = (id: string, chatPage: ChatPage): PairState => {
    const state = reply(chatPage);
    const messages = state.messages.map((each) => (each.id === id ? { ...each, createdAt: 7 } : each));
    return { ...state, messages };
  };
  const back = [page('789'), page('4567', { scope: older('7') }), page('1234', { scope: older('4') })];
  // The 6 now stands behind the 9 in the tail. It has to leave its place between 5 and 7 and come
  // last, while 7 stays where it was and the window still reaches both ends.
  const below = cameDown('6', page('1234', { scope: older('4'), tail: ['8', '9', '6'] }));
  expect(outline(read(...back, below))).toEqual(['123457896', '123457896', '||', 0]);

  const jump = [page('789'), page('345', { scope: { anchor: '4' } })];
  // Here the anchor of the jump has itself moved down, so the server answers with the newest page.
  // The reader stays at 3 and 5 with the same generation, and 4 appears only at the end of the
  // messages.
  const itself = cameDown('4', page('7894', { scope: { anchor: '4' }, tail: ['9', '4'], newer: false }));
  expect(outline(read(...jump, itself))).toEqual(['35', '357894', '<>', 1]);
});

test('what another user or person has read is never shown', () => {
  // For the same owner "23" would have continued "123". With another owner the 1 is dropped and
  // the generation starts at 0.
  const window = reconcileChatWindow(read(page('123')), 'other', reply(page('23', { scope: newer('2') })));
  expect(outline(window)).toEqual(['23', '2389', '<>', 0]);
});

test('a state without a page is shown whole', () => {
  // Takes the page out of the state, so that there is nothing to join to the kept window.
  const { chatPage: _, ...state } = reply(page('789'));
  const { messages, chatRead } = state;
  expect(reconcileChatWindow(read(page('123')), 'owner', state)).toEqual({
    owner: 'owner',
    generation: 0,
    messages,
    chatRead,
  });
});

describe('messages that are gone', () => {
  const first = page('6789');
  const second = page('3456', { scope: older('6') });

  test('because this device deleted them', () => {
    const state = reply(second);
    // The page still names 4 and only its message is missing, which is enough to take it out of
    // the window.
    const left = { ...state, messages: state.messages.filter(({ id }) => id !== '4') };
    expect(outline(read(first, second, left))).toEqual(['356789', '356789', '<|', 0]);
  });

  test('because the server no longer knows them', () => {
    // Both 6 and 7 were checked, but the reply brings only 6. So 7 is gone, although it lies
    // outside the page that was asked for.
    const checked = page('3456', { scope: older('6'), checkedIds: ['6', '7'] });
    expect(outline(read(first, checked))).toEqual(['345689', '345689', '<|', 0]);
  });
});

test('a message that no page has yet comes last', () => {
  const state = reply(page('789'));
  // The new message is put first on purpose: its place must not come from the order in the state.
  const sent = { ...state, messages: [chatMessage({ id: 'new' }), ...state.messages] };
  expect(read(sent).messages.map(({ id }) => id)).toEqual(['7', '8', '9', 'new']);
});

test('pins follow the page, and marks of earlier pages stay', () => {
  const pinned = { id: '7', text: '', pinnedAt: 5 };
  const before = reply(page('789', { pins: [pinned], pinCount: 1 }));
  const after = reply(page('567', { scope: older('7'), pins: [] }), { chatRead: { me: {}, partner: {} } });
  // The pin comes from the page's list of pins and is carried over to the message.
  expect(read(before).messages[0]?.pinnedAt).toBe(5);
  // Even a `pinnedAt` on the messages themselves has to give way to the empty list of pins in the
  // later page.
  const window = read(
    { ...before, messages: before.messages.map((each) => ({ ...each, pinnedAt: 3 })) },
    after,
  );
  expect(window.messages.some(({ pinnedAt }) => pinnedAt)).toBe(false);
  // "7" to "9" came with the second page as well, with no marks.
  expect(window.chatRead.me).toEqual({});
  // The second reply brings 4, 5, 6, 8 and 9 without marks. Only 7 is missing from it, so only its
  // earlier mark stays.
  const further = read(
    page('6789'),
    reply(page('456', { scope: older('6') }), { chatRead: { me: {}, partner: {} } }),
  );
  expect(further.chatRead.me).toEqual({ 7: 'legacy' });
});

test('unread messages count once, in the window or outside', () => {
  const unread = { me: {}, partner: {} };
  const newest = reply(page('6789', { outsideUnread: 3 }), { chatRead: unread });
  const next = reply(page('456', { scope: older('6'), outsideUnread: 4 }), { chatRead: unread });
  // Of the four outside the page and the newest two, the window holds "7".
  expect(read(newest, next).page?.outsideUnread).toBe(3);
  // A page that gives no number outside resets the count to 0 instead of keeping the 3.
  expect(read(newest, reply(page('789'), { chatRead: unread })).page?.outsideUnread).toBe(0);
});

// At night 5 to 9 are all unread. In the morning the page holds 8 and 9, and the server counts the
// unread messages outside it. With 0 outside, 5, 6 and 7 must have been read elsewhere, which
// leaves 2. With 1 outside, one of them is still unread, which makes 3.
test.each([
  [0, 2],
  [1, 3],
])('what was read on another device is read here: %i left outside', (outsideUnread, count) => {
  const unread = { me: {}, partner: {} };
  const night = reply(page('56789', { outsideUnread: 0 }), { chatRead: unread });
  const morning = reply(page('89', { outsideUnread }), { chatRead: unread });
  const { messages, chatRead, page: chatPage } = read(night, morning);
  // The count is taken from the window's messages, marks and page together, as a message counted
  // in two of them would show up only here.
  expect(unreadChatCount({ ...morning, messages, chatRead, chatPage })).toBe(count);
});

// A missing query is the same as an empty one, but a page around an anchor is not the page before
// it.
test.each<[ChatScope, ChatScope, boolean]>([
  [{}, { query: '' }, true],
  [{ anchor: '1' }, { anchor: '1', direction: 'older' }, false],
  [{ query: 'а' }, {}, false],
])('%j asks for the same as %j: %s', (a, b, same) => {
  expect(sameChatScope(a, b)).toBe(same);
});

test('messages that read the same stay the same objects across a reply, as kept and as shown', () => {
  const state = livedInState(Date.now());
  // The quoted message is not itself in the dialogue, so the quote exists only inside the message
  // that replies.
  const quoted = { id: 'gone', from: 'system', text: 'Новое желание', hasDrawing: false } as const;
  const stored = [...state.messages, chatMessage({ id: 'quoting', replyTo: quoted })];
  const receive = (kept: ChatWindow | undefined, messages: typeof stored) => {
    // The pin comes anew with every reply and must not by itself turn its message into a new
    // object.
    const pins = [{ ...chatMessage({ id: 'quoting' }), pinnedAt: 5 }];
    const chatPage = page('', { ids: messages.map(({ id }) => id), tail: [], pins });
    // The round trip through JSON makes every object new, as a real reply would. Whatever is still
    // identical afterwards was kept by `reconcileChatWindow` or by `visibleChatMessages`.
    const sent: PairState = JSON.parse(JSON.stringify({ ...state, messages, chatPage }));
    const window = reconcileChatWindow(kept, 'owner', sent);
    return { window, shown: visibleChatMessages({ ...sent, messages: window.messages }) };
  };

  const first = receive(undefined, stored);
  // Some messages are shown in another form than they are stored.
  expect(first.shown.filter((message) => !first.window.messages.includes(message))).not.toEqual([]);
  // When nothing has changed, even the array stays the same one.
  expect(receive(first.window, stored).window.messages).toBe(first.window.messages);

  const changed = stored.map((message) => (message.id === 'quoting' ? { ...message, text: 'Ого' } : message));
  const { shown } = receive(first.window, [...changed, chatMessage({ id: 'new' })]);
  // Compares by identity, so every message that was rebuilt without need would turn up here beside
  // the edited and the new one.
  const drawnAgain = shown.filter((message) => !first.shown.includes(message));
  expect(drawnAgain.map(({ id }) => id)).toEqual(['quoting', 'new']);
});
