import { networkOf } from '@/server/functions/tries';
import { startTestServer } from '@/server/testing/testServer';

test('many accounts at one address guess no more codes than a few, and their neighbours still join', async () => {
  const server = await startTestServer();
  const guess = async (code: string) => {
    const phone = await server.newPhone('Чужой');
    const answers = await Promise.allSettled(
      Array.from({ length: 20 }, () => phone.call('invite_preview', { code })),
    );
    return answers.filter(
      (answer) => answer.status === 'rejected' && answer.reason.message === 'INVITATION_UNAVAILABLE_UNKNOWN',
    ).length;
  };
  const heard: number[] = [];
  for (let account = 0; account < 7; account += 1) heard.push(await guess('AAAAAA'));
  expect(heard).toEqual([20, 20, 20, 20, 20, 6, 6]);

  const [, boris] = await server.newPair();
  expect((await boris.call('bootstrap')).pair.connected).toBe(true);
  await server.close();
});

test.each([
  ['203.0.113.7', '203.0.113.7'],
  ['::ffff:203.0.113.7', '::ffff:203.0.113.7'],
  ['2001:db8:1:2:3:4:5:6', '2001:db8:1:2'],
  ['2001:db8:1::5', '2001:db8:1'],
  ['2001:db8:1:0:5::1', '2001:db8:1'],
])('%s counts as %s', (address, network) => {
  expect(networkOf(address)).toBe(network);
});
