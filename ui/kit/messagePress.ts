import type { PressableProps } from 'react-native';

const actions = [{ name: 'longpress', label: 'Реакции и действия' }];

/**
 * For messages and cards that open a menu when they are held. With `defer`, a view around them recognises the hold, and
 * these props call `onLongPress` only for screen readers.
 */
export function messagePressProps(onLongPress: () => void, defer = false) {
  return {
    // Without a handler, letting go after a hold would count as a press.
    onLongPress: defer ? () => {} : onLongPress,
    delayLongPress: 420,
    focusable: true,
    accessibilityHint: defer
      ? 'Удерживай для действий. Сдвинь вправо для ответа, влево для меню'
      : 'Удерживай, чтобы открыть реакции и действия',
    accessibilityActions: actions,
    onAccessibilityAction: (event) => {
      if (event.nativeEvent.actionName === 'longpress') onLongPress();
    },
  } satisfies PressableProps;
}
