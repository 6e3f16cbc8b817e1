import {
  createContext,
  startTransition,
  useContext,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { type CellRendererProps, FlatList, View } from 'react-native';
import { FIRST_ROWS, type InvertedListProps, NEAR_NEWEST, ROW_BATCH } from './invertedListTypes';

/** Where the rows lie that are drawn, by id. */
type Frames = Map<string, { y: number; height: number }>;
const DrawnFrames = createContext<Frames | null>(null);

/** In points. Every message takes more height than this, so it tells how many rows fill the screen at most. */
const LOWEST_ROW = 32;

const idOf = ({ id }: { id: string }) => id;
const steady = { minIndexForVisible: 0 };
const following = { ...steady, autoscrollToTopThreshold: NEAR_NEWEST };

/** A long list that begins at the bottom, is drawn lazily and keeps the rows in view where they are. */
export function InvertedList<Row extends { id: string }>({ ref, ...props }: InvertedListProps<Row>) {
  const { rows, renderRow, padding, onScroll, onViewport, onContent, onDrag } = props;
  const list = useRef<FlatList<Row>>(null);
  const [frames] = useState<Frames>(() => new Map());
  const [viewport, setViewport] = useState(0);

  // Callers scroll to an offset. Near the newest end, `scrollToIndex` would miss its row.
  useImperativeHandle(ref, () => ({
    scrollToOffset: (offset, animated) => list.current?.scrollToOffset({ offset, animated }),
    topOf(index) {
      const frame = frames.get(rows[index]?.id ?? '');
      if (frame) return { offset: frame.y + frame.height, exact: true };
      const heights = [...frames.values()].reduce((sum, { height }) => sum + height, 0);
      return { offset: padding.bottom + (heights / Math.max(1, frames.size)) * (index + 1), exact: false };
    },
  }));

  return (
    <DrawnFrames value={frames}>
      <FlatList
        inverted
        ref={list}
        testID={props.testID}
        data={rows}
        keyExtractor={idOf}
        renderItem={({ item, index }) => renderRow(item, index)}
        CellRendererComponent={Cell}
        ListHeaderComponent={props.footer}
        ListEmptyComponent={props.empty}
        // So many rows stay drawn in any case, enough to fill the screen. The list may leave out others until it is
        // scrolled.
        initialNumToRender={Math.max(FIRST_ROWS, Math.ceil(viewport / LOWEST_ROW))}
        maxToRenderPerBatch={ROW_BATCH}
        updateCellsBatchingPeriod={32}
        windowSize={props.windowSize}
        removeClippedSubviews={false}
        maintainVisibleContentPosition={props.follows ? following : steady}
        automaticallyAdjustContentInsets={false}
        automaticallyAdjustKeyboardInsets={false}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        scrollEventThrottle={16}
        // An inverted list is turned upside down, so that top and bottom change places.
        contentContainerStyle={{
          flexGrow: 1,
          paddingTop: padding.bottom,
          paddingBottom: padding.top,
          paddingHorizontal: padding.sides,
        }}
        onScroll={({ nativeEvent: { contentOffset, layoutMeasurement, contentSize } }) =>
          onScroll({
            offset: contentOffset.y,
            viewport: layoutMeasurement.height,
            content: contentSize.height,
          })
        }
        onLayout={({ nativeEvent: { layout } }) => {
          startTransition(() => setViewport(layout.height));
          onViewport(layout.height);
        }}
        onContentSizeChange={(_width, height) => onContent(height)}
        onScrollBeginDrag={() => onDrag(true)}
      />
    </DrawnFrames>
  );
}

function Cell({ cellKey, style, onLayout, children }: CellRendererProps<unknown>) {
  const frames = useContext(DrawnFrames);
  useEffect(() => () => void frames?.delete(cellKey), [frames, cellKey]);
  return (
    <View
      style={style}
      onLayout={(event) => {
        frames?.set(cellKey, event.nativeEvent.layout);
        onLayout?.(event);
      }}
    >
      {children}
    </View>
  );
}
