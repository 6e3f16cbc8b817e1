import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { SOON } from '@/platform/input/pressGuard';
import { CircleButton } from '@/ui/kit/CircleButton';
import { UnreadBadge } from '@/ui/kit/UnreadBadge';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';

type Props = {
  visible: boolean;
  bottom: number;
  unread: number;
  onPress: () => void;
};

/** The button that leads from older messages down to the newest one. */
export function LatestButton({ visible, bottom, unread, onPress }: Props) {
  const reduced = useReducedMotion();
  const opacity = useSharedValue(0);
  // The button stays for a moment after it has faded away. A finger that is on its way to it would press the message
  // beneath.
  const [drawn, setDrawn] = useState(visible);
  if (visible && !drawn) setDrawn(true);
  useEffect(() => {
    opacity.set(withTiming(visible ? 1 : 0, timed(reduced ? 0 : 150)));
    if (visible) return;
    const timer = setTimeout(() => setDrawn(false), SOON);
    return () => clearTimeout(timer);
  }, [visible, reduced, opacity]);
  const fade = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  if (!drawn) return null;
  return (
    <Animated.View
      testID="dialogue-jump-to-latest"
      aria-hidden={!visible}
      style={[styles.place, { bottom }, fade]}
    >
      <CircleButton
        icon="chevron-down"
        label={unread > 0 ? `К последним сообщениям, непрочитанных: ${unread}` : 'К последним сообщениям'}
        size={42}
        touchSize={44}
        background="transparent"
        onPress={onPress}
      />
      <UnreadBadge count={unread} style={styles.badge} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', right: 14 },
  badge: { top: -6, right: -2 },
});
