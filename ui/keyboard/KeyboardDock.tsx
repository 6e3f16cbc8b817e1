import type { ViewProps } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { paddingAbove } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

type Props = ViewProps & { closedBottom: number; preservePadding?: boolean };

/**
 * Controls at the bottom of a `KeyboardFrame`. While the keyboard is closed, they leave room for the navigation bar.
 */
export function KeyboardDock({ closedBottom, preservePadding = false, style, ...rest }: Props) {
  const keyboard = useKeyboardFrame()?.keyboard;
  const padding = useAnimatedStyle(
    () => ({
      paddingBottom: preservePadding
        ? closedBottom
        : paddingAbove(keyboard ? keyboard.get() : 0, closedBottom),
    }),
    [preservePadding, closedBottom, keyboard],
  );
  return <Animated.View {...rest} style={[style, padding]} />;
}
