import { setTimeout as pause } from 'node:timers/promises';
import { cloudDevice, session } from '@/cloud/testing/cloudDevice';
import { startCloudServer } from '@/cloud/testing/cloudServer';
import { createCloudCall } from './cloudCall';
import { createFirstScreen } from './firstScreen';

test('the server is asked at once, and its answer read when the first screen is there', async () => {
  const server = await startCloudServer(() => ({ body: { revision: 1 } }));
  const firstScreen = createFirstScreen();
  const { getCloudClient } = await cloudDevice(server.url, session('anna'), undefined, firstScreen);
  firstScreen.isBeingDrawn();
  const read = jest.fn();
  const answer = createCloudCall(getCloudClient)('bootstrap').then(read);
  while (server.asked.length === 0) await pause(10);
  await pause(100);
  expect(read).not.toHaveBeenCalled();
  firstScreen.isThere();
  await answer;
  expect(read).toHaveBeenCalledWith({ revision: 1 });
  await server.close();
});
