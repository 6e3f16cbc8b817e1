import { newDisk, startAccountDevice } from '@/cloud/testing/accountDevice';
import { hangUp, PASSWORD, startTestServer } from '@/server/testing/testServer';
import { startSlowLine } from './pairs/slowLine';
import { yearsTogether } from './pairs/yearsTogether';
import type { Result } from './run';

/** In Mbit/s: what operators leave when the month's data is used up. */
const THIN = 0.064;
const LONGEST_PAST = 100 * 1024 * 1024;
const MESSAGES = 3;

/**
 * Measures how long somebody with a connection of `THIN` Mbit/s has to wait until the application has started and has
 * sent three messages.
 */
export async function run(): Promise<Result[]> {
  const state = yearsTogether(2, Date.now());
  const server = await startTestServer({ functions: { trials: true, longestBody: LONGEST_PAST } });
  try {
    const [anna] = await server.newPair();
    await anna.call('trial_state', { state });
    const email = (await anna.client.auth.getSession()).data.session?.user.email ?? '';

    // An earlier start with a good connection leaves the pair's state on the device. The measured one begins with
    // that.
    const disk = newDisk();
    const before = startAccountDevice(server.url, disk);
    await before.client.auth.signInWithPassword({ email, password: PASSWORD });
    const stop = before.account.start();
    await before.until(({ remote, loading }) => remote && !loading, 60_000);
    stop();
    await new Promise((resolve) => setTimeout(resolve, 500));
    await hangUp(before.client);

    const line = await startSlowLine(server.url, THIN);
    const device = startAccountDevice(line.url, disk);
    const begun = performance.now();
    const end = device.account.start();
    await device.until(({ remote }) => remote);
    const { remote } = device.account.state();
    for (let count = 0; count < MESSAGES; count += 1) {
      const message = { id: `thin-${count}`, from: 'me', text: 'Я уже еду', time: '12:00' } as const;
      await remote?.send(crypto.randomUUID(), { type: 'MESSAGE', message, now: Date.now() });
    }
    const seconds = (performance.now() - begun) / 1000;
    end();
    await hangUp(device.client);
    line.close();
    return [
      { name: '2 years: seconds for a start and three messages at 64 kbit/s', ratio: seconds, limit: 20 },
    ];
  } finally {
    await server.close();
  }
}
