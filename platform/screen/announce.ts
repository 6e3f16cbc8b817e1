import { AccessibilityInfo } from 'react-native';

/** Has a screen reader say something that has just happened, wherever its finger rests. */
export function announce(text: string): void {
  AccessibilityInfo.announceForAccessibility(text);
}
