import { StyleSheet, useWindowDimensions } from 'react-native';
import Animated, { interpolate, type SharedValue, useAnimatedProps } from 'react-native-reanimated';
import Svg, { Circle, Path } from 'react-native-svg';
import { C } from '@/ui/tokens';
import { valueAt, welcomeIntro } from './welcomeIntro';

const Curve = Animated.createAnimatedComponent(Path);
const Dot = Animated.createAnimatedComponent(Circle);

/** Longer than either curve. So a single dash covers a whole curve, and moving the dash draws it bit by bit. */
const DASH = 330;
const curves = ['M0 334C84 366 168 318 256 318', 'M512 334C428 366 344 318 256 318'];

/** The lines that meet under the heart. They reach from one edge of the window to the other. */
export function WelcomeBackdrop({ height, clock }: { height: number; clock: SharedValue<number> }) {
  const { width } = useWindowDimensions();
  const drawn = useAnimatedProps(() => {
    const progress = valueAt(welcomeIntro.lines, clock.get());
    return {
      strokeDashoffset: DASH * (1 - progress),
      strokeOpacity: interpolate(progress, [0, 0.18, 1], [0, 0.32, 0.46]),
    };
  });
  const met = useAnimatedProps(() => {
    const progress = valueAt(welcomeIntro.lines, clock.get());
    return { fillOpacity: interpolate(progress, [0, 0.83, 1], [0, 0, 0.55]) };
  });
  return (
    <Svg
      aria-hidden
      width={width}
      height={height}
      viewBox="0 0 512 384"
      preserveAspectRatio="none"
      style={[styles.backdrop, { marginLeft: -width / 2 }]}
    >
      {curves.map((curve) => (
        <Curve
          key={curve}
          d={curve}
          fill="none"
          stroke={C.sageDark}
          strokeWidth={0.9}
          strokeLinecap="round"
          strokeDasharray={[DASH, DASH]}
          animatedProps={drawn}
        />
      ))}
      <Dot cx={256} cy={318} r={1.5} fill={C.sageDark} animatedProps={met} />
    </Svg>
  );
}

const styles = StyleSheet.create({
  backdrop: { position: 'absolute', top: 0, left: '50%', pointerEvents: 'none' },
});
