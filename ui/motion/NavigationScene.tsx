import { createContext, type ReactNode, useCallback, useState } from 'react';
import { type StyleProp, useWindowDimensions, type ViewStyle } from 'react-native';
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
} from 'react-native-reanimated';

type Progress = SharedValue<number>;

/** A full-screen modal registers its progress with the scene behind it. The returned function unregisters it. */
export const NavigationMotion = createContext<((progress: Progress) => () => void) | null>(null);

type Props = { children: ReactNode; style?: StyleProp<ViewStyle>; testID?: string };

/** The content of a screen. It slides aside by a fifth of its width when a full-screen modal comes in over it. */
export function NavigationScene({ children, style, testID }: Props) {
  const window = useWindowDimensions();
  const [width, setWidth] = useState(window.width);
  const [modals, setModals] = useState<readonly { progress: Progress }[]>([]);

  const register = useCallback((progress: Progress) => {
    const entry = { progress };
    setModals((list) => [...list, entry]);
    // `progress` isn't reset here: the modal itself still moves by it.
    return () => setModals((list) => list.filter((other) => other !== entry));
  }, []);

  const front = modals.at(-1)?.progress;
  const aside = useAnimatedStyle(() => {
    const shown = front ? front.get() : 0;
    return {
      transform: [{ translateX: interpolate(shown, [0, 1], [0, -0.2 * width], Extrapolation.CLAMP) }],
    };
  }, [front, width]);

  return (
    <NavigationMotion value={register}>
      <Animated.View
        testID={testID}
        onLayout={(event) => setWidth(event.nativeEvent.layout.width)}
        style={[{ flex: 1 }, style, aside]}
      >
        {children}
      </Animated.View>
    </NavigationMotion>
  );
}
