import { useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import { haptic } from '@/platform/input/haptic';
import { heldControl } from '@/platform/input/heldControl';
import { isMeantPress } from '@/platform/input/pressGuard';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { glassEdge } from '@/ui/glass/glassTones';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { C } from '@/ui/tokens';
import { activityVoiceRelease, voiceDragDirection } from './activityVoiceRelease';

export type VoiceHoldProps = {
  recording: boolean;
  playing: boolean;
  /** A recording waits to be heard or sent. */
  hasDraft: boolean;
  busy?: boolean;
  disabled?: boolean;
  onRecord: () => void;
  /**
   * Called to end the recording: true keeps it, false drops it. The call may come while the recording is still being
   * started.
   */
  onStop: (preview: boolean) => void;
  /** Called to play the recording, and to pause it. */
  onPlay: () => void;
};

type Props = VoiceHoldProps & { pulse: SharedValue<number>; onDirection: (direction: -1 | 0 | 1) => void };

type Hold = { wasRecording: boolean; started: DeviceTime; play: boolean; x: number; y: number };

const REACH = 72;

function faceOf({ recording, playing, hasDraft }: VoiceHoldProps): { icon: IconName; label: string } {
  if (hasDraft && playing) return { icon: 'pause', label: 'Приостановить запись' };
  if (hasDraft) return { icon: 'play', label: 'Прослушать запись' };
  return recording
    ? { icon: 'square', label: 'Остановить запись' }
    : { icon: 'mic', label: 'Записать голос' };
}

/** The round button with the microphone. People hold it while they speak, or tap it to start and again to stop. */
export function VoiceHoldButton(props: Props) {
  const { recording, hasDraft, busy, disabled, onRecord, onStop, onPlay, pulse, onDirection } = props;
  const off = Boolean(disabled || busy);
  const reduced = useReducedMotion();
  const hold = useRef<Hold | null>(null);
  const offset = useSharedValue(0);

  const press = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    hold.current = { wasRecording: recording, started: deviceNow(), play: hasDraft, x: pageX, y: pageY };
    haptic();
    if (!recording && !hasDraft) onRecord();
    // On a phone, this stops a scroll view around the button from taking over the touch.
    return true;
  };
  const finish = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent, interrupted: boolean) => {
    if (!hold.current) return;
    const { wasRecording, started, play, x, y } = hold.current;
    hold.current = null;
    onDirection(0);
    offset.set(reduced ? 0 : withTiming(0, timed(160)));
    if (play) {
      if (!interrupted && !off) onPlay();
      return;
    }
    const elapsed = timeSince(started);
    const decision = activityVoiceRelease({
      wasRecording,
      elapsed,
      dx: pageX - x,
      dy: pageY - y,
      interrupted,
    });
    if (decision !== 'keep-recording') onStop(decision === 'preview');
  };
  const drag = (event: GestureResponderEvent) => {
    const { touches, pageX, pageY } = event.nativeEvent;
    if (!hold.current || hold.current.play) return;
    if (touches.length > 1) return finish(event, true);
    const dx = pageX - hold.current.x;
    offset.set(Math.max(-REACH, Math.min(REACH, dx)));
    onDirection(voiceDragDirection(dx, pageY - hold.current.y));
  };
  const activate = () => {
    if (off) return;
    haptic();
    if (hasDraft) onPlay();
    else if (recording) onStop(true);
    else onRecord();
  };

  const following = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));
  const breathing = useAnimatedStyle(() => ({
    opacity: 0.2 + 0.45 * pulse.get(),
    transform: [{ scale: 1 + 0.07 * pulse.get() }],
  }));

  const { icon, label } = faceOf(props);
  return (
    <Animated.View style={[styles.place, following]}>
      {recording && <Animated.View style={[styles.ring, breathing]} />}
      <View
        {...heldControl.props(activate)}
        accessible
        role="button"
        aria-label={busy ? 'Подготовка голоса' : label}
        // Not disabled while it is busy: a browser sends no touches to a disabled button, which would then miss that
        // the finger has let go.
        aria-disabled={Boolean(disabled)}
        aria-busy={busy}
        accessibilityHint="Нажми для начала и остановки. При удержании: влево – отмена, вправо или отпустить – прослушивание."
        accessibilityActions={[{ name: 'activate', label: 'Запись или прослушивание' }]}
        onAccessibilityAction={activate}
        onAccessibilityTap={activate}
        onStartShouldSetResponder={(event) => !off && isMeantPress(label, event)}
        onResponderTerminationRequest={() => false}
        onResponderGrant={press}
        onResponderMove={drag}
        onResponderRelease={(event) => finish(event, false)}
        onResponderTerminate={(event) => finish(event, true)}
        style={[styles.button, heldControl.style, { opacity: disabled ? 0.4 : busy ? 0.65 : 1 }]}
      >
        <GlassLayer tone="control" style={styles.round} />
        {/* It takes no touches: the icon changes under the finger, and a touch ends when the element under it goes. */}
        <View style={[styles.face, styles.round, recording && styles.recording]}>
          <Icon name={icon} size={28} color={C.ink} />
        </View>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  place: { zIndex: 1, alignItems: 'center', justifyContent: 'center' },
  button: { ...glassEdge, width: 76, height: 76, borderRadius: 38, overflow: 'hidden' },
  round: { borderRadius: 38 },
  face: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  recording: { backgroundColor: '#623444' },
  ring: {
    position: 'absolute',
    width: 88,
    height: 88,
    borderRadius: 44,
    borderWidth: 1,
    borderColor: C.purple,
    pointerEvents: 'none',
  },
});
