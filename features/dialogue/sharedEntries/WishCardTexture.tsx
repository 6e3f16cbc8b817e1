import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Defs, G, LinearGradient, Mask, Path, Rect, Stop } from 'react-native-svg';
import { useDrawingId } from '@/ui/icons/useDrawingId';

/** The outline of a heart in a square of 24 by 24. */
const HEART = 'M12 21L3.3 12.3A5.4 5.4 0 0 1 11 4.7L12 5.7L13 4.7A5.4 5.4 0 0 1 20.7 12.3Z';

/** For each heart: left, top, rotation in degrees, centre of the rotation (the same for x and y), scale. */
const hearts = [
  [97, 43, -18, 31, 2.58],
  [81, -10, 17, 16, 1.38],
  [121, 17, -8, 7, 0.58],
  [65, 63, 13, 11, 0.92],
  [70, 11, -25, 5, 0.42],
  [27, 29, -18, 14, 1.17],
  [19, 74, 10, 6, 0.5],
  [92, 37, 32, 7, 0.58],
  [49, -8, -10, 8, 0.71],
  [134, 4, 15, 4, 0.33],
  [56, 74, -8, 4, 0.38],
  [-27, -7, 18, 18, 1.5],
] as const;

/** Faint hearts along the right side of its parent, fading out towards the text. */
export const WishCardTexture = memo(function WishCardTexture() {
  const fade = useDrawingId('wish-fade');
  const mask = useDrawingId('wish-mask');
  return (
    <View aria-hidden style={styles.layer}>
      <Svg width="100%" height="100%" viewBox="0 0 146 90" preserveAspectRatio="xMaxYMid slice">
        <Defs>
          <LinearGradient id={fade} x1="0" y1="0" x2="1" y2="0">
            <Stop offset="0" stopColor="#FFF" stopOpacity={0} />
            <Stop offset="0.5" stopColor="#FFF" stopOpacity={0.6} />
            <Stop offset="1" stopColor="#FFF" stopOpacity={1} />
          </LinearGradient>
          <Mask id={mask} x={0} y={0} width={146} height={90} maskUnits="userSpaceOnUse">
            <Rect width={146} height={90} fill={`url(#${fade})`} />
          </Mask>
        </Defs>
        <G
          mask={`url(#${mask})`}
          opacity={0.15}
          fill="none"
          stroke="#E3B7C3"
          strokeLinecap="round"
          strokeLinejoin="round"
        >
          {hearts.map(([x, y, turn, centre, scale]) => (
            <Path
              key={x}
              d={HEART}
              strokeWidth={0.65 / scale}
              transform={`translate(${x} ${y}) rotate(${turn} ${centre} ${centre}) scale(${scale})`}
            />
          ))}
        </G>
      </Svg>
    </View>
  );
});

const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, right: 0, bottom: 0, width: 146, pointerEvents: 'none' },
});
