import { createLastingWrites } from '@/platform/storage/lastingStorage';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { persistedSession } from './sessionValidity';

export type LastingSession = KeyValueStore & { isRefused(key: string): boolean };

/**
 * Where the auth client stores the session. When the disk has no room for a refreshed session, it is kept in memory,
 * but with the refresh token that is on the disk. The server accepts that older token as long as nobody has used the
 * newer one. So the copy on the disk still signs the person in after a restart.
 */
export function lastingSession(stored: KeyValueStore): LastingSession {
  const { write, unwritten, isRefused, hold } = createLastingWrites<string>((key, value) =>
    value === null ? stored.removeItem(key) : stored.setItem(key, value),
  );
  return {
    isRefused,
    getItem: async (key) => unwritten.get(key) ?? (unwritten.has(key) ? null : stored.getItem(key)),
    async setItem(key, value) {
      await write(key, value);
      if (!isRefused(key)) return;
      const onDisk = persistedSession(await stored.getItem(key).catch(() => null));
      const session = persistedSession(value);
      if (!session || session.user.id !== onDisk?.user.id || unwritten.get(key) !== value) return;
      hold(key, JSON.stringify({ ...session, refresh_token: onDisk.refresh_token }));
    },
    removeItem: (key) => write(key, null),
  };
}
