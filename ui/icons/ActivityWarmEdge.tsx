/*
 * Stretches a single rectangle over the card and fills it with a radial gradient centred on the
 * lower right corner.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Defs, RadialGradient, Rect, Stop } from 'react-native-svg';
import { useDrawingId } from './useDrawingId';

/** A red glow in the lower right corner of a card, like that of a fire behind it. */
export const ActivityWarmEdge = memo(function ActivityWarmEdge() {
  const heat = useDrawingId('activity-heat');
  // The radius is a share of the rectangle, so the glow ends 0.85 * 330 = 280.5 units to the left
  // of the corner and 0.85 * 495 = 420.75 above it, in the proportions of the card.
  return (
    <View aria-hidden testID="activity-warm-edge" style={styles.edge}>
      <Svg width="100%" height="100%" viewBox="0 0 330 495" preserveAspectRatio="none">
        <Defs>
          <RadialGradient id={heat} cx="1" cy="1" fx="1" fy="1" r="0.85">
            <Stop offset="0" stopColor="#C82C40" stopOpacity={0.4} />
            <Stop offset="0.35" stopColor="#B5263B" stopOpacity={0.26} />
            <Stop offset="0.7" stopColor="#822136" stopOpacity={0.08} />
            <Stop offset="1" stopColor="#822136" stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Rect width={330} height={495} fill={`url(#${heat})`} />
      </Svg>
    </View>
  );
});

/**
 * Inset by 1, the radius of 29 runs parallel to an outer corner of 30.
 */
const styles = StyleSheet.create({
  edge: { position: 'absolute', inset: 1, borderRadius: 29, overflow: 'hidden', pointerEvents: 'none' },
});
