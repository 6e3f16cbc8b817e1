import database from 'expo-sqlite/kv-store';
import type { StartMemory } from '@/domain/base/localTime';

/** A short text that can be read at once, before the first screen is drawn. `storage` has to be waited for. */
export const startMemory = (key: string): StartMemory => ({
  read() {
    try {
      return database.getItemSync(key);
    } catch {
      return null;
    }
  },
  write: (text) => void database.setItem(key, text).catch(() => {}),
});
