/*
 * Draws a card's paper from one colour, in three layers: the flat ground, a slanting sheen and a
 * repeated grain. The ink worked out for that colour chooses the sheen and colours the border.
 */
import { Image, StyleSheet, View } from 'react-native';
import { LinearGradient } from '@/platform/screen/gradient';
import { activityCardInk } from '@/ui/activity/cardPalettes';
import { STACK_RADIUS } from '@/ui/activity/cardStack';

const grain = require('@/assets/textures/activity-satin-grain.png');

/**
 * The middle colour repeats the first with an alpha of 0, so the tint fades out at 48% without
 * changing its hue.
 */
const sheens = {
  light: ['rgba(255,245,235,.13)', 'rgba(255,245,235,0)', 'rgba(35,13,30,.045)'],
  dark: ['rgba(255,220,225,.10)', 'rgba(255,220,225,0)', 'rgba(16,8,20,.10)'],
} as const;

/** The satin paper that cards are made of. It fills its parent. */
export function ActivityCardSurface({ color }: { color: string }) {
  const { light, edge } = activityCardInk(color);
  return (
    <View aria-hidden style={[styles.paper, { backgroundColor: color, borderColor: edge }]}>
      <LinearGradient
        colors={light ? sheens.light : sheens.dark}
        locations={[0, 0.48, 1]}
        start={{ x: 0.12, y: 0 }}
        end={{ x: 0.9, y: 1 }}
        style={StyleSheet.absoluteFill}
      />
      <Image source={grain} resizeMode="repeat" fadeDuration={0} style={styles.grain} />
    </View>
  );
}

/**
 * `overflow` cuts the sheen and the grain to the rounded corners.
 */
const styles = StyleSheet.create({
  paper: {
    ...StyleSheet.absoluteFill,
    borderRadius: STACK_RADIUS,
    borderWidth: 1,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  grain: { ...StyleSheet.absoluteFill, width: '100%', height: '100%', opacity: 0.33 },
});
