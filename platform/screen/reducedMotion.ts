/*
 * Asks the system whether to reduce motion. The watcher tells only of changes, so the state at the
 * start must be asked for.
 */
import { AccessibilityInfo } from 'react-native';

export function askReducedMotion(): Promise<boolean> {
  return AccessibilityInfo.isReduceMotionEnabled();
}

export function watchReducedMotion(listener: (reduced: boolean) => void): () => void {
  const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener);
  return () => subscription.remove();
}
