import { AndroidHaptics, performAndroidHapticsAsync } from 'expo-haptics';

/**
 * The short tap that a finger feels when it presses a control. It is the phone's own effect, which people can switch
 * off in the system's settings. The library's other functions would let the phone vibrate even then.
 */
export function haptic(): void {
  performAndroidHapticsAsync(AndroidHaptics.Context_Click).catch(() => {
    // Nothing depends on the tap, so a failure is ignored.
  });
}

/** Felt when something has worked out. Older phones don't have this effect, and give the ordinary tap. */
export function successHaptic(): void {
  performAndroidHapticsAsync(AndroidHaptics.Confirm).catch(haptic);
}
