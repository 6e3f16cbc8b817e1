import { useState } from 'react';
import type { AccessibilityActionEvent } from 'react-native';

/** After so long without a movement a wheel has come to rest, in milliseconds. */
export const REST = 140;

/** A busy phone may tell of the last movements late, and they decide where the wheel stands. */
const LATEST_WORD = 1000;

/**
 * Tells a turn of a wheel from a scrolling that only brings one of its rows into view: a screen reader that reads past it,
 * or the keyboard, has chosen nothing.
 */
export function useHandTurn() {
  const [turn] = useState(() => {
    let until = Number.NEGATIVE_INFINITY;
    return {
      /** A finger is on it. */
      hold() {
        until = Number.POSITIVE_INFINITY;
      },
      /** It may still run on. */
      release() {
        until = performance.now() + LATEST_WORD;
      },
      /** Whether a scrolling belongs to the turn. */
      scrolls(): boolean {
        const now = performance.now();
        if (now > until) return false;
        until = Math.max(until, now + LATEST_WORD);
        return true;
      },
    };
  });
  return turn;
}

/** A screen reader's own way to turn the wheel, offered on the chosen row. */
export const steppedByReader = (step: (by: 1 | -1) => void) => ({
  accessibilityActions: [
    { name: 'increment', label: 'Следующее' },
    { name: 'decrement', label: 'Предыдущее' },
  ],
  onAccessibilityAction: ({ nativeEvent }: AccessibilityActionEvent) =>
    step(nativeEvent.actionName === 'increment' ? 1 : -1),
});
