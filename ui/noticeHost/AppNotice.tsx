import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { GlassRow } from '@/ui/glass/GlassPanel';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { dismissNoticeGesture, type NoticeAction, type NoticeKind } from '@/ui/notices/noticeQueue';
import { C } from '@/ui/tokens';

type Props = {
  text: string;
  kind?: NoticeKind;
  /** With this, the notice can be thrown away with a finger. */
  onDismiss?: () => void;
  action?: NoticeAction;
  /** A screen reader has read the notice out already, when it showed in another place. */
  heard?: boolean;
};

const spring = { reduceMotion: ReduceMotion.Never };

const dismissal = [{ name: 'dismiss', label: 'Скрыть уведомление' }];

export function AppNotice({ text, kind = 'info', onDismiss, action, heard }: Props) {
  const reduced = useReducedMotion();
  const x = useSharedValue(0);
  const y = useSharedValue(0);
  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: x.get() }, { translateY: y.get() }] }));

  const rest = (jump: boolean) => {
    x.set(jump ? 0 : withSpring(0, spring));
    y.set(jump ? 0 : withSpring(0, spring));
  };
  const release = (dx: number, dy: number, vx: number, vy: number) => {
    if (dismissNoticeGesture(dx, dy, vx, vy)) onDismiss?.();
    else rest(reduced);
  };
  const drag = Gesture.Pan()
    .enabled(Boolean(onDismiss))
    .activeOffsetX([-8, 8])
    .activeOffsetY([-8, 8])
    .onUpdate((event) => {
      x.set(event.translationX);
      y.set(event.translationY);
    })
    .onEnd((event, finished) => {
      if (finished) {
        const { translationX, translationY, velocityX, velocityY } = event;
        scheduleOnRN(release, translationX, translationY, velocityX / 1000, velocityY / 1000);
      } else {
        scheduleOnRN(rest, true);
      }
    });

  return (
    <GestureDetector gesture={drag}>
      <Animated.View
        accessible={!action}
        role={kind === 'error' ? 'alert' : 'status'}
        aria-live={heard ? 'off' : 'polite'}
        accessibilityActions={onDismiss && dismissal}
        onAccessibilityAction={onDismiss}
        style={moved}
      >
        {action ? <Offer text={text} action={action} /> : <Message text={text} kind={kind} />}
      </Animated.View>
    </GestureDetector>
  );
}

function Message({ text, kind }: { text: string; kind: NoticeKind }) {
  return (
    <GlassRow tone="bar" style={styles.message}>
      <View style={[styles.ground, { borderRadius: styles.message.borderRadius }]} />
      {kind === 'error' && <Icon name="alert-circle" color={C.orange} />}
      {kind === 'success' && <Icon name="check-circle" color={C.success} />}
      <Txt style={styles.text}>{text}</Txt>
    </GlassRow>
  );
}

function Offer({ text, action }: { text: string; action: NoticeAction }) {
  return (
    <GlassRow tone="bar" style={styles.offer}>
      <View style={[styles.ground, { borderRadius: styles.offer.borderRadius }]} />
      <View style={styles.done}>
        <Icon name="check" size={16} color={C.sageDark} />
        <Txt size={13} style={styles.doneText}>
          {text}
        </Txt>
      </View>
      <MotionPressable
        role="button"
        onPress={action.onPress}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      >
        <Txt size={13} weight="semi" color={C.sageDark} style={styles.label}>
          {action.label}
        </Txt>
        <Icon name="arrow-up-right" size={16} color={C.sageDark} />
      </MotionPressable>
    </GlassRow>
  );
}

const floating = { boxShadow: '0 8px 28px rgba(0,0,0,.36)' };

const styles = StyleSheet.create({
  // Older phones blur nothing behind glass: without this fill, the words of the page would show through the notice.
  ground: {
    ...StyleSheet.absoluteFill,
    zIndex: -1,
    backgroundColor: 'rgba(37,31,38,.8)',
    pointerEvents: 'none',
  },
  message: { ...floating, borderRadius: 22, padding: 16, gap: 10 },
  text: { flex: 1, minWidth: 0, lineHeight: 20 },
  offer: {
    ...floating,
    flexWrap: 'wrap',
    borderRadius: 16,
    paddingHorizontal: 12,
    paddingVertical: 6,
    gap: 8,
  },
  done: { flexDirection: 'row', alignItems: 'center', flexGrow: 1, flexShrink: 1, gap: 7 },
  doneText: { flexShrink: 1, lineHeight: 20 },
  button: { flexDirection: 'row', alignItems: 'center', minHeight: 44, gap: 3 },
  pressed: { opacity: 0.6 },
  label: { flexShrink: 1, lineHeight: 20 },
});
