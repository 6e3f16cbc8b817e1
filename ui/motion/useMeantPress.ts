import { useId } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { isSecondTap } from '@/platform/secondTap';

type OnPress = (event: GestureResponderEvent) => void;

let pressedLast: string | undefined;

function isMeant(control: string, event: GestureResponderEvent, leadsOn: boolean): boolean {
  const again = control === pressedLast && !leadsOn;
  pressedLast = control;
  return !isSecondTap(event) || again;
}

/**
 * The first half of a double tap often brings something else under the finger: the next card's option, «Открыть
 * диалог», the room around a sheet. The second half is not meant for that, and passes it by.
 *
 * @param label with another one it is another control, though React has kept the component
 * @param leadsOn the next page has the very same control in the same place
 */
export function useMeantPress(onPress: OnPress | null | undefined, label = '', leadsOn = false) {
  const control = `${useId()} ${label}`;
  if (!onPress) return undefined;
  return (event: GestureResponderEvent) => {
    if (isMeant(control, event, leadsOn)) onPress(event);
  };
}
