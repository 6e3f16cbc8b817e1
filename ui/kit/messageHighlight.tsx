import { createContext, type ReactNode, useContext } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { cornersOf } from '@/ui/glass/glassTones';

/** How strongly a message is lit, from 0 to 1, after somebody has jumped to it. */
export const MessageHighlightContext = createContext<SharedValue<number> | null>(null);

/** How strongly a message shows that a finger rests on it. */
export const MessageTouchContext = createContext<SharedValue<number> | null>(null);

type Props = { children?: ReactNode; surfaceStyle?: StyleProp<ViewStyle> };

/** Lights the surface of a message behind its content, but not the surfaces that lie within it. */
export function MessageHighlightContent({ children, surfaceStyle }: Props) {
  const highlight = useContext(MessageHighlightContext);
  const touch = useContext(MessageTouchContext);
  const corners = cornersOf(StyleSheet.flatten(surfaceStyle));
  return (
    <>
      {highlight && <Light opacity={highlight} color="rgba(225,166,159,.18)" corners={corners} />}
      {touch && <Light opacity={touch} color="rgba(240,213,219,.09)" corners={corners} />}
      <MessageHighlightContext value={null}>
        <MessageTouchContext value={null}>{children}</MessageTouchContext>
      </MessageHighlightContext>
    </>
  );
}

type LightProps = { opacity: SharedValue<number>; color: string; corners: ViewStyle };

function Light({ opacity, color, corners }: LightProps) {
  const shown = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  return <Animated.View aria-hidden style={[styles.light, corners, { backgroundColor: color }, shown]} />;
}

const styles = StyleSheet.create({ light: { ...StyleSheet.absoluteFill, pointerEvents: 'none' } });
