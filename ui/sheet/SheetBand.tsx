/*
 * Draws the bottom controls of a sheet: notices, then the registered buttons, then the footer,
 * stacked in one measured column. The column's own height sets the smallest and the steady height
 * of the band, while the band's full laid-out height goes out through `onHeight`. The buttons come
 * from the `actions` store, which `BandActions` alone subscribes to, so a changed button redraws
 * that row and not the sheet.
 */
import { type ReactNode, type RefObject, useContext, useState, useSyncExternalStore } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { ActivityMediaActive } from '@/ui/activity/activityContexts';
import { EdgeShade } from '@/ui/glass/EdgeShade';
import { ScrollEdge } from '@/ui/glass/ScrollEdge';
import { scrollEdgeHeight } from '@/ui/glass/scrollEdges';
import { SCENE_FOOT } from '@/ui/icons/ActivitySceneBackground';
import { KeyboardBand } from '@/ui/keyboard/KeyboardBand';
import type { SheetGeometry } from './sheetGeometry';
import type { Actions } from './useActionRegistry';
import type { SheetCards } from './useSheetCards';

type Props = {
  geometry: SheetGeometry;
  height: number;
  onHeight: (height: number) => void;
  /**
   * Null for a sheet without activity cards. Then the band floats over the content, with the edge
   * blur and shade behind it.
   */
  cards: SheetCards | null;
  scene: boolean;
  /** The content that fades out above the band. */
  content: RefObject<View | null>;
  footerFade: number;
  notices: ReactNode;
  actions: Actions;
  footer: ReactNode;
};

/** The height above the band in which the content fades out. */
export const BAND_FADE = 28;

/** The controls at the bottom of a sheet, and above the keyboard while it is open. */
export function SheetBand(props: Props) {
  const { geometry, height, onHeight, cards, scene, content, footerFade, notices, actions, footer } = props;
  // Holds 56 until the first layout reports the real height, without the band's own padding.
  const [columnHeight, setColumnHeight] = useState(56);
  // The 8 matches `paddingTop` of the band. With `bandBottom` 16, a column of 56 needs 80, so a
  // `responseBand` of 244 wins; a column of 230 needs 254 and makes the band grow.
  const steadyHeight = cards?.steady
    ? Math.max(cards.responseBand, columnHeight + 8 + geometry.bandBottom)
    : undefined;
  return (
    <KeyboardBand
      testID="activity-bottom-controls"
      closedBottom={geometry.bandBottom}
      height={steadyHeight}
      minimumHeight={columnHeight + 24}
      overlayKeyboard={cards !== null}
      onLayout={(event) => onHeight(event.nativeEvent.layout.height)}
      style={[
        styles.band,
        (!cards || cards.articleOpen || cards.steady) && styles.floating,
        { paddingHorizontal: cards ? 24 : geometry.contentSides },
      ]}
    >
      {(!cards || cards.articleOpen) && (
        <>
          <ScrollEdge edge="bottom" height={scrollEdgeHeight(height) + footerFade} blurTarget={content} />
          <EdgeShade edge="bottom" solid={height} fade={BAND_FADE} ground={scene ? SCENE_FOOT : undefined} />
        </>
      )}
      <View onLayout={(event) => setColumnHeight(event.nativeEvent.layout.height)}>
        {notices}
        <BandActions actions={actions} aboveFooter={footer != null} />
        {footer != null && <View testID="activity-bottom-navigation">{footer}</View>}
      </View>
    </KeyboardBand>
  );
}

type ActionsProps = { actions: Actions; aboveFooter: boolean };

function BandActions({ actions, aboveFooter }: ActionsProps) {
  // `get` hands out the array held in the store. Building a new one on each call would make React
  // render without end.
  const list = useSyncExternalStore(actions.subscribe, actions.get);
  const isCurrent = useContext(ActivityMediaActive);
  // With large letters the buttons need more width: each takes a row of its own where they no longer fit side by side.
  const { fontScale } = useWindowDimensions();
  // A font scale of 1.3 asks for 130 points, one below 1 still for 100. `wholeRow` comes later in
  // the style list, so its basis of 100% replaces this `auto`.
  const beside = { minWidth: 100 * Math.max(1, fontScale), flexBasis: 'auto' } as const;
  if (list.length === 0) return null;
  // Waiting buttons stay mounted but hidden. If all of them wait, the row is hidden too, or its
  // padding above the footer would leave a gap.
  const shown = list.some(({ waits }) => !waits);
  return (
    <View
      testID="activity-bottom-actions"
      style={[styles.actions, aboveFooter && styles.aboveFooter, !shown && styles.waiting]}
    >
      {list.map(({ id, node, fullWidth, waits = false }) => (
        <View
          key={id}
          aria-hidden={waits}
          style={[styles.action, beside, fullWidth && styles.wholeRow, waits && styles.waiting]}
        >
          <ActivityMediaActive value={isCurrent && !waits}>{node}</ActivityMediaActive>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  band: { zIndex: 3, paddingTop: 8, justifyContent: 'flex-end' },
  floating: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  aboveFooter: { paddingBottom: 12 },
  waiting: { display: 'none' },
  action: { flexGrow: 1, maxWidth: '100%' },
  wholeRow: { flexBasis: '100%' },
});
