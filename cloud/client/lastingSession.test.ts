/*
 * Plays a device whose disk refuses writes against a server that replaces refresh tokens as they
 * are used. The session is first stored on a working disk, then renewed and read by devices that
 * can't write, and at last removed. All devices share one disk, so a new device on it stands for a
 * restart.
 */
import { cloudDevice, session } from '@/cloud/testing/cloudDevice';
import { type Asked, startCloudServer } from '@/cloud/testing/cloudServer';
import { memoryStorage } from '@/platform/testing/memoryStorage';

const tokenIn = ({ body }: Asked) => `${body.refresh_token}`;

/** As the service does it: a token that was used is taken again until somebody uses its successor. */
function tokens(first: string) {
  const successors = new Map<string, string>();
  let newest = first;
  return (asked: Asked) => {
    const token = tokenIn(asked);
    // Say the first token was exchanged for token-0. It is still accepted, and brings token-0
    // again, until token-0 itself is used and token-1 becomes the newest.
    if (token !== newest && successors.get(token) !== newest) {
      return { status: 400, body: { error_code: 'refresh_token_already_used', msg: 'Gone' } };
    }
    if (token === newest) {
      newest = `token-${successors.size}`;
      successors.set(token, newest);
    }
    return { body: { ...session('anna'), refresh_token: newest } };
  };
}

test('a full device keeps the person signed in, through renewals and a restart, until they sign out', async () => {
  const disk = memoryStorage();
  const stored = session('anna');
  const server = await startCloudServer(tokens(stored.refresh_token));
  try {
    await cloudDevice(server.url, stored, disk);
    const write = async () => Promise.reject(new Error('full'));
    const full = { ...disk, setItem: write };
    // The second start finds just the first token on the disk. It works only if no renewal of the
    // first start has used a successor.
    for (let start = 0; start < 2; start += 1) {
      const { auth } = (await cloudDevice(server.url, undefined, full)).getCloudClient() ?? {};
      for (let renewal = 0; renewal < 3; renewal += 1) {
        expect(await auth?.refreshSession()).toMatchObject({ error: null });
      }
      expect((await auth?.getSession())?.data.session?.user.id).toBe('anna');
    }

    // Now removing fails as well. The device reports that, but treats the session as gone, because
    // the removal is remembered in memory.
    const locked = await cloudDevice(server.url, undefined, { ...full, removeItem: write });
    expect(await locked.forgetCloudSession()).toBe(false);
    expect(await locked.readPersistedCloudSession()).toBeUndefined();
    // Now the disk has room again.
    expect(await (await cloudDevice(server.url, undefined, disk)).forgetCloudSession()).toBe(true);
    expect(await disk.keys()).toEqual([]);
  } finally {
    await server.close();
  }
});
