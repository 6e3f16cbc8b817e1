import type { StartMemory } from '@/domain/base/localTime';

/** A short text that can be read at once, before the first screen is drawn. `storage` has to be waited for. */
export const startMemory = (key: string): StartMemory => ({
  read() {
    try {
      return localStorage.getItem(key);
    } catch {
      return null;
    }
  },
  write(text) {
    try {
      localStorage.setItem(key, text);
    } catch {}
  },
});
