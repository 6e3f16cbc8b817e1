import database from 'expo-sqlite/kv-store';
import type { StartMemory } from '@/domain/base/localTime';

/** Unlike all else that is stored, this can be read before the first picture. It holds nothing of anybody's. */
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
