/*
 * Reads a dialogue of 230 messages page by page from the server, as a phone would, and checks what
 * the phone then holds. `pairWithHistory` stores the dialogue, and `reader` plays the phone: it
 * keeps a window, a state and section tags between requests, so what `ask` sends and returns
 * depends on the requests before it. Two readers for one person act as two devices, since they
 * share nothing but the server. Boris acts without a reader, and his changes have to reach Anna's
 * with a later answer.
 */
import type { ChatMessage, ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { type ChatWindow, reconcileChatWindow } from '@/store/dialogue/chatWindow';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { chatMessage } from '@/store/testing/pairState';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer({ functions: { trials: true } });
});
afterAll(() => server.close());

/** Keeps what it has got of the dialogue as the application does, and says so in every request. */
function reader(phone: Phone) {
  let window: ChatWindow | undefined;
  let state: Partial<PairState> = {};
  let sectionTags: object = {};
  const ask = async (chatScope: ChatScope, action?: StoreAction) => {
    // The ids tell the server which messages the phone holds, the last 500 at most. The first
    // request has no window yet and sends none.
    const request = {
      chatScope,
      chatHistoryIds: (window?.page?.ids ?? []).slice(-500),
      sectionTags,
      ...(action && { action, operationId: crypto.randomUUID() }),
    };
    const answer = await phone.call(action ? 'action' : 'state', request);
    // What the answer leaves out keeps its earlier value. The window is worked out from the merged
    // state, so the merging has to come first.
    state = { ...state, ...answer.state, ...answer.sections };
    sectionTags = answer.sectionTags;
    window = reconcileChatWindow(window, phone.id, state as PairState);
    return window;
  };
  /** The application starts again, with the copy of the dialogue that the phone keeps. */
  const restart = async () => {
    ({ state, sectionTags } = await phone.call('bootstrap'));
    // Clears the scope but keeps the ids and messages, so the next `ask` still tells the server
    // what the phone holds.
    if (window?.page) window = { ...window, page: { ...window.page, scope: {} } };
  };
  return {
    ask,
    restart,
    texts: () => (window?.messages ?? []).map(({ text }) => text),
    state: () => state as PairState,
  };
}

const LENGTH = 230;
const texts = Array.from({ length: LENGTH }, (_, index) => `Письмо ${index}`);

/** Every tenth message is one that the dialogue never shows. */
async function pairWithHistory() {
  const [anna, boris] = await server.newPair();
  // Odd numbers are from Anna and even ones from Boris, 115 each. The 23 system notes stand after
  // the messages 0, 10 and so on up to 220, and must not turn up in pages or counts.
  const messages = texts.flatMap((text, index): ChatMessage[] => [
    chatMessage({ id: `m${index}`, text, from: index % 2 ? 'me' : 'partner', createdAt: index + 1 }),
    ...(index % 10 ? [] : [chatMessage({ id: `note${index}`, from: 'system', eventKind: 'note' })]),
  ]);
  await anna.call('trial_state', { state: { messages, chatRead: { me: {}, partner: {} } } });
  return { anna, boris };
}

test('a phone that reads on and on gets every message once, in order, and from elsewhere too', async () => {
  const { anna } = await pairWithHistory();
  const phone = reader(anna);
  let window = await phone.ask({});
  expect(phone.texts()).toEqual(texts.slice(-50));
  while (window.page?.older) window = await phone.ask({ anchor: window.page.ids[0], direction: 'older' });
  expect(phone.texts()).toEqual(texts);

  const elsewhere = reader(anna);
  // Without a direction the page lies around the anchor, with 25 messages on either side of
  // `m100`: `m75` to `m125`, 51 in all.
  window = await elsewhere.ask({ anchor: 'm100' });
  expect(window.page).toMatchObject({ older: true, newer: true });
  expect(window.page?.ids).toEqual(texts.slice(75, 126).map((_, index) => `m${75 + index}`));
  while (window.page?.newer)
    window = await elsewhere.ask({ anchor: window.page.ids.at(-1), direction: 'newer' });
  expect(elsewhere.texts()).toEqual(texts.slice(75));
  // A message that is gone leads to a page without it, which tells the phone.
  expect((await elsewhere.ask({ anchor: 'gone' })).page?.ids).not.toContain('gone');
});

test('a search finds only what the person sees, and goes on page by page', async () => {
  const { anna } = await pairWithHistory();
  const phone = reader(anna);
  const query = 'письмо 1';
  // The numbers 1, 10 to 19 and 100 to 199 match. That is 111 messages, so one page isn't enough.
  const found = texts.filter((text) => text.toLowerCase().includes(query));
  let window = await phone.ask({ query });
  while (window.page?.older) {
    window = await phone.ask({ query, anchor: window.page.ids[0], direction: 'older' });
  }
  expect(window.page?.ids).toEqual(found.map((text) => `m${text.slice(7)}`));
});

test('a search for a character that is never stored reads no more than a page', async () => {
  const { anna } = await pairWithHistory();
  // A zero character or half of an emoji, alone, gives a page of 50 with more to come. A zero
  // character with a letter finds nothing.
  for (const query of ['\0', '\0п', '\ud83d']) {
    const { page } = await reader(anna).ask({ query });
    expect([page?.ids.length, page?.older]).toEqual(query === '\0п' ? [0, false] : [50, true]);
  }
});

test('what the partner does to old messages reaches a phone that holds them', async () => {
  const { anna, boris } = await pairWithHistory();
  const phone = reader(anna);
  const window = await phone.ask({});
  await phone.ask({ anchor: window.page?.ids[0], direction: 'older' });

  // The phone holds `m130` to `m229` by now. The reaction and the deletion concern messages among
  // these, while `m3` lies outside and has to arrive as a pin.
  await boris.send({ type: 'MESSAGE_REACT', id: 'm141', emoji: '🔥' });
  await boris.send({ type: 'MESSAGE_DELETE', id: 'm150' });
  await boris.send({ type: 'MESSAGE_PIN', id: 'm3' });
  await phone.restart();
  const { messages, page } = await phone.ask({});
  expect(messages.find(({ id }) => id === 'm141')?.reactions).toEqual({ partner: ['🔥'] });
  expect(phone.texts()).toEqual(texts.slice(130).filter((text) => text !== 'Письмо 150'));
  expect(page?.pins).toMatchObject([{ id: 'm3', text: 'Письмо 3' }]);
});

// `m170` and `m171` come with the first scope and are newer than the anchor of the second. So the
// last answer has to bring their changes, though its page goes further back.
test.each<[string, ChatScope, ChatScope]>([
  ['further up', { anchor: 'm180', direction: 'older' }, { anchor: 'm130', direction: 'older' }],
  ['in a search', { query: 'письмо 1' }, { query: 'письмо 1', anchor: 'm159', direction: 'older' }],
])('what the partner does to a message that one is looking at shows %s too', async (_, first, then) => {
  const { anna, boris } = await pairWithHistory();
  const phone = reader(anna);
  await phone.ask({});
  await phone.ask(first);
  await phone.ask(then);
  await boris.send({ type: 'MESSAGE_REACT', id: 'm171', emoji: '🔥' });
  await boris.send({ type: 'MESSAGE_DELETE', id: 'm170' });
  const { messages, page } = await phone.ask(then);
  expect(messages.find(({ id }) => id === 'm171')?.reactions).toEqual({ partner: ['🔥'] });
  expect(page?.ids).toContain('m171');
  expect(phone.texts()).not.toContain('Письмо 170');
});

test('what was read on the laptop is read on the phone that has held it all along', async () => {
  const { anna } = await pairWithHistory();
  const phone = reader(anna);
  await phone.ask({});
  await phone.ask({ anchor: 'm180', direction: 'older' });
  const { page } = await phone.ask({});
  // Sent past the reader, as from another device. `versions` is empty, so the reading rests on
  // `through` alone.
  await anna.send({ type: 'CHAT_READ', person: 'me', versions: {}, through: page?.revision });
  const window = await phone.ask({});
  // If the window had dropped the older page, the count of 0 below would prove nothing about it.
  expect(window.messages.length).toBeGreaterThanOrEqual(100);
  const shown = { messages: window.messages, chatRead: window.chatRead, chatPage: window.page };
  expect(unreadChatCount({ ...phone.state(), ...shown })).toBe(0);
});

test('reading the dialogue reads what lies outside the window, but nothing that came later', async () => {
  const { anna, boris } = await pairWithHistory();
  const phone = reader(anna);
  const { page } = await phone.ask({});
  // Boris wrote 115 messages, and they all count, though the phone has got no more than the newest
  // page.
  expect(unreadChatCount(phone.state())).toBe(LENGTH / 2);
  await boris.send({ type: 'MESSAGE', message: chatMessage({ id: 'later', from: 'partner' }) });
  // This revision dates from before `later` was sent, so that message has to stay unread.
  await phone.ask({}, { type: 'CHAT_READ', person: 'me', versions: {}, through: page?.revision });
  expect(unreadChatCount(phone.state())).toBe(1);
});
