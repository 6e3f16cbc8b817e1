import { Keyboard } from 'react-native';

/** The keyboard on the screen. A browser never reports one, and there `dismiss` only takes the focus away. */
export const keyboard = {
  isVisible: () => Keyboard.isVisible(),
  dismiss: () => Keyboard.dismiss(),
};
