import { type ReactNode, useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import Animated, { type SharedValue, useAnimatedReaction, useAnimatedStyle } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { tabStop } from '@/platform/input/keyControl';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { Pressable } from '@/ui/motion/Pressable';
import type { ModalMotion } from '@/ui/motion/useModalMotion';
import { C } from '@/ui/tokens';
import type { SheetGeometry } from './sheetGeometry';

type Props = {
  children: ReactNode;
  full: boolean;
  embedded: boolean;
  /** For a full screen that comes up from below, as those with activity cards do, and not from the side. */
  fromBelow: boolean;
  geometry: SheetGeometry;
  motion: ModalMotion;
  /** How high a bottom sheet is, and so how far it has to move when it comes or goes. */
  height: SharedValue<number>;
  onHeight: (height: number) => void;
  /** Drawn in the room that a bottom sheet leaves above itself: the notices. */
  above?: ReactNode;
  backdropLabel?: string;
  onBackdropPress: () => void;
};

/** The surface of a sheet. As it moves in, it darkens what lies behind it. */
export function SheetPanel(props: Props) {
  const { children, full, embedded, fromBelow, geometry, motion, height, onHeight, onBackdropPress } = props;
  const { progress } = motion;
  const window = useWindowDimensions();
  const still = full && embedded;

  const darkened = useAnimatedStyle(() => ({ opacity: still ? 1 : progress.get() }), [still, progress]);
  const moved = useAnimatedStyle(() => {
    const away = still ? 0 : 1 - progress.get();
    if (!full) return { transform: [{ translateY: away * height.get() }] };
    return {
      transform: [fromBelow ? { translateY: away * window.height } : { translateX: away * geometry.width }],
    };
  }, [still, progress, full, height, fromBelow, window.height, geometry.width]);

  return (
    <>
      {full ? (
        <Animated.View style={[styles.behind, { backgroundColor: C.paper }, darkened]} />
      ) : (
        <Pressable
          role="button"
          aria-label={props.backdropLabel ?? 'Закрыть окно'}
          {...tabStop(false)}
          onPress={onBackdropPress}
          style={StyleSheet.absoluteFill}
        >
          <Animated.View style={[styles.behind, { backgroundColor: 'rgba(9,6,9,.48)' }, darkened]} />
        </Pressable>
      )}
      {props.above}
      <Animated.View
        testID={full ? 'full-screen' : 'bottom-sheet'}
        onLayout={(event) => onHeight(event.nativeEvent.layout.height)}
        style={[
          {
            width: geometry.width,
            maxHeight: geometry.maxHeight,
            pointerEvents: motion.closing ? 'none' : 'auto',
          },
          full ? styles.screen : styles.sheet,
          moved,
        ]}
      >
        {!full && <SheetSurface progress={progress} />}
        {children}
      </Animated.View>
    </>
  );
}

/** How opaque the plain surface stays over the glass, so that a red button behind the sheet doesn't seem part of it. */
const VEIL = 0.7;

/** Glass once the sheet stands still. While it moves it is plain, since blurring in every frame would cost too much. */
function SheetSurface({ progress }: { progress: SharedValue<number> }) {
  const [rests, setRests] = useState(false);
  const reduced = useReducedMotion();
  useAnimatedReaction(
    () => progress.get() === 1,
    (now, before) => {
      if (now !== before) scheduleOnRN(setRests, now);
    },
    [progress],
  );
  return (
    <>
      {rests && <GlassLayer tone="sheet" />}
      <Animated.View
        style={[
          styles.plain,
          rests && { opacity: VEIL, transitionProperty: 'opacity', transitionDuration: reduced ? 0 : 220 },
        ]}
      />
    </>
  );
}

const styles = StyleSheet.create({
  behind: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  screen: { height: '100%', overflow: 'hidden', backgroundColor: C.paper },
  plain: { ...StyleSheet.absoluteFill, pointerEvents: 'none', backgroundColor: '#211920' },
  // An embedded sheet lies in the column of its parent, which may be narrower than `geometry.width`.
  sheet: {
    flexShrink: 1,
    maxWidth: '100%',
    overflow: 'hidden',
    borderTopLeftRadius: 32,
    borderTopRightRadius: 32,
  },
});
