import type { SupabaseClient } from '@supabase/supabase-js';
import { type AccountDevice, newDisk, startAccountDevice } from './accountDevice';
import { type Fate, startProxy } from './proxy';

/** Somebody who has an account already. */
type Person = { id: string; client: SupabaseClient };

/** Devices around a server, to which they can lose their connection. */
export async function openAccounts(server: string) {
  const requests: string[] = [];
  let fateOf: (path: string) => Fate = () => 'passes';
  const proxy = await startProxy(server, (path) => {
    requests.push(path);
    return fateOf(path);
  });
  // The cloud client tells the console whenever it is offline.
  const console = jest.spyOn(global.console, 'error').mockImplementation();
  const running: (() => void)[] = [];

  /** A device with the application running on it. */
  function start(disk = newDisk(), prepare: (device: AccountDevice) => void = () => {}) {
    const device = startAccountDevice(proxy.url, disk);
    prepare(device);
    const stop = device.account.start();
    const end = () => {
      stop();
      device.disconnect();
    };
    running.push(end);
    return Object.assign(device, { disk, end });
  }

  async function signIn(device: AccountDevice, person: Person): Promise<void> {
    const { data } = await person.client.auth.getSession();
    const email = data.session?.user.email ?? '';
    const { error } = await device.client.auth.signInWithPassword({ email, password: 'correct horse' });
    if (error) throw error;
    await device.until(({ snapshot, loading }) => snapshot?.profile.id === person.id && !loading);
  }

  return {
    /** The paths that the devices have asked for. */
    requests,
    start,
    signIn,
    async startAs(person: Person) {
      const device = start();
      await signIn(device, person);
      return device;
    },
    setFate(next: (path: string) => Fate) {
      fateOf = next;
      proxy.cut();
    },
    /** For the next test: everything works, and nothing runs any more. */
    reset() {
      for (const end of running.splice(0)) end();
      fateOf = () => 'passes';
      requests.length = 0;
    },
    close() {
      console.mockRestore();
      proxy.close();
    },
  };
}

export const offline = (): Fate => 'is lost';
export const online = (): Fate => 'passes';
