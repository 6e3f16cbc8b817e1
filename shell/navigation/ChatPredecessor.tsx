import type { ViewProps } from 'react-native';
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
} from 'react-native-reanimated';

type Props = ViewProps & { offset: SharedValue<number>; active: boolean; width: number };

/** What lies under the dialogue: it moves aside by a fifth of its width as the dialogue comes in. */
export function ChatPredecessor({ offset, active, width, style, ...rest }: Props) {
  const aside = useAnimatedStyle(() => {
    const shift = interpolate(offset.get(), [-width, 0], [0, 0.2 * width], Extrapolation.CLAMP);
    return { transform: [{ translateX: active ? shift : 0 }] };
  }, [active, width]);
  return <Animated.View {...rest} style={[style, aside]} />;
}
