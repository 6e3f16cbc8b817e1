import { useId } from 'react';
import type { GestureResponderEvent, PressableProps } from 'react-native';
import { isMeantPress } from '@/platform/input/pressGuard';

type OnPress = (event: GestureResponderEvent) => void;

/**
 * The first half of a double tap often brings something else under the finger: the next card's option, «Открыть
 * диалог», the room around a sheet. The second half is not meant for that, and passes it by.
 *
 * @param control its label and state. When they change, it counts as another control, though React has reused the view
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
