import { useContext, useEffect, useRef, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import {
  type SharedValue,
  useAnimatedReaction,
  useAnimatedStyle,
  useDerivedValue,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { ActivityCardLayout } from '@/ui/activity/activityContexts';
import { type ActivityStackFrame, highestField, roomForKeyboard } from '@/ui/activity/cardStack';
import { overlap } from '@/ui/keyboard/following';
import { useKeyboardFrame } from '@/ui/keyboard/KeyboardFrame';
import { useActivityViewport } from '@/ui/viewport/activityViewport';

/**
 * While somebody types, the cards move up, so that the field above the keyboard doesn't cover the question. They make
 * room for an answer of several lines at once, and don't move again as it grows.
 *
 * @param space the free space above the cards
 * @param line the height of the row above that space, which shows the card's label and progress
 */
export function useRisen(stack: ActivityStackFrame, space: number, line: number) {
  const fits = useContext(ActivityCardLayout) !== null;
  const around = useKeyboardFrame();
  const viewport = useActivityViewport();
  // A browser makes the window lower by the height of its keyboard, while `viewport` keeps the height from before.
  const lower = viewport.height - useWindowDimensions().height;
  const room = roomForKeyboard(stack, highestField(viewport.height));
  const missing = useDerivedValue(() => {
    const keyboard = around ? overlap(around.keyboard.get(), around.gap.get()) : 0;
    return fits ? Math.max(0, Math.max(keyboard, lower) - room) : 0;
  }, [fits, around, lower, room]);
  const highest = space + line;
  const cards = useAnimatedStyle(
    () => ({ transform: [{ translateY: -Math.min(highest, missing.get()) }] }),
    [missing, highest],
  );
  const above = useAnimatedStyle(
    () => ({ opacity: line > 0 ? 1 - Math.max(0, Math.min(highest, missing.get()) - space) / line : 1 }),
    [missing, highest, space, line],
  );
  return { cards, above, covered: useCovered(missing, highest) };
}

/** How many milliseconds the keyboard has to stand still before the text of the card is laid out anew. */
const STILL = 80;

/** How much of the front card the answer field can still cover, once the card has moved up as far as it can. */
function useCovered(missing: Readonly<SharedValue<number>>, highest: number): number {
  const [covered, setCovered] = useState(0);
  const waiting = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(waiting.current), []);
  const follow = (height: number) => {
    clearTimeout(waiting.current);
    waiting.current = setTimeout(() => setCovered(height), STILL);
  };
  useAnimatedReaction(
    () => Math.round(Math.max(0, missing.get() - highest)),
    (now, before) => {
      if (now !== (before ?? 0)) scheduleOnRN(follow, now);
    },
    [missing, highest],
  );
  return covered;
}
