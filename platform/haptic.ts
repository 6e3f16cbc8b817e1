import { selectionAsync } from 'expo-haptics';

/** The small tap that a finger feels when it has hit something. */
export function haptic(): void {
  selectionAsync().catch(() => {
    // Nobody misses it.
  });
}
