/*
 * Draws the mascot's spark, crystal and light as vector shapes, each filled with a gradient that
 * it defines itself and refers to by an id. The spark and the crystal take their size in numbers,
 * while the light fills its parent.
 */
import Svg, { Circle, Defs, LinearGradient, Path, RadialGradient, Rect, Stop } from 'react-native-svg';
import { useDrawingId } from '@/ui/icons/useDrawingId';

export function Spark({ size, ice = false }: { size: number; ice?: boolean }) {
  // In a browser `url(#...)` is looked up in the whole page, so drawings that shared an id would
  // take the gradient of the first.
  const glow = useDrawingId('series-spark');
  const light = ice ? '#C4F1FF' : '#FFD49A';
  return (
    <Svg width={size} height={size} viewBox="0 0 32 32">
      <Defs>
        <RadialGradient id={glow}>
          <Stop offset="0" stopColor={light} stopOpacity={0.65} />
          <Stop offset="1" stopColor={light} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Circle cx={16} cy={16} r={16} fill={`url(#${glow})`} />
      <Path
        d="M16 2L19.5 12.5L30 16L19.5 19.5L16 30L12.5 19.5L2 16L12.5 12.5Z"
        fill={ice ? '#E7FBFF' : '#FFF1C6'}
      />
      <Path d="M16 8L18 14L24 16L18 18L16 24L14 18L8 16L14 14Z" fill="#FFFFFF" />
    </Svg>
  );
}

/**
 * The outline keeps its proportions of 16 to 38: a box of 16 by 39 leaves a narrow margin instead
 * of stretching it. The gradient runs from corner to corner, and its stops at 0.32 and 0.38 are so
 * close that they look like an edge between two faces.
 */
export function Crystal({ width, height }: { width: number; height: number }) {
  const face = useDrawingId('series-crystal');
  return (
    <Svg width={width} height={height} viewBox="0 0 16 38">
      <Defs>
        <LinearGradient id={face} x1="0" y1="0" x2="1" y2="1">
          <Stop offset="0" stopColor="#E8FCFF" stopOpacity={0.7} />
          <Stop offset="0.32" stopColor="#629FC1" stopOpacity={0.3} />
          <Stop offset="0.38" stopColor="#D3FAFF" stopOpacity={0.8} />
          <Stop offset="1" stopColor="#C0F2FF" stopOpacity={0.45} />
        </LinearGradient>
      </Defs>
      <Path d="M6.4 0L16 9.5L13.3 29.6L6.7 38L0 25.5L2.4 7.6Z" fill={`url(#${face})`} />
      <Path
        d="M6.4 0L8 20L6.7 38M0 25.5L8 20L16 9.5"
        fill="none"
        stroke="#E7FAFF"
        strokeOpacity={0.35}
        strokeWidth={0.6}
      />
    </Svg>
  );
}

type GlowProps = {
  color: string;
  /** The opacity of the light in its centre, and half-way to its rim. */
  strength: readonly [number, number];
  /** The canvas, which is stretched over the parent, and the round light on it. */
  canvas: { width: number; height: number; cx: number; cy: number; r: number };
};

/**
 * `preserveAspectRatio="none"` stretches the canvas to the parent, so a round light becomes an
 * oval in a parent of other proportions. `light` is what remains of the canvas, `cx`, `cy` and
 * `r`, and `userSpaceOnUse` makes these count in canvas units instead of fractions of the
 * rectangle.
 */
export function Glow({ color, strength, canvas: { width, height, ...light } }: GlowProps) {
  const glow = useDrawingId('series-glow');
  return (
    <Svg width="100%" height="100%" viewBox={`0 0 ${width} ${height}`} preserveAspectRatio="none">
      <Defs>
        <RadialGradient id={glow} {...light} gradientUnits="userSpaceOnUse">
          <Stop offset="0" stopColor={color} stopOpacity={strength[0]} />
          <Stop offset="0.5" stopColor={color} stopOpacity={strength[1]} />
          <Stop offset="1" stopColor={color} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Rect width={width} height={height} fill={`url(#${glow})`} />
    </Svg>
  );
}
