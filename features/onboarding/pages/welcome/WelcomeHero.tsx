import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { useDrawingId } from '@/ui/icons/useDrawingId';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { Pressable } from '@/ui/motion/Pressable';
import { Artwork } from './Artwork';
import { WelcomeBackdrop } from './WelcomeBackdrop';
import { valueAt, WELCOME_INTRO, welcomeIntro } from './welcomeIntro';

type Props = {
  /** The size of the area in which the heart is drawn. */
  width: number;
  height: number;
  /** Whether the application is in front, so that the person sees the heart. */
  active: boolean;
};

/** The heart that waves to a new person. After a tap it waves again. */
export function WelcomeHero({ width, height, active }: Props) {
  const side = Math.max(1, Math.min(420, width, (Math.max(1, height) * 4) / 3));
  const unit = side / 512;
  const [loaded, setLoaded] = useState(false);
  const [taps, setTaps] = useState(0);
  const clock = useWelcomeClock(loaded, active, taps);
  const id = useDrawingId('welcome');

  const whole = useAnimatedStyle(() => {
    const time = clock.value;
    return {
      opacity: valueAt(welcomeIntro.appearance, time),
      transform: [
        { translateY: valueAt(welcomeIntro.lift, time) * unit },
        { scale: valueAt(welcomeIntro.scale, time) },
        { rotate: `${valueAt(welcomeIntro.tilt, time)}deg` },
      ],
    };
  }, [clock, unit]);
  const left = useAnimatedStyle(() => ({
    transform: [{ rotate: `${valueAt(welcomeIntro.left, clock.value)}deg` }],
  }));
  const right = useAnimatedStyle(() => ({
    transform: [{ rotate: `${valueAt(welcomeIntro.right, clock.value)}deg` }],
  }));

  return (
    <Pressable
      role="button"
      aria-label="Поздороваться с Kerno"
      disabled={!active}
      onPress={() => setTaps(taps + 1)}
      style={{ width: side, height: 0.75 * side }}
    >
      <WelcomeBackdrop height={0.75 * side} clock={clock} />
      <Animated.View style={[styles.heart, { top: -64 * unit, width: side, height: side }, whole]}>
        <Animated.View style={[styles.piece, styles.leftShoulder, left]}>
          <Artwork size={side} part="left" id={`${id}-left`} />
        </Animated.View>
        <Animated.View style={[styles.piece, styles.rightShoulder, right]}>
          <Artwork size={side} part="right" id={`${id}-right`} />
        </Animated.View>
        <View style={styles.piece}>
          <Artwork size={side} part="body" id={`${id}-body`} onLoad={() => setLoaded(true)} />
        </View>
      </Animated.View>
    </Pressable>
  );
}

/**
 * The time since the heart's greeting began, in ms. The heart greets once by itself, as soon as it is visible, and
 * after every tap.
 */
function useWelcomeClock(loaded: boolean, active: boolean, taps: number) {
  const reduced = useReducedMotion();
  const clock = useSharedValue(0);
  const played = useRef(-1);

  useEffect(() => {
    if (!loaded) return;
    if (reduced || !active || played.current === taps) {
      clock.value = WELCOME_INTRO;
      return;
    }
    played.current = taps;
    clock.value = 0;
    clock.value = withTiming(WELCOME_INTRO, {
      duration: WELCOME_INTRO,
      easing: Easing.linear,
      reduceMotion: ReduceMotion.Never,
    });
    return () => cancelAnimation(clock);
  }, [loaded, active, reduced, taps, clock]);

  return clock;
}

// The point around which an arm turns. It is a list, since a phone can't read decimals in a `transformOrigin` text.
const shoulder = (x: number) => [`${(100 * x) / 512}%`, `${(100 * 304) / 512}%`, 0];

const styles = StyleSheet.create({
  heart: { position: 'absolute', left: 0, pointerEvents: 'none' },
  piece: { ...StyleSheet.absoluteFill },
  leftShoulder: { transformOrigin: shoulder(158) },
  rightShoulder: { transformOrigin: shoulder(354) },
});
