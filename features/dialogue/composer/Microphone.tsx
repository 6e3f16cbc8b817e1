/*
 * Turns touches, keyboard presses and screen reader actions into calls on a voice recording, and
 * draws the button for its current phase. A touch passes from grant through moves to either a lift
 * or a loss, and each of these updates the pressed look and the shared slide value. The slide is
 * measured from where the finger came down, and `LockHint` follows it. The recording's own phase,
 * handed back as a prop, decides the icon, the label and whether a new touch is accepted.
 */
import { type Ref, useEffect, useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { haptic } from '@/platform/input/haptic';
import { heldControl } from '@/platform/input/heldControl';
import { keyboard } from '@/platform/input/keyboard';
import { isMeantPress } from '@/platform/input/pressGuard';
import type { ChatVoiceRecording, VoicePhase } from '@/store/dialogue/voiceRecording';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { glassEdge } from '@/ui/glass/glassTones';
import { Icon } from '@/ui/icons/Icon';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { C } from '@/ui/tokens';
import { CHAT_COMPOSER_ICON_SIZE, CHAT_COMPOSER_SIZE, CHAT_COMPOSER_TOUCH_SIZE } from './composerSizes';

/** How far the finger is from where it came down. */
export type Slide = SharedValue<{ dx: number; dy: number }>;

type Props = {
  ref: Ref<View>;
  active: boolean;
  hasText: boolean;
  phase: VoicePhase;
  recording: ChatVoiceRecording;
  slide: Slide;
  onHeldChange: (held: boolean) => void;
};

/** The button that records while it is held. It only reports the finger: `ChatVoiceRecording` decides what follows. */
export function Microphone({ ref, active, hasText, phase, recording, slide, onHeldChange }: Props) {
  const reduced = useReducedMotion();
  const pressed = useSharedValue(0);
  // In page coordinates, set by `grant` before any `move` reads it. A ref is enough, since nothing
  // drawn depends on it.
  const origin = useRef({ x: 0, y: 0 });
  const locked = phase === 'locked';
  const busy = phase === 'preparing' || phase === 'stopping';

  // Drops the pressed look without an animation when the button becomes inactive, when text
  // appears, or when motion is reduced.
  useEffect(() => {
    if (!active || hasText || reduced) pressed.set(0);
  }, [active, hasText, reduced, pressed]);
  // Fully pressed, the button has an opacity of 0.78 and a scale of 0.95. With reduced motion only
  // the opacity changes.
  const surface = useAnimatedStyle(() => ({
    opacity: 1 - 0.22 * pressed.get(),
    transform: [{ scale: reduced ? 1 : 1 - 0.05 * pressed.get() }],
  }));

  // Shared by the start and both ends of a touch. The slide goes back to zero each time, so that
  // the lock hint and the words in the recording line don't start from the previous touch's
  // position.
  function feedback(down: boolean) {
    onHeldChange(down);
    slide.set({ dx: 0, dy: 0 });
    pressed.set(withTiming(down ? 1 : 0, timed(reduced ? 0 : down ? 65 : 160)));
  }

  function grant({ nativeEvent }: GestureResponderEvent) {
    origin.current = { x: nativeEvent.pageX, y: nativeEvent.pageY };
    feedback(true);
    keyboard.dismiss();
    haptic();
    // When locked, no finger holds the recording, so a new press means stop. The lift that follows
    // calls `release` in this case too, so the recording must judge by its own phase what that
    // means.
    void (locked ? recording.stop() : recording.begin());
    // On a phone, this keeps scroll views from taking over the touch.
    return true;
  }

  function move({ nativeEvent }: GestureResponderEvent) {
    // A second finger makes the slide ambiguous, so the recording is cancelled. `return void`
    // leaves before the slide is updated.
    if (nativeEvent.touches.length > 1) return void recording.cancel();
    const dx = nativeEvent.pageX - origin.current.x;
    const dy = nativeEvent.pageY - origin.current.y;
    slide.set({ dx, dy });
    // `recording.move` gets the distance from the origin, not from the previous move. Its result
    // only decides whether the phone vibrates.
    if (recording.move(dx, dy)) haptic();
  }

  function lift() {
    feedback(false);
    void recording.release();
  }

  // The system took the touch away, so the person didn't choose to finish, and an unfinished hold
  // is cancelled instead of released. A locked recording goes on, because it needs no finger. The
  // phase is read from the recording itself, as the `phase` prop is only as new as the last
  // render.
  function lose() {
    feedback(false);
    const now = recording.state.phase;
    if (now === 'holding' || now === 'preparing') void recording.cancel();
  }

  /** Records without holding, for people who use a screen reader or a keyboard. */
  function activate() {
    // Needed here because these ways in bypass `onStartShouldSetResponder`, which checks `active`
    // for touches.
    if (!active) return;
    keyboard.dismiss();
    void (locked ? recording.stop() : recording.begin(true));
  }

  const restingLabel = busy ? 'Подготовка голосового' : 'Записать голосовое';
  return (
    <View
      ref={ref}
      accessible
      role="button"
      aria-label={locked ? 'Остановить запись' : restingLabel}
      aria-busy={busy}
      aria-disabled={!active || undefined}
      // `busy` isn't part of `aria-disabled`: a browser wouldn't report then that the mouse button is released. It
      // ignores `accessibilityState`.
      accessibilityState={{ disabled: busy }}
      accessibilityHint="Удерживай для записи. Вверх – без удержания, влево – отмена."
      accessibilityActions={[
        { name: 'activate', label: locked ? 'Остановить запись' : 'Записать без удержания' },
      ]}
      onAccessibilityAction={activate}
      onAccessibilityTap={activate}
      onStartShouldSetResponder={(event) =>
        active && !hasText && (locked || phase === 'idle') && isMeantPress(`microphone ${phase}`, event)
      }
      onResponderGrant={grant}
      onResponderMove={move}
      onResponderRelease={lift}
      onResponderTerminationRequest={() => false}
      onResponderTerminate={lose}
      {...heldControl.props(activate)}
      style={[styles.control, heldControl.style]}
    >
      {phase === 'holding' && <LockHint slide={slide} />}
      <Animated.View style={[styles.surface, surface]}>
        <GlassLayer tone="control" color="transparent" style={styles.round} />
        <Icon
          name={busy ? 'loader' : locked ? 'square' : 'mic'}
          size={CHAT_COMPOSER_ICON_SIZE}
          color={phase === 'idle' ? C.muted : C.orange}
        />
      </Animated.View>
    </View>
  );
}

/** The sign that sliding up locks the recording. It rises with the finger, which would cover it otherwise. */
function LockHint({ slide }: { slide: Slide }) {
  // The hint rises by three quarters of the finger's way, and by 48 at most: a `dy` of -40 lifts
  // it by 30, and from -64 on it stays at 48. Sliding down doesn't move it.
  const rise = useAnimatedStyle(() => ({
    transform: [{ translateY: Math.max(-48, Math.min(0, 0.75 * slide.get().dy)) }],
  }));
  return (
    <Animated.View aria-hidden style={[styles.hint, rise]}>
      <Icon name="lock" size={15} />
      <Icon name="chevron-up" size={16} color={C.muted} />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  control: {
    width: CHAT_COMPOSER_TOUCH_SIZE,
    height: CHAT_COMPOSER_TOUCH_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: CHAT_COMPOSER_TOUCH_SIZE / 2,
  },
  round: { borderRadius: CHAT_COMPOSER_SIZE / 2 },
  surface: {
    ...glassEdge,
    width: CHAT_COMPOSER_SIZE,
    height: CHAT_COMPOSER_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: CHAT_COMPOSER_SIZE / 2,
    pointerEvents: 'none',
  },
  hint: {
    ...glassEdge,
    position: 'absolute',
    bottom: CHAT_COMPOSER_TOUCH_SIZE + 14,
    width: 34,
    alignItems: 'center',
    gap: 5,
    paddingTop: 11,
    paddingBottom: 7,
    borderRadius: 17,
    backgroundColor: '#332D34',
    pointerEvents: 'none',
  },
});
