import type { ViewProps } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { lift, overlap } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

type Props = ViewProps & {
  enabled?: boolean;
  /** The space that the view keeps free below itself. Above the keyboard it isn't needed. */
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
