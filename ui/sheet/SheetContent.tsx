import { type ReactNode, type RefObject, useEffect, useMemo } from 'react';
import { type ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { type ComposedGesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, {
  type AnimatedRef,
  type SharedValue,
  useAnimatedScrollHandler,
} from 'react-native-reanimated';
import { takeDownwardTouches } from '@/platform/input/sheetTouches';
import { STACK_BODY_INSET } from '@/ui/activity/cardStack';
import { fadingEdges } from '@/ui/glass/fadingEdges';
import { GlassContent } from '@/ui/glass/GlassContent';
import { useRoomForControls, useRoomForKeyboard } from '@/ui/keyboard/useRoomForControls';
import { useAfterFirst } from '@/ui/motion/useAfterFirst';
import { BAND_FADE } from './SheetBand';
import type { SheetGeometry } from './sheetGeometry';
import type { SheetCards } from './useSheetCards';

/** What the header and the band cover of the content. */
export type Covered = { top: number; bottom: number };

type Props = {
  children?: ReactNode | ((covered: Covered) => ReactNode);
  full: boolean;
  scroll: boolean;
  geometry: SheetGeometry;
  headerHeight: number;
  headerFloats: boolean;
  /** The height of the controls at the bottom of the sheet (`SheetBand`), or null if there are none. */
  bandHeight: number | null;
  footerFade: number;
  cards: SheetCards | null;
  contentStyle: StyleProp<ViewStyle>;
  contentView: RefObject<View | null>;
  scrollView: AnimatedRef<ScrollView>;
  scrollOffset: SharedValue<number>;
  drag: ComposedGesture;
  onContentSizeChange: () => void;
};

/** The content of a sheet. A function as `children` gets the whole area, and has to do any scrolling itself. */
export function SheetContent(props: Props) {
  const { children, full, scroll, contentStyle, contentView, cards } = props;
  const fills = full ? styles.filling : styles.shrinking;
  if (typeof children === 'function') {
    const covered = { top: props.headerHeight, bottom: props.bandHeight ?? 0 };
    return (
      <GlassContent ref={contentView} style={styles.filling}>
        <Drawn draw={children} {...covered} />
      </GlassContent>
    );
  }
  if (scroll) {
    return (
      <GlassContent
        ref={contentView}
        onLayout={cards ? (event) => cards.setContentHeight(event.nativeEvent.layout.height) : undefined}
        style={[fills, cards?.articleOpen && styles.clipped]}
      >
        <Scrolling {...props}>{children}</Scrolling>
      </GlassContent>
    );
  }
  const { paddingTop: _, ...padding } = contentPadding(props);
  return <View style={[fills, padding, contentStyle]}>{children}</View>;
}

/** Memoized, so that the content isn't rendered again whenever the sheet around it is. */
function Drawn({ draw, top, bottom }: Covered & { draw: (covered: Covered) => ReactNode }) {
  return useMemo(() => draw({ top, bottom }), [draw, top, bottom]);
}

function Scrolling({ children, ...props }: Omit<Props, 'children'> & { children: ReactNode }) {
  const { full, cards, scrollView, scrollOffset, drag, contentStyle } = props;
  // A full screen moves in at once, and gets its content a frame later. A bottom sheet needs its content from the
  // start, since the content decides how high the sheet is.
  const drawn = useAfterFirst(!full || cards !== null);
  const onScroll = useAnimatedScrollHandler((event) => {
    scrollOffset.set(event.contentOffset.y);
  });
  useEffect(() => {
    if (!full && scrollView.current) return takeDownwardTouches(scrollView.current);
  }, [full, scrollView]);

  // Cards lie between header and band. Those that are too long fade out above the band, and don't scroll under it.
  const cut = cards && !cards.fitting && !cards.articleOpen ? foot : null;
  const floating = (full && !cards && props.bandHeight) || 0;
  const aboveBand = useRoomForControls(
    floating,
    floating && BAND_FADE + props.footerFade,
    props.geometry.maxHeight - props.headerHeight,
  );
  const aboveKeyboard = useRoomForKeyboard(Boolean(cards?.articleOpen));
  // A `paddingTop` from the owner of the sheet is added to the height that the header covers, and doesn't replace it.
  const { paddingTop: own } = StyleSheet.flatten(contentStyle) ?? {};
  const belowHeader = props.headerFloats &&
    typeof own === 'number' && { paddingTop: props.headerHeight + own };
  const content = (
    <Animated.ScrollView
      fadingEdgeLength={cut?.fadingEdgeLength}
      ref={scrollView}
      scrollEnabled={!cards?.fitting}
      bounces={!cards?.fitting}
      removeClippedSubviews={cards?.articleOpen}
      overScrollMode={full ? 'auto' : 'never'}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={onScroll}
      onContentSizeChange={props.onContentSizeChange}
      style={[cards?.fitting && styles.unclipped, cut?.style, cards?.articleOpen ? aboveKeyboard : aboveBand]}
      contentContainerStyle={[
        contentPadding(props),
        cards && styles.cards,
        cards?.fitting && styles.centred,
        cut && styles.pastFade,
        contentStyle,
        belowHeader,
      ]}
    >
      {drawn && children}
    </Animated.ScrollView>
  );
  return full ? content : <GestureDetector gesture={drag}>{content}</GestureDetector>;
}

function contentPadding(props: Omit<Props, 'children'>) {
  const { geometry, headerHeight, headerFloats, bandHeight, footerFade, cards } = props;
  if (!cards) {
    return {
      paddingHorizontal: geometry.contentSides,
      paddingTop: headerFloats ? headerHeight + 8 : 0,
      paddingBottom: geometry.contentBottom + (bandHeight === null ? 0 : bandHeight + footerFade),
    };
  }
  if (!cards.articleOpen) return { paddingHorizontal: 20, paddingVertical: STACK_BODY_INSET };
  return {
    paddingHorizontal: 32,
    paddingTop: headerHeight + 16,
    paddingBottom: bandHeight === null ? geometry.bandBottom + 16 : bandHeight + 24,
  };
}

const FADE = 24;
const foot = fadingEdges(FADE);

const styles = StyleSheet.create({
  pastFade: { paddingBottom: FADE },
  filling: { flex: 1, minHeight: 0 },
  shrinking: { flexShrink: 1, minHeight: 0 },
  clipped: { overflow: 'hidden' },
  unclipped: { overflow: 'visible' },
  cards: { flexGrow: 1, overflow: 'visible' },
  centred: { justifyContent: 'center' },
});
