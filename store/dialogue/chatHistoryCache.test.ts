/*
 * Checks which states become a stored copy, which stored texts are accepted again, and when the
 * cache reads and writes. `copy` is both what `chatCacheValue` should make of a small state and
 * the sound text that the parser's cases damage. The tests of the device run on fake timers, with
 * a storage that records its calls.
 */
import type { ChatPage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { chatCacheKey, chatCacheValue, createChatHistoryCache, parseChatCache } from './chatHistoryCache';

/**
 * The mark for "gone" belongs to no message here, so a copy has to leave it out.
 */
const shown = (count: number, page: Partial<ChatPage> = {}, text = 'Привет'): PairState => {
  const ids = Array.from({ length: count }, (_, index) => `m${index}`);
  return pairState({
    chatPage: { scope: {}, ids, tail: [], older: false, newer: false, revision: 7, pinCount: 0, ...page },
    messages: ids.map((id) => chatMessage({ id, text })),
    chatRead: { me: { m0: 'legacy', gone: 'legacy' }, partner: {} },
  });
};
const copy = {
  version: 1,
  owner: 'owner',
  revision: 7,
  ids: ['m0', 'm1'],
  messages: [chatMessage({ id: 'm0' }), chatMessage({ id: 'm1' })],
  chatRead: { me: { m0: 'legacy' }, partner: {} },
  older: false,
};

test('the newest messages are kept, up to a number and a size', () => {
  expect(chatCacheValue('owner', shown(2))).toEqual(copy);
  // Of 501 messages "m0" is cut off, which makes `older` true although the page itself says false.
  expect(chatCacheValue('owner', shown(501))).toMatchObject({ older: true, ids: { length: 500, 0: 'm1' } });
  // Ten texts of 300,000 characters exceed the two million allowed. A quarter, rounded up, goes
  // each time: 10 becomes 7, still about 2.1 million, and then 5.
  const long = chatCacheValue('owner', shown(10, {}, 'а'.repeat(300_000)));
  expect(long).toMatchObject({ older: true, ids: ['m5', 'm6', 'm7', 'm8', 'm9'] });
  expect(long?.messages).toHaveLength(5);
});

test.each([{ newer: true }, { scope: { query: 'море' } }])('a window with %j is not kept', (page) => {
  expect(chatCacheValue('owner', shown(2, page))).toBeUndefined();
});

// Repeated ids fail on the size of the set, swapped ones because each message must have the id at
// its own place.
test.each<object>([
  { version: 2 },
  { owner: 'other' },
  { revision: -1 },
  { ids: ['m0', 'm0'] },
  { ids: ['m1', 'm0'] },
  { messages: [copy.messages[0], null] },
  { messages: [copy.messages[0], { ...copy.messages[1], from: 'somebody' }] },
  { chatRead: { me: {} } },
])('a stored copy with %j is none', (fields) => {
  // The sound copy is parsed first, so that a refusal below can only come from the changed fields.
  expect(parseChatCache(JSON.stringify(copy), 'owner')).toEqual(copy);
  expect(parseChatCache(JSON.stringify({ ...copy, ...fields }), 'owner')).toBeUndefined();
});

describe('the device', () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  // Without an argument `JSON.stringify` gives undefined, which stands for a device that has
  // stored nothing.
  const storage = (stored?: unknown) => ({
    getItem: jest.fn(async () => JSON.stringify(stored)),
    setItem: jest.fn(async (_key: string, _text: string) => {}),
  });
  const revisions = ({ setItem }: ReturnType<typeof storage>) =>
    setItem.mock.calls.map(([, text]) => JSON.parse(text).revision);

  test('reads its copy once', async () => {
    const device = storage(copy);
    const cache = createChatHistoryCache(device, 'owner');
    // Both calls get the same promise, so the storage is asked once.
    expect(await Promise.all([cache.load(), cache.load()])).toEqual([copy, copy]);
    expect(device.getItem.mock.calls).toEqual([[chatCacheKey('owner')]]);
  });

  test('writes several changes at once, and the last one last', async () => {
    const device = storage();
    let finishFirst = () => {};
    // Only the first write hangs, until `finishFirst` makes it fail.
    device.setItem.mockReturnValueOnce(
      new Promise((_, reject) => {
        finishFirst = () => reject(new Error('full'));
      }),
    );
    const cache = createChatHistoryCache(device, 'owner');
    for (const revision of [1, 2, 3]) cache.save(shown(1, { revision }));
    // Each `save` starts the delay of 250 anew, so one millisecond earlier nothing is written.
    await jest.advanceTimersByTimeAsync(249);
    expect(revisions(device)).toEqual([]);
    await jest.advanceTimersByTimeAsync(1);
    expect(revisions(device)).toEqual([3]);

    cache.save(shown(1, { revision: 4 }));
    // A window that ends before the newest message gives no copy, so revision 4 remains the one to
    // be written.
    cache.save(shown(1, { revision: 5, newer: true }));
    cache.flush();
    // The flushed write waits for the first one, however much time passes.
    await jest.advanceTimersByTimeAsync(1000);
    expect(revisions(device)).toEqual([3]);
    // The failure is swallowed in the chain of writes. Otherwise no later copy would be stored.
    finishFirst();
    await jest.advanceTimersByTimeAsync(0);
    expect(revisions(device)).toEqual([3, 4]);
  });

  test('does without a copy that cannot be read', async () => {
    const device = storage();
    device.getItem.mockRejectedValue(new Error('locked'));
    expect(await createChatHistoryCache(device, 'owner').load()).toBeUndefined();
  });
});
