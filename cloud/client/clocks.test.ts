import { cloudDevice, session } from '@/cloud/testing/cloudDevice';
import { startCloudServer } from '@/cloud/testing/cloudServer';
import { serverNow } from '@/domain/base/clocks';
import { createCloudCall } from './cloudCall';

const HOUR = 3_600_000;

test('a phone whose clock is two hours ahead renews its session once, and knows the right time', async () => {
  const { now } = Date;
  const server = await startCloudServer(({ path }) =>
    path.startsWith('/auth/')
      ? { body: { ...session('anna'), expires_at: Math.floor(now() / 1000) + 3600 } }
      : { headers: { 'x-server-time': `${now()}` } },
  );
  try {
    const device = await cloudDevice(server.url, session('anna'));
    jest.spyOn(Date, 'now').mockImplementation(() => now() + 2 * HOUR);
    const call = createCloudCall(device.getCloudClient);
    for (let count = 0; count < 12; count += 1) await call('bootstrap');
    expect(server.asked.filter(({ path }) => path.startsWith('/auth/v1/token'))).toHaveLength(1);
    expect(Math.abs(serverNow() - now())).toBeLessThan(5000);
  } finally {
    jest.restoreAllMocks();
    await server.close();
  }
});
