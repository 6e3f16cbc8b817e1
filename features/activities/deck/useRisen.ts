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
 * While somebody types, the cards rise as far as the field might cover them, so that the question can still be read. They
 * make room for a long answer at once, and then stand still.
 *
 * @param space what lies free above the cards
 * @param line the height of what stands above that: on a low screen they take its place, too
 */
export function useRisen(stack: ActivityStackFrame, space: number, line: number) {
  const fits = useContext(ActivityCardLayout) !== null;
  const around = useKeyboardFrame();
  const viewport = useActivityViewport();
  // A browser makes the window lower instead of telling of its keyboard.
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

/** How long the keyboard has to stand still before the text is set anew. */
const STILL = 80;

/** What of the front card the field may cover even when it has risen as far as it can. */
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
