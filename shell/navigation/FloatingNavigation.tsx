import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { haptic } from '@/platform/input/haptic';
import { LinearGradient } from '@/platform/screen/gradient';
import { GlassSurface } from '@/ui/glass/GlassSurface';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { NavigationItem } from './NavigationItem';
import { NAV_HEIGHT, navigationTabs, type TabId } from './tabs';

type Props = {
  value: TabId;
  onChange: (id: TabId) => void;
  /** The page under the bar, which the bar's glass blurs. */
  blurTarget?: RefObject<View | null>;
  label?: string;
  chatUnread?: number;
};

const INSET = 4;

export function FloatingNavigation({
  value,
  onChange,
  blurTarget,
  label = 'Нижняя навигация',
  chatUnread = 0,
}: Props) {
  const [width, setWidth] = useState(0);
  const segment = Math.max(0, width - 2 * INSET - 2) / navigationTabs.length;
  const index = navigationTabs.findIndex(({ id }) => id === value);

  return (
    <View
      role="tablist"
      aria-label={label}
      style={styles.bar}
      onLayout={(event) => setWidth(event.nativeEvent.layout.width)}
    >
      <GlassSurface blurTarget={blurTarget} style={styles.glass}>
        <LinearGradient colors={LIGHT} style={StyleSheet.absoluteFill} />
      </GlassSurface>
      {width > 0 && <Lens width={segment} left={index * segment} />}
      {navigationTabs.map((item) => (
        <NavigationItem
          key={item.id}
          item={item}
          selected={item.id === value}
          unread={item.id === 'chat' ? chatUnread : 0}
          onPress={() => {
            if (item.id === value) return;
            haptic();
            onChange(item.id);
          }}
        />
      ))}
    </View>
  );
}

/** Lies under the chosen tab, and glides to the next one. */
function Lens({ width, left }: { width: number; left: number }) {
  const reduced = useReducedMotion();
  const offset = useSharedValue(left);
  const placed = useRef(width);
  useLayoutEffect(() => {
    const glides = !reduced && placed.current === width;
    placed.current = width;
    offset.set(glides ? withTiming(left, timed(220)) : left);
    return () => cancelAnimation(offset);
  }, [left, width, reduced, offset]);
  const style = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  return (
    <Animated.View style={[styles.lens, { width }, style]}>
      <GlassSurface tone="lens" style={styles.lensGlass} />
    </Animated.View>
  );
}

const LIGHT = ['rgba(255,255,255,.07)', 'rgba(255,255,255,0)'] as const;

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    height: NAV_HEIGHT,
    padding: INSET,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,.09)',
    borderRadius: NAV_HEIGHT / 2,
  },
  glass: { ...StyleSheet.absoluteFill, borderRadius: NAV_HEIGHT / 2, overflow: 'hidden' },
  lens: { position: 'absolute', top: INSET, bottom: INSET, left: INSET, pointerEvents: 'none' },
  lensGlass: { flex: 1, borderRadius: NAV_HEIGHT / 2 - INSET },
});
