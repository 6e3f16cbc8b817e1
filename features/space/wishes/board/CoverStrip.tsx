import { useRef } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import type { Wish } from '@/domain/records/wishes';
import type { Point } from '@/store/wishes/boardGeometry';
import { SOURCE_SIDE, SourceImage } from './SourceImage';

const GAP = 8;
const STEP = SOURCE_SIDE + GAP;

type Props = {
  wishes: Wish[];
  placedIds: string[];
  selectedId: string | null;
  onTouch: () => void;
  onTap: (wishId: string) => void;
  onDrag: (wishId: string, point: Point) => void;
  onDrop: (wishId: string, point: Point) => void;
  onCancel: () => void;
};

/** All covers in a row. `SourceImage` decides whether a finger on a cover scrolls the row or drags that cover. */
export function CoverStrip({
  wishes,
  placedIds,
  selectedId,
  onTouch,
  onTap,
  onDrag,
  onDrop,
  onCancel,
}: Props) {
  const list = useRef<FlatList<Wish>>(null);
  const offset = useRef(0);
  const offsetAtTouch = useRef(0);

  const startScroll = () => {
    offsetAtTouch.current = offset.current;
    onTouch();
  };
  const scroll = (dx: number) =>
    list.current?.scrollToOffset({ offset: Math.max(0, offsetAtTouch.current - dx), animated: false });

  return (
    <FlatList
      ref={list}
      horizontal
      scrollEnabled={false}
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        offset.current = nativeEvent.contentOffset.x;
      }}
      data={wishes}
      // The cover under the finger handles the whole gesture. So it must stay mounted, also when the finger pulls the
      // strip by the width of the window.
      windowSize={5}
      removeClippedSubviews={false}
      getItemLayout={(_, index) => ({ index, length: STEP, offset: STEP * index })}
      ItemSeparatorComponent={Gap}
      renderItem={({ item: wish }) => (
        <SourceImage
          wish={wish}
          placed={placedIds.includes(wish.id)}
          selected={wish.id === selectedId}
          onSelect={() => onTap(wish.id)}
          onAccessibleAdd={() => onTap(wish.id)}
          onDrag={(point) => onDrag(wish.id, point)}
          onDrop={(point) => onDrop(wish.id, point)}
          onCancel={onCancel}
          onScrollStart={startScroll}
          onScrollMove={scroll}
        />
      )}
      style={styles.strip}
    />
  );
}

function Gap() {
  return <View style={styles.gap} />;
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0, flexShrink: 0, height: SOURCE_SIDE },
  gap: { width: GAP },
});
