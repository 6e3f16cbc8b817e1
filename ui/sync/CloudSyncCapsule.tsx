import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated';
import { useStorageTrouble } from '@/platform/storage/useStorageTrouble';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { glassEdge } from '@/ui/glass/glassTones';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { C } from '@/ui/tokens';
import { useSync } from './syncContext';
import { isToldElsewhere, syncPresentation } from './syncPresentation';

/** Says when the pair's data can't be brought up to date, and tries again when it is pressed. */
export function CloudSyncCapsule() {
  const [retrying, setRetrying] = useState(false);
  const running = useRef(false);
  const storage = useStorageTrouble();
  // Undefined while all is well, so that the capsule isn't drawn again for every message.
  const troubled = useSync((sync) => (syncPresentation(sync.status, retrying, storage) ? sync : undefined));
  const presentation = troubled && syncPresentation(troubled.status, retrying, storage);

  // Without a connection, the outbox tries again every few seconds. After the first attempt (`hasTried`), a screen
  // reader no longer reads the capsule out each time that it changes.
  const recovering = Boolean(troubled?.status.recovering);
  const [hasTried, setHasTried] = useState(false);
  if (recovering && !hasTried) setHasTried(true);
  if (!troubled && hasTried) setHasTried(false);

  if (!presentation || (!storage && isToldElsewhere(troubled.items, troubled.status))) return null;

  const label = (
    <Txt size={12} color={C.muted} style={styles.label}>
      {presentation.label}
    </Txt>
  );
  if (presentation.kind !== 'error') {
    return (
      <View
        accessible
        testID="sync-capsule"
        role="status"
        aria-label={presentation.label}
        aria-live={hasTried ? 'off' : 'polite'}
        style={[styles.capsule, styles.untouched]}
      >
        <GlassLayer tone="control" style={styles.corners} />
        <Icon name={storage ? 'hard-drive' : 'cloud-off'} size={14} color={C.muted} />
        {label}
      </View>
    );
  }

  const busy = presentation.retrying;
  const tryAgain = () => {
    if (running.current) return;
    running.current = true;
    setRetrying(true);
    // A failed attempt needs nothing more here: the outbox tells of it in its status, which this capsule shows.
    const end = () => {
      running.current = false;
      setRetrying(false);
    };
    troubled.retry().then(end, end);
  };
  return (
    <GlassPressable
      testID="sync-capsule"
      role="button"
      aria-label={busy ? 'Обновление данных' : 'Не удалось обновить. Повторить обновление'}
      aria-live={recovering ? 'off' : 'polite'}
      aria-busy={busy}
      disabled={busy}
      hitSlop={4}
      onPress={tryAgain}
      style={styles.capsule}
    >
      <GlassLayer tone="control" interactive style={styles.corners} />
      {label}
      <Turning active={busy}>
        <Icon name="refresh-cw" size={14} color={C.muted} />
      </Turning>
    </GlassPressable>
  );
}

function Turning({ active, children }: { active: boolean; children: React.ReactNode }) {
  const turns = useSharedValue(0);
  const moves = !useReducedMotion() && active;
  useEffect(() => {
    turns.set(0);
    if (!moves) return;
    const turn = { duration: 1000, easing: Easing.linear, reduceMotion: ReduceMotion.Never };
    turns.set(withRepeat(withTiming(1, turn), -1, false, undefined, ReduceMotion.Never));
    return () => cancelAnimation(turns);
  }, [moves, turns]);
  const turned = useAnimatedStyle(() => ({ transform: [{ rotate: `${turns.get() * 360}deg` }] }));
  return <Animated.View style={turned}>{children}</Animated.View>;
}

const styles = StyleSheet.create({
  capsule: {
    ...glassEdge,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 36,
    paddingHorizontal: 14,
    borderRadius: 20,
    overflow: 'hidden',
  },
  // There is nothing to press on this capsule, and it may show for a whole day: touches go through to what lies below.
  untouched: { pointerEvents: 'none' },
  corners: { borderRadius: 20 },
  label: { flexShrink: 1 },
});
