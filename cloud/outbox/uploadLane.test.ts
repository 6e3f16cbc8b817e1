import { gate, message, nameOf, outbox, remove, settled } from '@/cloud/testing/outboxHarness';
import type { StoreAction } from '@/store/actions';

beforeEach(() => {
  jest.useFakeTimers();
  // Every wait takes as long as it can.
  jest.spyOn(Math, 'random').mockReturnValue(1);
});
afterEach(() => {
  jest.useRealTimers();
});

const photo = (id: string) => message(id, { imageUri: `file:///${id}.jpg` });

/** An outbox whose uploads end when the test says so. */
async function thinLine() {
  const uploads = new Map<string, ReturnType<typeof gate> & { times: number; error?: string }>();
  const upload = async (action: StoreAction) => {
    if (!JSON.stringify(action).includes('file:///')) return action;
    const name = nameOf(action);
    const running = { ...gate(), times: (uploads.get(name)?.times ?? 0) + 1, error: '' };
    uploads.set(name, running);
    await running.opened;
    if (running.error) throw new Error(running.error);
    return message(name, { imageUri: 'brenta-file:remote/a' });
  };
  const box = outbox([], { upload });
  await box.queue.start();
  await settled();
  box.asked.length = 0;
  const end = async (name: string, error = '') => {
    const running = uploads.get(name);
    if (!running) throw new Error(`${name} is not being uploaded`);
    running.error = error;
    running.open();
    await settled();
  };
  return Object.assign(box, { end, uploads, sent: () => box.asked.filter((name) => name !== 'read') });
}

test('a text waits a moment for the photo before it, and then goes past', async () => {
  const box = await thinLine();
  for (const action of [photo('quick'), message('after it')]) box.queue.enqueue(action);
  await settled();
  await box.end('quick');
  expect(box.sent()).toEqual(['quick', 'after it']);

  for (const action of [photo('slow'), message('b')]) box.queue.enqueue(action);
  await jest.advanceTimersByTimeAsync(5000);
  box.queue.enqueue(message('c'));
  await settled();
  expect(box.sent().slice(2)).toEqual(['b', 'c']);
  expect(box.status).toMatchObject({ phase: 'ready', pending: 1 });
  await jest.advanceTimersByTimeAsync(3_600_000);
  await box.end('slow');
  expect(box.sent().slice(4)).toEqual(['slow']);
  expect(box.uploads.get('slow')?.times).toBe(1);
});

test('a lost upload is tried again later, and is no outage', async () => {
  const box = await thinLine();
  for (const action of [photo('a'), message('b')]) box.queue.enqueue(action);
  await settled();
  await box.end('a', 'NETWORK_UNAVAILABLE');
  expect(box.sent()).toEqual(['b']);
  expect(box.status).toMatchObject({ phase: 'ready', pending: 1 });
  await jest.advanceTimersByTimeAsync(1000);
  await box.end('a', 'NETWORK_UNAVAILABLE');
  await jest.advanceTimersByTimeAsync(1999);
  expect(box.uploads.get('a')?.times).toBe(2);
  box.queue.recover();
  await settled();
  await box.end('a');
  expect(box.sent()).toEqual(['b', 'a']);
});

test('without a connection everything waits', async () => {
  const box = await thinLine();
  box.answer = () => {
    throw new Error('NETWORK_UNAVAILABLE');
  };
  box.queue.enqueue(photo('a'));
  await settled();
  await box.end('a', 'NETWORK_UNAVAILABLE');
  expect(box.status).toMatchObject({ phase: 'offline', pending: 1 });
  expect(box.items[0]).not.toHaveProperty('error');
});

test('a file that is refused after minutes marks its own message', async () => {
  const box = await thinLine();
  for (const action of [photo('a'), photo('b')]) box.queue.enqueue(action);
  await jest.advanceTimersByTimeAsync(60_000);
  await box.end('a', 'TOO_LARGE');
  await box.end('b');
  expect(box.items).toMatchObject([{ action: photo('a'), error: 'TOO_LARGE' }]);
  expect(box.sent()).toEqual(['b']);
});

test('a few uploads share the line, and a deleted one makes room', async () => {
  const box = await thinLine();
  const file = (id: string) => message(id, { file: { uri: `file:///${id}.pdf` } });
  for (const id of ['a', 'b', 'c', 'd']) box.queue.enqueue(file(id));
  await jest.advanceTimersByTimeAsync(60_000);
  expect([...box.uploads.keys()]).toEqual(['a', 'b', 'c']);
  box.queue.enqueue(remove('b'));
  await settled();
  expect([...box.uploads.keys()]).toEqual(['a', 'b', 'c', 'd']);
  await box.end('b');
  await jest.advanceTimersByTimeAsync(5000);
  expect(box.sent()).toEqual(['MESSAGE_DELETE b']);
});
