import { AndroidHaptics, performAndroidHapticsAsync } from 'expo-haptics';

/**
 * The small tap that a finger feels when it has hit something. It is the phone's own: the library's other functions only
 * switch the motor on, also for somebody who has turned such taps off.
 */
export function haptic(): void {
  performAndroidHapticsAsync(AndroidHaptics.Context_Click).catch(() => {
    // Nobody misses it.
  });
}

/** Felt when something has worked out. Older phones have no other tap for that. */
export function successHaptic(): void {
  performAndroidHapticsAsync(AndroidHaptics.Confirm).catch(haptic);
}
