import { useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { Wish, WishBoardItem, WishBoardView } from '@/domain/records/wishes';
import { WishImage } from '@/features/space/wishes/WishImage';
import { grabbable } from '@/platform/input/ownTouches';
import { useLatest } from '@/platform/running/useLatest';
import { measureOnScreen } from '@/platform/screen/screenPlace';
import type { WishBoardAction } from '@/store/actions';
import {
  type BoardFrame,
  type BoardViewGesture,
  boardDropPoint,
  moveBoardViewGesture,
  type Point,
  restoreBoardView,
  startBoardViewGesture,
} from '@/store/wishes/boardGeometry';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { BoardImage } from './BoardImage';
import { freePoint, type PlacedWish, viewCentredOn, visibleBoardCenter } from './boardLayout';
import { CoverStrip } from './CoverStrip';
import { useBoardGesture } from './useBoardGesture';

const DRAGGED_SIDE = 76;
/**
 * The widest board, as a share of the window's height, but at least `NARROWEST`. The collage grows with the width of
 * the board, and on a wide and low screen only its top would show.
 */
const WIDTH_TO_WINDOW = 0.6;
const NARROWEST = 300;

type Props = {
  /** All wishes that have a cover. */
  covered: Wish[];
  placed: PlacedWish[];
  savedView: WishBoardView;
  selectedId: string | null;
  onSelect: (wishId: string | null) => void;
  onAddWish: () => void;
  dispatch: (action: WishBoardAction) => void;
};

/** The canvas, the strip of covers below it, and the cover that is being dragged from the strip to the canvas. */
export function BoardTable({ covered, placed, savedView, selectedId, onSelect, onAddWish, dispatch }: Props) {
  const window = useWindowDimensions();
  const widest = Math.max(NARROWEST, WIDTH_TO_WINDOW * window.height);
  const [size, setSize] = useState({ side: Math.min(window.width, widest) - 36, height: 0 });
  const [dragged, setDragged] = useState<{ wishId: string; point: Point } | null>(null);

  // `frame` is where the canvas is on the screen. `DraggedCover` is placed relative to it, but is a child of
  // `styles.body`, the view around the canvas. So both views have to begin at the same point.
  const canvas = useRef<View>(null);
  const [frame, setFrame] = useState<BoardFrame>({ x: 0, y: 0, side: 0 });
  // Measures where the canvas is on the screen. Called at every touch as well, since the first layout is measured while
  // the sheet is still sliding in.
  const measure = () =>
    canvas.current &&
    measureOnScreen(canvas.current, (x, y, side, height) => setFrame({ x, y, side, height }));
  const select = (wishId: string | null) => {
    measure();
    onSelect(wishId);
  };

  const saveView = (next: WishBoardView) => dispatch({ type: 'WISH_BOARD_VIEW', view: next });
  const {
    shown: view,
    show: showView,
    surface,
    handlers,
  } = useBoardGesture<WishBoardView, BoardViewGesture>(savedView, {
    start: startBoardViewGesture,
    move: (gesture, touches) => moveBoardViewGesture(gesture, touches, frame),
    zoom: (from, factor) =>
      viewCentredOn(
        visibleBoardCenter(size, from),
        size,
        restoreBoardView({ scale: from.scale * factor }).scale,
      ),
    onGrant: () => select(null),
    onCommit: saveView,
  });

  const place = (wishId: string, point: Point) => {
    dispatch({ type: 'WISH_BOARD_PLACE', wishId, ...point });
    onSelect(wishId);
  };
  const focus = (item: WishBoardItem) => {
    const centred = viewCentredOn(item, size, view.scale);
    onSelect(item.wishId);
    showView(centred);
    saveView(centred);
  };
  // `tap` and `drop` stay the same functions while the view moves, so that the strip isn't drawn with every frame.
  const tap = useLatest((wishId: string) => {
    const there = placed.find(({ item }) => item.wishId === wishId);
    if (there) focus(there.item);
    else {
      const taken = placed.map(({ item }) => item);
      place(wishId, freePoint(visibleBoardCenter(size, view), taken));
    }
  });
  const drop = useLatest((wishId: string, point: Point) => {
    const onBoard = boardDropPoint(point, frame, view);
    if (onBoard) place(wishId, onBoard);
    setDragged(null);
  });

  const draggedWish = dragged && covered.find(({ id }) => id === dragged.wishId);
  return (
    <View style={[styles.body, { maxWidth: widest }]}>
      <View
        ref={canvas}
        onLayout={({ nativeEvent: { layout } }) => {
          setSize({ side: layout.width, height: layout.height });
          measure();
        }}
        style={styles.canvas}
      >
        <View
          ref={surface}
          {...handlers}
          accessible
          role="img"
          aria-label="Доска. Перемещай и меняй масштаб жестами по свободному фону."
          style={[StyleSheet.absoluteFill, grabbable]}
        />
        {placed.length === 0 && (
          <View style={styles.blank}>
            <Icon name="layout" size={32} color={C.muted} />
            <Txt color={C.muted} style={styles.centred}>
              {covered.length > 0
                ? 'Нажми на фото внизу или перетащи его сюда.'
                : 'Здесь сложится картина из ваших желаний.'}
            </Txt>
          </View>
        )}
        {placed.map(({ item, wish }, index) => (
          <BoardImage
            key={wish.id}
            item={item}
            wish={wish}
            side={size.side}
            view={view}
            bounds={frame}
            selected={wish.id === selectedId}
            zIndex={wish.id === selectedId ? placed.length : index}
            onSelect={() => select(wish.id)}
            onCommit={({ wishId, ...patch }) => dispatch({ type: 'WISH_BOARD_UPDATE', wishId, patch })}
          />
        ))}
      </View>

      {covered.length > 0 ? (
        <CoverStrip
          wishes={covered}
          placedIds={placed.map(({ wish }) => wish.id)}
          selectedId={selectedId}
          onTouch={measure}
          onTap={tap}
          onDrag={(wishId, point) => setDragged({ wishId, point })}
          onDrop={drop}
          onCancel={() => setDragged(null)}
        />
      ) : (
        <View style={styles.empty}>
          <Txt color={C.muted} style={styles.centred}>
            Пока нет желаний с фото
          </Txt>
          <Button title="Добавить желание" onPress={onAddWish} />
        </View>
      )}

      {dragged && draggedWish && (
        <DraggedCover wish={draggedWish} x={dragged.point.x - frame.x} y={dragged.point.y - frame.y} />
      )}
    </View>
  );
}

function DraggedCover({ wish, x, y }: { wish: Wish } & Point) {
  return (
    <View style={[styles.dragged, { transform: [{ translateX: x }, { translateY: y }] }]}>
      <WishImage wish={wish} />
    </View>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1, alignSelf: 'center', width: '100%', gap: 14 },
  canvas: { flex: 1, minHeight: 100, overflow: 'hidden', borderRadius: 22, backgroundColor: C.card },
  blank: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: 24,
    pointerEvents: 'none',
  },
  empty: { gap: 12 },
  centred: { textAlign: 'center' },
  dragged: {
    position: 'absolute',
    left: -DRAGGED_SIDE / 2,
    top: -DRAGGED_SIDE / 2,
    zIndex: 1,
    width: DRAGGED_SIDE,
    height: DRAGGED_SIDE,
    overflow: 'hidden',
    borderRadius: 12,
    borderWidth: 2,
    borderColor: C.orange,
    pointerEvents: 'none',
  },
});
