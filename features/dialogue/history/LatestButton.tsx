import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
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
  useEffect(
    () => opacity.set(withTiming(visible ? 1 : 0, timed(reduced ? 0 : 150))),
    [visible, reduced, opacity],
  );
  const fade = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  return (
    <Animated.View
      testID="dialogue-jump-to-latest"
      aria-hidden={!visible}
      pointerEvents={visible ? 'auto' : 'none'}
      style={[styles.place, { bottom }, fade]}
    >
      <CircleButton
        icon="chevron-down"
        label={unread > 0 ? `К последним сообщениям, непрочитанных: ${unread}` : 'К последним сообщениям'}
        size={42}
        touchSize={44}
        background="transparent"
        disabled={!visible}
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
