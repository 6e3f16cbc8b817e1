import { type ReactElement, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { FlatList, useWindowDimensions } from 'react-native';
import type { TimelineDay } from '@/domain/space/moments';
import { underToolbar } from '@/features/space/page/usePageScroll';
import { useMainListScroll } from '@/host/tabs/mainListScroll';
import { useLatest } from '@/platform/running/useLatest';
import { usePageMargins } from '@/ui/viewport/usePageMargins';
import { DayGroup, RAIL_WIDTH } from './DayGroup';
import type { StorySetting } from './StoryCard';
import { createTimelineLayout } from './timelineLayout';
import { type Period, UNDATED } from './timelinePeriods';
import { createTimelineScroll } from './timelineScroll';

export type TimelineScroll = ReturnType<typeof createTimelineScroll>;

type Props = {
  ref: Ref<TimelineScroll>;
  days: TimelineDay[];
  stories: Omit<StorySetting, 'coverHeight'>;
  highlightedId?: string;
  empty: ReactElement;
  onAdd: () => void;
  onPeriod: (period: Period | undefined) => void;
};

/** The widest column of moments. In a wider one, only a strip of each photo would show. */
const WIDEST = 620;
/** On a phone a cover is nearly square. The line beside the moments takes `RAIL_WIDTH` of the column. */
const coverHeightOf = (column: number) => Math.min(440, Math.round(0.92 * (column - RAIL_WIDTH)));

/** How far even a single short day can be scrolled: the mascot, which may cover its buttons, then steps aside. */
const SHORTEST_WAY = 24;

/** The days, of which only those near the window are drawn. */
export function TimelineList({ ref, days, stories, highlightedId, empty, onAdd, onPeriod }: Props) {
  const { width } = useWindowDimensions();
  const { paddingLeft, paddingRight } = usePageMargins();
  const gutter = Math.max(paddingLeft, paddingRight, (width - WIDEST) / 2);
  const coverHeight = coverHeightOf(width - 2 * gutter);
  const [height, setHeight] = useState(0);

  const list = useRef<FlatList<TimelineDay>>(null);
  const [layout] = useState(() => createTimelineLayout(coverHeight));
  const around = useLatest(() => ({
    days,
    layout,
    onPeriod,
    scrollTo: (offset: number) => list.current?.scrollToOffset({ offset, animated: false }),
  }));
  const [scroll] = useState(() => createTimelineScroll(around));
  useImperativeHandle(ref, () => scroll, [scroll]);
  useEffect(() => scroll.stop, [scroll]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with other `days`, another month may be at the top
  useEffect(() => scroll.changed(), [scroll, days]);

  const reportScroll = useMainListScroll();
  const measure = (measured: number, momentId?: string) => {
    // In a hidden tab everything is reported with a height of 0.
    if (!measured) return;
    if (momentId) layout.measureMoment(momentId, measured);
    else layout.measureHeading(measured);
    scroll.changed();
  };
  const setting = { ...stories, coverHeight };
  const lastIndex = days.length - 1;
  return (
    <FlatList
      {...underToolbar}
      ref={list}
      testID="moments-timeline"
      data={days}
      keyExtractor={({ day = UNDATED, part = '' }) => `${day}${part && `:${part}`}`}
      renderItem={({ item, index }) => (
        <DayGroup
          group={item}
          setting={setting}
          highlightedId={highlightedId}
          onAdd={index === 0 ? onAdd : undefined}
          minHeight={index === lastIndex ? height + SHORTEST_WAY : undefined}
          onMeasure={measure}
        />
      )}
      ListEmptyComponent={empty}
      getItemLayout={layout.frame}
      initialNumToRender={2}
      maxToRenderPerBatch={3}
      windowSize={7}
      removeClippedSubviews={false}
      // Keeps what is on the screen in its place when days above turn out higher or lower than guessed.
      maintainVisibleContentPosition={KEEP_PLACE}
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={32}
      onScroll={(event) => {
        reportScroll(event);
        scroll.scrolled(event.nativeEvent.contentOffset.y);
      }}
      onScrollBeginDrag={scroll.dragged}
      onLayout={({ nativeEvent }) => nativeEvent.layout.height && setHeight(nativeEvent.layout.height)}
      contentContainerStyle={{ flexGrow: 1, paddingHorizontal: gutter, paddingTop: days.length > 0 ? 0 : 8 }}
    />
  );
}

const KEEP_PLACE = { minIndexForVisible: 0, autoscrollToTopThreshold: 32 };
