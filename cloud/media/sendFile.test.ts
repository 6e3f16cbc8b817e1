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
