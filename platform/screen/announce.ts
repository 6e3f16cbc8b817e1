import { AccessibilityInfo } from 'react-native';

/** Has a screen reader say something that has just happened, whatever it is reading on the screen. */
export function announce(text: string): void {
  AccessibilityInfo.announceForAccessibility(text);
}
