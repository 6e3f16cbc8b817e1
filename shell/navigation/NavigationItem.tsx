import { useState } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  interpolate,
  useAnimatedStyle,
  useDerivedValue,
  withTiming,
} from 'react-native-reanimated';
import { gameCatalogueColors } from '@/host/tabs/gameCatalogue';
import { Txt } from '@/ui/kit/Txt';
import { UnreadBadge } from '@/ui/kit/UnreadBadge';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { motion, timed } from '@/ui/motion/motion';
import { Pressable } from '@/ui/motion/Pressable';
import { C, GROWTH } from '@/ui/tokens';
import { NavigationIcon } from './NavigationIcon';
import type { navigationTabs } from './tabs';

type Props = {
  item: (typeof navigationTabs)[number];
  selected: boolean;
  onPress: () => void;
  unread?: number;
};

export function NavigationItem({ item: { id, title }, selected, onPress, unread = 0 }: Props) {
  const reduced = useReducedMotion();
  const [held, setHeld] = useState(false);
  const pressed = useDerivedValue(
    () => withTiming(held ? 1 : 0, timed(reduced ? 0 : held ? motion.pressIn : 150)),
    [held, reduced],
  );
  const light = useAnimatedStyle(() => ({ opacity: pressed.value }));
  const size = useAnimatedStyle(() => ({
    transform: [{ scale: interpolate(pressed.value, [0, 1], [24 / 28, 26 / 28]) }],
  }));

  const accent = id === 'play' ? gameCatalogueColors.accent : C.ember;
  const color = selected ? accent : C.ink;
  return (
    <Pressable
      role="tab"
      aria-label={unread > 0 ? `${title}, непрочитанных: ${unread}` : title}
      aria-selected={selected}
      onPress={onPress}
      onPressIn={() => setHeld(true)}
      onPressOut={() => setHeld(false)}
      style={styles.item}
    >
      <Animated.View style={[styles.light, light]} />
      <Animated.View style={size}>
        <NavigationIcon id={id} color={color} />
        <UnreadBadge count={unread} style={styles.badge} />
      </Animated.View>
      <Txt
        size={10}
        weight={selected ? 'bold' : 'medium'}
        color={color}
        lines={1}
        maxFontSizeMultiplier={GROWTH.bar}
      >
        {title}
      </Txt>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  item: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 1 },
  light: {
    ...StyleSheet.absoluteFill,
    borderRadius: 28,
    backgroundColor: 'rgba(255,255,255,.06)',
    pointerEvents: 'none',
  },
  badge: { top: -4, left: 16 },
});
