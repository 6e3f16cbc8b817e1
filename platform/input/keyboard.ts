import { Keyboard } from 'react-native';

/** The keyboard on the screen. A browser never reports one, and there `dismiss` only takes the focus away. */
export const keyboard = {
  isVisible: () => Keyboard.isVisible(),
  dismiss: () => Keyboard.dismiss(),
};

export function watchKeyboard(listener: (visible: boolean) => void): () => void {
  const shown = Keyboard.addListener('keyboardDidShow', () => listener(true));
  const hidden = Keyboard.addListener('keyboardDidHide', () => listener(false));
  return () => {
    shown.remove();
    hidden.remove();
  };
}
