import type { ReactNode, RefObject } from 'react';
import { StyleSheet, View } from 'react-native';
import { type SharedValue, useAnimatedStyle } from 'react-native-reanimated';
import { ScrollChrome } from '@/ui/glass/ScrollChrome';
import { scrollEdgeHeight } from '@/ui/glass/scrollEdges';
import type { IconName } from '@/ui/icons/Icon';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';
import { GROWTH } from '@/ui/tokens';
import type { SheetGeometry } from './sheetGeometry';
import type { Grip } from './useSheetDrag';

export type SheetHeaderProps = {
  /** A text is drawn as a heading, an element as it is. */
  title?: ReactNode;
  headerRight?: ReactNode;
  headerBottom?: ReactNode;
  /** The controls beside the title leave it no room, so it doesn't grow with the phone's font setting. */
  crowdedHeader?: boolean;
  /** The size of the close button, which only a full screen has. */
  headerButtonSize?: number;
  closeIcon?: IconName;
  /** Hides the title and the controls. A bottom sheet keeps its handle. */
  hideHeader?: boolean;
};

type Props = SheetHeaderProps & {
  full: boolean;
  geometry: SheetGeometry;
  height: number;
  /**
   * Given where the header floats over scrolling content: that content, and how far it is scrolled. With `appears`, the
   * shade behind the header shows only once the content is scrolled.
   */
  over: { content: RefObject<View | null>; offset: SharedValue<number>; appears: boolean } | null;
  grip: Grip;
  onClose: () => void;
};

export function SheetHeader(props: Props) {
  const { title, headerRight, headerBottom, hideHeader, full, geometry, height, over, grip } = props;
  const written = title == null || typeof title === 'string';
  // With three controls beside it, the title has only some 75 points on the smallest phones.
  const size = props.crowdedHeader && geometry.width < 360 ? 16 : 23;
  const offset = over?.appears ? over.offset : null;
  const shade = useAnimatedStyle(
    () => ({ opacity: offset ? Math.min(1, Math.max(0, offset.get() / 32)) : 1 }),
    [offset],
  );

  const row = (
    <View
      onLayout={({ nativeEvent: { layout } }) => {
        grip.height.set(layout.y + (written ? layout.height : 0));
      }}
      style={[
        styles.row,
        full ? styles.screenRow : styles.sheetRow,
        { paddingHorizontal: geometry.headerSides },
      ]}
    >
      {full && (
        <CircleButton
          icon={props.closeIcon ?? 'arrow-left'}
          label="Закрыть"
          size={props.headerButtonSize}
          background="transparent"
          onPress={props.onClose}
        />
      )}
      {written ? (
        <Txt
          role="heading"
          size={full ? size : 25}
          weight="serif"
          maxFontSizeMultiplier={props.crowdedHeader ? 1 : GROWTH.heading}
          onLayout={({ nativeEvent: { layout } }) => {
            grip.width.set(layout.x + layout.width);
          }}
          style={styles.title}
        >
          {title || 'Маленький момент для вас'}
        </Txt>
      ) : (
        title
      )}
      {headerRight}
    </View>
  );
  return (
    <ScrollChrome
      enabled={over !== null}
      height={scrollEdgeHeight(height)}
      solid={height - 12}
      blurTarget={over?.content}
      testID="detail-top-blur"
      backdropTestID={offset ? 'activity-top-shade' : undefined}
      backdropStyle={shade}
    >
      {!full && <View style={styles.handle} />}
      {!hideHeader && row}
      {!hideHeader && headerBottom}
    </ScrollChrome>
  );
}

const styles = StyleSheet.create({
  handle: {
    alignSelf: 'center',
    width: 36,
    height: 4,
    borderRadius: 2,
    marginTop: 10,
    marginBottom: 20,
    backgroundColor: '#9A858C',
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, flexShrink: 0 },
  screenRow: { paddingTop: 10, paddingBottom: 8 },
  sheetRow: { paddingBottom: 18 },
  title: { flex: 1 },
});
