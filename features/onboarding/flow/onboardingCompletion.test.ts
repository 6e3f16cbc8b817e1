/*
 * Checks the stored record of whether a person wants notifications and whether the server has been
 * told. Each test remembers an answer, sends it with `flush`, and changes `device` to make the
 * sending fail, overlap with a newer answer or outlive the person's session.
 */
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createOnboardingCompletion, onboardingCompletionKey } from './onboardingCompletion';

function setUp() {
  // Filled before `whileSending` runs, so failed attempts are listed too.
  const sent: string[] = [];
  const device = { owner: 'anna', whileSending: async () => {} };
  const storage = memoryStorage();
  const ids = ['first', 'second'];
  const completion = createOnboardingCompletion({
    storage,
    // Read at each call, so a test can switch the person in the middle of a sending.
    currentOwner: () => device.owner,
    id: () => ids.shift() ?? '',
    async send(_owner, { operationId }) {
      sent.push(operationId);
      await device.whileSending();
    },
  });
  return { ...completion, sent, device, storage };
}

test('the server is told once, however many ask for it', async () => {
  const { remember, flush, read, sent } = setUp();
  await remember('anna', true);
  // Two calls at once lead to one sending, and the third finds nothing pending.
  await Promise.all([flush('anna'), flush('anna')]);
  await flush('anna');
  expect(sent).toEqual(['first']);
  expect(await read('anna')).toMatchObject({ pending: false, enableNotifications: true });
});

test('what could not be told is told again, under the same id', async () => {
  const { remember, flush, sent, device } = setUp();
  await remember('anna', false);
  device.whileSending = () => Promise.reject(new Error('NETWORK_UNAVAILABLE'));
  await expect(flush('anna')).rejects.toThrow('NETWORK_UNAVAILABLE');
  device.whileSending = async () => {};
  await flush('anna');
  // The id belongs to the remembered answer and not to the attempt, so a repeated sending can be
  // recognised by it.
  expect(sent).toEqual(['first', 'first']);
});

test('a newer answer that comes while the older is on its way is not lost', async () => {
  const { remember, flush, sent, device } = setUp();
  await remember('anna', false);
  // The second answer replaces the first during its sending. The end of that sending must not mark
  // the new one as told, so the next `flush` sends 'second'.
  device.whileSending = () => remember('anna', true);
  await flush('anna');
  device.whileSending = async () => {};
  await flush('anna');
  expect(sent).toEqual(['first', 'second']);
});

test('nothing is written for somebody who is no longer signed in', async () => {
  const { remember, flush, read, device, storage } = setUp();
  await remember('anna', true);
  device.whileSending = async () => {
    device.owner = 'boris';
  };
  await expect(flush('anna')).rejects.toThrow('ACCOUNT_CHANGED');
  await expect(remember('anna', false)).rejects.toThrow('ACCOUNT_CHANGED');
  // The sending itself went through, but the record stays pending because the owner had changed by
  // then.
  expect(await read('anna')).toMatchObject({ pending: true, enableNotifications: true });

  // `pending` is a text here and not a boolean, so the whole record is read as absent.
  const broken = { version: 1, pending: 'true', enableNotifications: true, operationId: 'a' };
  await storage.setItem(onboardingCompletionKey('boris'), JSON.stringify(broken));
  expect(await read('boris')).toBeUndefined();
});
