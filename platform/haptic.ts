import { NotificationFeedbackType, notificationAsync, selectionAsync } from 'expo-haptics';

/** The small tap that a finger feels when it has hit something. */
export function haptic(): void {
  selectionAsync().catch(() => {
    // Nobody misses it.
  });
}

/** Felt when something has worked out. */
export function successHaptic(): void {
  notificationAsync(NotificationFeedbackType.Success).catch(() => {
    // The screen says so as well.
  });
}
