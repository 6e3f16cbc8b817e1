import type { ViewProps } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { lift, overlap } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

type Props = ViewProps & {
  enabled?: boolean;
  /** What the view keeps free below itself, and doesn't need above the keyboard. */
  bottomInset?: number;
};

/** A view that rises above the keyboard. */
export function KeyboardLift({ enabled = true, bottomInset = 0, style, ...rest }: Props) {
  const frame = useKeyboardFrame();
  const raised = useAnimatedStyle(() => {
    const covered = frame && enabled ? overlap(frame.keyboard.get(), frame.gap.get()) : 0;
    return { transform: [{ translateY: -lift(covered, bottomInset) }] };
  }, [frame, enabled, bottomInset]);
  return <Animated.View {...rest} style={[style, raised]} />;
}
