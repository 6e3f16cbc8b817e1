import { useContext } from 'react';
import { useWindowDimensions } from 'react-native';
import { useAnimatedStyle, useDerivedValue } from 'react-native-reanimated';
import { ActivityCardLayout } from '@/ui/activity/activityContexts';
import { type ActivityStackFrame, roomForKeyboard } from '@/ui/activity/cardStack';
import { overlap } from '@/ui/keyboard/following';
import { useKeyboardFrame } from '@/ui/keyboard/KeyboardFrame';
import { useActivityViewport } from '@/ui/viewport/activityViewport';

/**
 * While somebody types, the cards rise as far as the field would cover them, so that the question can still be read.
 *
 * @param space what lies free above the cards
 * @param line the height of what stands above that: on a low screen they take its place, too
 */
export function useRisen(stack: ActivityStackFrame, space: number, line: number) {
  const fits = useContext(ActivityCardLayout) !== null;
  const around = useKeyboardFrame();
  // A browser makes the window lower instead of telling of its keyboard.
  const lower = useActivityViewport().height - useWindowDimensions().height;
  const room = roomForKeyboard(stack);
  const rise = useDerivedValue(() => {
    const keyboard = around ? overlap(around.keyboard.get(), around.gap.get()) : 0;
    return fits ? Math.min(space + line, Math.max(0, Math.max(keyboard, lower) - room)) : 0;
  }, [fits, around, lower, room, space, line]);
  const cards = useAnimatedStyle(() => ({ transform: [{ translateY: -rise.get() }] }), [rise]);
  const above = useAnimatedStyle(
    () => ({ opacity: line > 0 ? 1 - Math.max(0, rise.get() - space) / line : 1 }),
    [rise, space, line],
  );
  return { cards, above };
}
