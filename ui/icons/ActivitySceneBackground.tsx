/*
 * Draws a dark gradient and over it two large ellipses, whose radial gradients fade to nothing at
 * the rim, so that they show as glows without an outline. The drawing keeps its proportions and
 * covers the whole parent, which cuts off whatever sticks out.
 */
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import Svg, { Defs, Ellipse, RadialGradient, Stop } from 'react-native-svg';
import { LinearGradient } from '@/platform/screen/gradient';
import { useDrawingId } from './useDrawingId';

/** The colour of the scene along its lower edge. */
export const SCENE_FOOT = '#1B111A';

/** A dark plum room, behind the cards of an activity. */
export const ActivitySceneBackground = memo(function ActivitySceneBackground() {
  // The two gradients and the fills of the ellipses build the same names from this id. A suffix
  // changed in one place only would leave its ellipse without a gradient.
  const id = useDrawingId('activity-scene');
  return (
    <LinearGradient
      aria-hidden
      testID="activity-scene-background"
      colors={['#1D101B', '#130F15', '#191019']}
      locations={[0, 0.5, 1]}
      style={styles.scene}
    >
      <Svg width="100%" height="100%" viewBox="0 0 400 860" preserveAspectRatio="xMidYMid slice">
        <Defs>
          <RadialGradient id={`${id}-plum`}>
            <Stop offset="0" stopColor="#84344F" stopOpacity={0.23} />
            <Stop offset="1" stopColor="#84344F" stopOpacity={0} />
          </RadialGradient>
          <RadialGradient id={`${id}-amber`}>
            <Stop offset="0" stopColor="#633049" stopOpacity={0.12} />
            <Stop offset="1" stopColor="#633049" stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Ellipse cx={10} cy={240} rx={310} ry={400} fill={`url(#${id}-plum)`} />
        <Ellipse cx={380} cy={720} rx={340} ry={450} fill={`url(#${id}-amber)`} />
      </Svg>
    </LinearGradient>
  );
});

/**
 * Without a `zIndex`, the scene lies behind only what its parent renders after it.
 */
const styles = StyleSheet.create({
  scene: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
});
