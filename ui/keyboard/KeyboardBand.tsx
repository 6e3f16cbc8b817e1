import { View, type ViewProps } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { bandHeight, overlap, paddingAbove } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

type Props = ViewProps & {
  /** Without one the band is as high as its content. */
  height?: number;
  /** While the keyboard is open, the band shrinks, but not below this height. */
  minimumHeight?: number;
  closedBottom: number;
  /** Keeps its full height above the keyboard, instead of shrinking. */
  overlayKeyboard?: boolean;
};

/** The band with the controls at the bottom of a screen. It makes way for the keyboard by shrinking or moving up. */
export function KeyboardBand(props: Props) {
  const { height, minimumHeight = 0, closedBottom, overlayKeyboard = false, style, ...rest } = props;
  const frame = useKeyboardFrame();
  const following = useAnimatedStyle(() => {
    const keyboard = frame ? frame.keyboard.get() : 0;
    const paddingBottom = paddingAbove(keyboard, closedBottom);
    // An animated style keeps an earlier height until another one is set.
    if (height === undefined) return { height: 'auto' as const, paddingBottom };
    if (!overlayKeyboard) return { height: bandHeight(keyboard, height, minimumHeight), paddingBottom };
    const covered = overlap(keyboard, frame ? frame.gap.get() : 0);
    return { height, transform: [{ translateY: -covered }], paddingBottom };
  }, [frame, height, minimumHeight, closedBottom, overlayKeyboard]);

  if (overlayKeyboard && height === undefined) {
    const resting = { height: 'auto', paddingBottom: closedBottom, justifyContent: 'flex-end' } as const;
    return <View {...rest} style={[style, resting]} />;
  }
  return <Animated.View {...rest} style={[style, following]} />;
}
