import { useId } from 'react';
import type { GestureResponderEvent, PressableProps } from 'react-native';
import { isMeantPress } from '@/platform/input/pressGuard';

type OnPress = (event: GestureResponderEvent) => void;

/**
 * Gives an `onPress` that ignores presses which were meant for another control. The first half of a double tap often
 * brings something new under the finger, such as an option of the next card. The second half isn't meant for that.
 *
 * @param control its label and state. When they change, it counts as another control
 */
export function useMeantPress(
  onPress: OnPress | null | undefined,
  control: Pick<PressableProps, 'aria-label' | 'aria-checked' | 'aria-selected' | 'aria-expanded'> = {},
) {
  const { 'aria-label': label, 'aria-checked': checked, 'aria-selected': selected } = control;
  const meaning = [useId(), label, checked, selected, control['aria-expanded']].join();
  if (!onPress) return undefined;
  return (event: GestureResponderEvent) => {
    if (isMeantPress(meaning, event)) onPress(event);
  };
}
