import { memoryFiles } from '@/platform/testing/memoryFiles';
import { sendFile } from './sendFile';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

test('a file may take hours, but not stand still', async () => {
  let move = () => {};
  const files = memoryFiles();
  files.send = (_address, _to, progressed, signal) => {
    move = progressed;
    return new Promise((_resolve, reject) =>
      signal.addEventListener('abort', () => reject(new Error('Aborted'))),
    );
  };
  const outcome = jest.fn();
  const place = { uri: '', address: '', headers: {} };
  sendFile(files, 'file:///film.mp4', place).catch(({ message }) => outcome(message));
  for (let minute = 0; minute < 120; minute += 1) {
    await jest.advanceTimersByTimeAsync(60_000);
    move();
  }
  expect(outcome).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(65_000);
  expect(outcome).toHaveBeenCalledWith('NETWORK_UNAVAILABLE');
});

test.each([
  ['{"Key":"media/a.jpg"}', 'sent'],
  ['<html>Sign in to the hotel</html>', 'NETWORK_UNAVAILABLE'],
  ['', 'NETWORK_UNAVAILABLE'],
])('after "%s" with success a file is %s', async (body, outcome) => {
  const files = { ...memoryFiles(), send: async () => ({ status: 200, body }) };
  const place = { uri: '', address: '', headers: {} };
  const sending = sendFile(files, 'file:///a.jpg', place).then(() => 'sent');
  expect(await sending.catch(({ message }) => message)).toBe(outcome);
});
