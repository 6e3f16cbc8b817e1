import type { ReactNode, Ref } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import Animated from 'react-native-reanimated';
import { stackColor } from '@/ui/activity/cardPalettes';
import type { CardDirection } from './cardSwipe';
import { DeckLayer, useDeckPose } from './DeckLayer';
import { type DeckFrame, frontPose, returningPose } from './deckPoses';
import { FollowingCards } from './FollowingCards';
import { PortalNeighbour } from './PortalNeighbour';
import { type DeckCommands, useDeckMotion } from './useDeckMotion';

export type { DeckCommands };

type Props = {
  /** The face of the front card. */
  children: ReactNode;
  height: number;
  /** Fingers and commands move the deck only meanwhile. Where it shows without being active, forbid swipes as well. */
  active: boolean;
  /** The card's text scrolls, and vertical drags are left to it. */
  scrollable?: boolean;
  canPrevious?: boolean;
  canNext?: boolean;
  /** Every change of it puts the deck to rest, and drops a move that is under way. */
  contentKey?: string;
  commands?: Ref<DeckCommands>;
  /** The place of the front card among the colours. Without it there is no stack: neighbours grow out of the middle. */
  stackIndex?: number;
  swipeEnabled?: boolean;
  /** The card follows the finger, but only `go` moves on. */
  dragOnly?: boolean;
  /** The surfaces of the neighbours and, apart from them, their words. */
  next?: ReactNode;
  nextText?: ReactNode;
  previous?: ReactNode;
  previousText?: ReactNode;
  nextCount?: number;
  /** Colours of the next three cards. Missing ones come from the palette of `nextCategory` or `stackCategory`. */
  nextColors?: readonly (string | undefined)[];
  stackCategory?: string;
  nextCategory?: string;
  /** The cards that have been are not drawn as a stack, so these three change nothing. */
  previousCount?: number;
  previousColors?: readonly (string | undefined)[];
  previousCategory?: string;
  style?: StyleProp<ViewStyle>;
  /** A finger or `go` begins to move the card. */
  onDragStart?: () => void;
  /** The finger has let go of it, or it has left. */
  onDragEnd?: () => void;
  /** The card has left. It stays away until there is another `contentKey`. */
  onNavigate?: (direction: CardDirection) => void;
};

/** A phone cuts a moving texture off at its bounds, so it reaches this far above the card: the mascot peeks there. */
const HEADROOM = 64;

/** Deals one card at a time. */
export function ActivityDeck(props: Props) {
  const { children, height, active, stackIndex, next, nextText, previous, previousText } = props;
  const { scrollable = false, canPrevious = false, canNext = false, dragOnly = false } = props;
  const { swipeEnabled = true, contentKey, commands, onDragStart, onDragEnd, onNavigate, nextColors } = props;
  const stacked = stackIndex !== undefined;
  const { motion, gesture } = useDeckMotion(
    { stacked, scrollable, canPrevious, canNext, dragOnly, height },
    { active, swipeEnabled, contentKey, commands, onDragStart, onDragEnd, onNavigate },
  );

  const canReturn = stacked && canPrevious;
  const front = useDeckPose(motion, (frame) => {
    'worklet';
    return frontPose(frame, canReturn && frame.rear === -1);
  });
  const returning = (frame: DeckFrame) => {
    'worklet';
    return returningPose(frame, height);
  };

  const count = Math.max(0, props.nextCount ?? (canNext ? 3 : 0));
  const palette = props.nextCategory ?? props.stackCategory;
  return (
    <View
      testID="activity-deck"
      onLayout={({ nativeEvent: { layout } }) => {
        // A deck in a hidden page has no width.
        if (layout.width > 0) motion.width.set(layout.width);
      }}
      style={{ height }}
    >
      {stacked && (count > 0 || (canNext && next != null)) && (
        <FollowingCards
          motion={motion}
          count={count}
          colorAt={(place) => nextColors?.[place] ?? stackColor(stackIndex + place + 1, palette)}
          next={canNext && next}
          nextText={canNext && nextText}
        />
      )}
      {!stacked && canNext && <PortalNeighbour motion={motion} side={1} surface={next} text={nextText} />}
      {!stacked && canPrevious && (
        <PortalNeighbour motion={motion} side={-1} surface={previous} text={previousText} />
      )}
      <GestureDetector gesture={gesture} touchAction={scrollable ? 'pan-y' : 'none'}>
        <View collapsable={false} style={{ height }}>
          <Animated.View
            // As a style of an animated view it would reach a browser inline, where there is no such value.
            pointerEvents="box-none"
            renderToHardwareTextureAndroid={active}
            style={[styles.front, { transformOrigin: ['50%', HEADROOM + height / 2, 0] }, front]}
          >
            <View testID="activity-front-card" style={[{ height }, props.style]}>
              {children}
            </View>
          </Animated.View>
          {canReturn && (
            <DeckLayer motion={motion} pose={returning}>
              {previous}
              <View style={StyleSheet.absoluteFill}>{previousText}</View>
            </DeckLayer>
          )}
        </View>
      </GestureDetector>
    </View>
  );
}

const styles = StyleSheet.create({
  front: { ...StyleSheet.absoluteFill, top: -HEADROOM, paddingTop: HEADROOM },
});
