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
  /** Only an active deck moves. `lateSwipes` hands a swipe on another deck to the active one. */
  active: boolean;
  /** The card's text scrolls, and vertical drags are left to it. */
  scrollable?: boolean;
  canPrevious?: boolean;
  canNext?: boolean;
  /** When this changes, the cards come to rest, and a move that is under way is dropped. */
  contentKey?: string;
  commands?: Ref<DeckCommands>;
  /** The number of the front card, by which the stack is coloured. Without it, no stack shows under the front card. */
  stackIndex?: number;
  swipeEnabled?: boolean;
  /** The card follows the finger but always springs back. Only `commands.go` moves to another one. */
  dragOnly?: boolean;
  /** The neighbouring cards: their empty paper and, separately, their text, which fades in later. */
  next?: ReactNode;
  nextText?: ReactNode;
  previous?: ReactNode;
  previousText?: ReactNode;
  nextCount?: number;
  /** Colours of the next three cards. Missing ones come from the palette of `nextCategory` or `stackCategory`. */
  nextColors?: readonly (string | undefined)[];
  stackCategory?: string;
  nextCategory?: string;
  /** These three have no effect, because the cards before the front one aren't drawn as a stack. */
  previousCount?: number;
  previousColors?: readonly (string | undefined)[];
  previousCategory?: string;
  style?: StyleProp<ViewStyle>;
  /** Called when a finger or `commands.go` begins to move the card. */
  onDragStart?: () => void;
  /** Called when the card springs back, or when other content has taken its place. */
  onDragEnd?: () => void;
  /** Called when the card has moved out of sight. It stays there until there is another `contentKey`. */
  onNavigate?: (direction: CardDirection) => void;
};

/**
 * How far the animated view of the front card reaches above the card, where the mascot peeks out. A phone draws that
 * view as a texture, and cuts off whatever lies outside its bounds.
 */
const HEADROOM = 64;

/** Shows one card at a time, and moves to its neighbours by swipes. */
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
        // On a hidden page, the deck reports a width of 0. It keeps the last real one.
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
            // A prop and not a style: an animated view gives a browser its styles unchanged, and CSS has no `box-none`.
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
