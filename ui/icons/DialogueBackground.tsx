import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, {
  Defs,
  Ellipse,
  FeGaussianBlur,
  Filter,
  G,
  LinearGradient,
  Path,
  Pattern,
  RadialGradient,
  Rect,
  Stop,
} from 'react-native-svg';
import { useDrawingId } from './useDrawingId';

/** A browser would blur in linear RGB, where dark colours have too few steps and show stripes. A phone never does. */
const inScreenColours = { colorInterpolationFilters: 'sRGB' };

/** Folds of wine-coloured velvet, behind the dialogue. */
export const DialogueBackground = memo(function DialogueBackground() {
  const id = useDrawingId('dialogue-velvet');
  const fill = (name: string) => `url(#${id}-${name})`;
  return (
    <View aria-hidden testID="dialogue-background" style={styles.scene}>
      <Svg width="100%" height="100%" viewBox="0 0 400 860" preserveAspectRatio="xMidYMid slice">
        <Defs>
          <LinearGradient id={`${id}-ground`} x1="0.42" y1="0" x2="0.58" y2="1">
            <Stop offset="0" stopColor="#180F14" />
            <Stop offset="0.55" stopColor="#1F1118" />
            <Stop offset="1" stopColor="#29111C" />
          </LinearGradient>
          <RadialGradient id={`${id}-halo`}>
            <Stop offset="0" stopColor="#77263D" stopOpacity={0.24} />
            <Stop offset="0.5" stopColor="#77263D" stopOpacity={0.1} />
            <Stop offset="1" stopColor="#77263D" stopOpacity={0} />
          </RadialGradient>
          <LinearGradient id={`${id}-left`} x1="60" y1="560" x2="-10" y2="790" gradientUnits="userSpaceOnUse">
            <Stop offset="0" stopColor="#8A3049" stopOpacity={0} />
            <Stop offset="0.3" stopColor="#7C2A43" stopOpacity={0.46} />
            <Stop offset="0.62" stopColor="#56192F" stopOpacity={0.24} />
            <Stop offset="1" stopColor="#3A1322" stopOpacity={0} />
          </LinearGradient>
          <LinearGradient
            id={`${id}-right`}
            x1="270"
            y1="560"
            x2="360"
            y2="860"
            gradientUnits="userSpaceOnUse"
          >
            <Stop offset="0" stopColor="#8A3049" stopOpacity={0} />
            <Stop offset="0.3" stopColor="#742640" stopOpacity={0.46} />
            <Stop offset="0.6" stopColor="#4F172B" stopOpacity={0.26} />
            <Stop offset="1" stopColor="#3A1322" stopOpacity={0} />
          </LinearGradient>
          <LinearGradient id={`${id}-sheen`}>
            <Stop offset="0" stopColor="#E3A3AF" stopOpacity={0} />
            <Stop offset="0.5" stopColor="#E3A3AF" stopOpacity={0.14} />
            <Stop offset="1" stopColor="#E3A3AF" stopOpacity={0} />
          </LinearGradient>
          <RadialGradient id={`${id}-shade`}>
            <Stop offset="0" stopColor="#120E12" stopOpacity={0.38} />
            <Stop offset="1" stopColor="#120E12" stopOpacity={0} />
          </RadialGradient>
          <Filter id={`${id}-soft`} x="-20%" y="-20%" width="140%" height="140%" {...inScreenColours}>
            <FeGaussianBlur stdDeviation={7} />
          </Filter>
          <Pattern
            id={`${id}-grain`}
            width={32}
            height={32}
            patternUnits="userSpaceOnUse"
            patternTransform="rotate(-17)"
          >
            <Path d={grain.dark} stroke="#050307" strokeWidth={0.26} strokeOpacity={0.18} />
            <Path d={grain.light} stroke="#C2929C" strokeWidth={0.18} strokeOpacity={0.09} />
          </Pattern>
        </Defs>
        <Rect width={400} height={860} fill={fill('ground')} />
        <Ellipse cx={-30} cy={690} rx={280} ry={330} fill={fill('halo')} />
        <Ellipse cx={430} cy={690} rx={280} ry={330} fill={fill('halo')} />
        <G filter={fill('soft')}>
          <Path
            d="M-40 470C-6 500 4 560 34 610C66 660 116 684 160 705C118 716 70 736 34 778C6 810 -16 830 -40 840Z"
            fill={fill('left')}
          />
          <Path
            d="M440 396C424 470 404 520 352 560C296 602 214 640 160 705C128 748 84 800 -40 856V900H440Z"
            fill={fill('right')}
          />
          <G stroke="#A15566" strokeOpacity={0.13} fill="none">
            <Path d="M-40 506C0 536 6 590 44 632C78 668 122 690 160 705" strokeWidth={16} />
            <Path d="M160 705C210 652 296 622 352 580C404 542 426 490 440 430" strokeWidth={17} />
          </G>
          <Ellipse cx={26} cy={716} rx={100} ry={4} transform="rotate(-30 26 716)" fill={fill('sheen')} />
          <Ellipse cx={292} cy={716} rx={200} ry={5} transform="rotate(-33 292 716)" fill={fill('sheen')} />
        </G>
        <Ellipse cx={200} cy={300} rx={300} ry={330} fill={fill('shade')} />
        <Rect width={400} height={860} fill={fill('grain')} />
      </Svg>
    </View>
  );
});

/** The pile of the velvet: short dashes strewn over a tile, the same in every drawing. */
const grain = { dark: strewDashes(126, 5), light: strewDashes(64, 11) };

function strewDashes(count: number, seed: number): string {
  let state = seed;
  const next = () => {
    state = (state * 16807) % 2147483647;
    return state / 2147483647;
  };
  const dash = () => {
    const [x, y, length, angle] = [next() * 32, next() * 32, 0.08 + next() * 0.26, next() * Math.PI];
    const [dx, dy] = [length * Math.cos(angle), length * Math.sin(angle)];
    return `M${x.toFixed(2)} ${y.toFixed(2)}l${dx.toFixed(2)} ${dy.toFixed(2)}`;
  };
  return Array.from({ length: count }, dash).join('');
}

const styles = StyleSheet.create({
  scene: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
});
