import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { contentEdge } from '@/ui/glass/glassTones';
import { C } from '@/ui/tokens';
import { MessageHighlightContent } from './messageHighlight';
import { messagePressProps } from './messagePress';

type Props = {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  onPress?: () => void;
  onLongPress?: () => void;
  /** A view around the card recognises the long press. Then only screen readers call `onLongPress`. */
  deferLongPress?: boolean;
};

export function Card({ children, style, onPress, onLongPress, deferLongPress }: Props) {
  const surface = [styles.card, style];
  const content = <MessageHighlightContent surfaceStyle={surface}>{children}</MessageHighlightContent>;
  if (!onPress && !onLongPress) return <GlassPanel style={surface}>{content}</GlassPanel>;
  return (
    <GlassPressable
      role="button"
      onPress={() => {
        if (!onPress) return;
        haptic();
        onPress();
      }}
      {...(onLongPress && messagePressProps(onLongPress, deferLongPress))}
      style={({ pressed }) => [surface, pressed && styles.pressed]}
    >
      {content}
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  card: { ...contentEdge, backgroundColor: C.card, borderRadius: 20, overflow: 'hidden' },
  pressed: { opacity: 0.96 },
});
