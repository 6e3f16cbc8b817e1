import { useState } from 'react';
import type { AccessibilityActionEvent } from 'react-native';

/** After this time without a movement, in milliseconds, a wheel counts as standing still. */
export const REST = 140;

/**
 * Milliseconds. The wheel runs on after the finger has left it. A movement that follows the last one within this time
 * still belongs to the person's turn. The time is long, since a busy phone may report the last movements late.
 */
const LATEST_WORD = 1000;

/**
 * Tells whether a wheel scrolls because the person turns it. A screen reader or the Tab key may also scroll it, only to
 * bring a row into view, and that must not change the chosen value.
 */
export function useHandTurn() {
  const [turn] = useState(() => {
    let until = Number.NEGATIVE_INFINITY;
    return {
      /** A finger is on the wheel. */
      hold() {
        until = Number.POSITIVE_INFINITY;
      },
      /** The finger has left the wheel, which may still run on. */
      release() {
        until = performance.now() + LATEST_WORD;
      },
      /** Whether a movement that is reported now belongs to a turn by the person. */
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
