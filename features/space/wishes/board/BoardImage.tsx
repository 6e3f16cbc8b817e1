/*
 * Draws one wish's cover as a square on the board and turns touches, zooming and accessibility
 * actions into a changed `WishBoardItem`. `useBoardGesture` supplies `shown`, the item as it looks
 * at the moment, and the size, position and spoken value are all computed from that rather than
 * from `item`. The changes made by zooming and by the named steps go through `boardTransform`,
 * while finger moves go through `moveBoardGesture`. Results leave through `onCommit`, and this
 * component stores nothing itself.
 */
import { StyleSheet, View } from 'react-native';
import type { Wish, WishBoardItem, WishBoardView } from '@/domain/records/wishes';
import { WishImage } from '@/features/space/wishes/WishImage';
import { movedBySteps } from '@/platform/input/keyControl';
import { grabbable } from '@/platform/input/ownTouches';
import {
  BOARD_IMAGE_SIZE,
  BOARD_MAX_SCALE,
  BOARD_MIN_SCALE,
  type BoardFrame,
  type BoardGesture,
  boardScreenPoint,
  boardTransform,
  moveBoardGesture,
  startBoardGesture,
} from '@/store/wishes/boardGeometry';
import { C } from '@/ui/tokens';
import { useBoardGesture } from './useBoardGesture';

type Props = {
  item: WishBoardItem;
  wish: Wish;
  /** The width of the whole board, not of this picture. */
  side: number;
  view: WishBoardView;
  bounds: BoardFrame;
  selected: boolean;
  zIndex: number;
  onSelect: () => void;
  onCommit: (item: WishBoardItem) => void;
};

/**
 * One step multiplies the scale, so an enlargement and a reduction cancel out: 1 becomes 1.2, and
 * 1.2 / 1.2 is 1 again. That holds as long as no limit cuts a step short.
 */
const STEP = 1.2;

const enlarged = (item: WishBoardItem, factor: number) =>
  boardTransform(item, { scale: item.scale * factor });

/**
 * The distances are in the board's own coordinates, not in pixels. `boardScreenPoint` and `side`
 * convert them only for drawing.
 */
const moved = (item: WishBoardItem, x: number, y: number) =>
  boardTransform(item, { x: item.x + x, y: item.y + y });
const turned = (item: WishBoardItem, degrees: number) =>
  boardTransform(item, { rotation: item.rotation + degrees });

/** What a screen reader offers in place of the fingers' gestures, by name. */
const steps: Record<string, { label: string; take: (item: WishBoardItem) => WishBoardItem }> = {
  increment: { label: 'Увеличить', take: (item) => enlarged(item, STEP) },
  decrement: { label: 'Уменьшить', take: (item) => enlarged(item, 1 / STEP) },
  left: { label: 'Сдвинуть влево', take: (item) => moved(item, -0.1, 0) },
  right: { label: 'Сдвинуть вправо', take: (item) => moved(item, 0.1, 0) },
  up: { label: 'Сдвинуть вверх', take: (item) => moved(item, 0, -0.1) },
  down: { label: 'Сдвинуть вниз', take: (item) => moved(item, 0, 0.1) },
  turnLeft: { label: 'Повернуть влево', take: (item) => turned(item, -15) },
  turnRight: { label: 'Повернуть вправо', take: (item) => turned(item, 15) },
};
/**
 * Holds just names and labels. The function of a step is looked up in `steps` by the same name
 * when the action is performed, so a new entry there is enough to offer it.
 */
const actions = Object.entries(steps).map(([name, { label }]) => ({ name, label }));

/** A cover on the board. One finger moves it, two also size and turn it. */
export function BoardImage({ item, wish, side, view, bounds, selected, zIndex, onSelect, onCommit }: Props) {
  const { shown, surface, handlers } = useBoardGesture<WishBoardItem, BoardGesture>(item, {
    start: startBoardGesture,
    // The board's width, view and frame are passed along because touches arrive in screen points,
    // while the item is kept in board coordinates.
    move: (gesture, touches) => moveBoardGesture(gesture, touches, side, view, bounds),
    zoom: enlarged,
    onGrant: onSelect,
    onCommit,
  });

  // The cover's own scale and the zoom of the board multiply: 1.5 on a board zoomed to 2 gives
  // three times the basic size.
  const width = side * BOARD_IMAGE_SIZE * shown.scale * view.scale;
  const centre = boardScreenPoint(shown, view);
  // `centre` is the middle of the cover, but the view is placed by its top left corner, hence the
  // half width. With a side of 300, a centre of 0.5 and a width of 100, the cover begins at 150 -
  // 50 = 100. Both axes use `side`, since heights are measured in board widths too. The rotation
  // comes last, so that it doesn't tilt the direction of the shifts.
  const transform = [
    { translateX: centre.x * side - width / 2 },
    { translateY: centre.y * side - width / 2 },
    { rotate: `${shown.rotation}deg` },
  ];
  // Leaves out the zoom of the board, so the spoken value changes only with the cover itself.
  const percent = Math.round(100 * shown.scale);
  return (
    <View
      ref={surface}
      {...handlers}
      accessible
      role="slider"
      aria-label={`Изображение: ${wish.title}`}
      accessibilityHint="Перемести одним пальцем. Двумя меняй размер и поворачивай."
      aria-valuemin={100 * BOARD_MIN_SCALE}
      aria-valuemax={100 * BOARD_MAX_SCALE}
      aria-valuenow={percent}
      aria-valuetext={`${percent}%`}
      {...movedBySteps(actions, (name) => {
        // Selects first, as a touch does through `onGrant`. A name that isn't in `steps` commits
        // the item unchanged.
        onSelect();
        onCommit(steps[name]?.take(shown) ?? shown);
      })}
      style={[
        styles.cover,
        grabbable,
        selected && styles.selected,
        { width, height: width, zIndex, transform },
      ]}
    >
      <WishImage wish={wish} style={styles.picture} />
    </View>
  );
}

const styles = StyleSheet.create({
  cover: {
    position: 'absolute',
    left: 0,
    top: 0,
    overflow: 'hidden',
    borderRadius: 12,
    borderWidth: 2,
    borderColor: 'transparent',
  },
  selected: { borderColor: C.orange },
  picture: { flex: 1, borderRadius: 10, pointerEvents: 'none' },
});
