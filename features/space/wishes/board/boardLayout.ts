import type { Wish, WishBoardItem, WishBoardView } from '@/domain/records/wishes';
import { wishCover } from '@/domain/space/wishes';
import {
  BOARD_IMAGE_SIZE,
  boardWorldPoint,
  type Point,
  restoreBoardView,
} from '@/store/wishes/boardGeometry';

export type PlacedWish = { item: WishBoardItem; wish: Wish };

/** The covers on the board, the topmost last. */
export function placedWishes(board: WishBoardItem[], wishes: Wish[]): PlacedWish[] {
  const byId = new Map(wishes.map((wish) => [wish.id, wish]));
  return board.flatMap((item) => {
    const wish = byId.get(item.wishId);
    return wish && wishCover(wish) ? { item, wish } : [];
  });
}

/** The whole collage, made small enough for a square of this size and centred in it. */
export function wishBoardPreview(items: WishBoardItem[], size = 88) {
  const covers = items.map((item) => {
    const side = BOARD_IMAGE_SIZE * item.scale;
    const turn = (item.rotation * Math.PI) / 180;
    return { ...item, side, reach: (side * (Math.abs(Math.cos(turn)) + Math.abs(Math.sin(turn)))) / 2 };
  });
  const span = (axis: 'x' | 'y') => {
    const from = Math.min(...covers.map((cover) => cover[axis] - cover.reach));
    const to = Math.max(...covers.map((cover) => cover[axis] + cover.reach));
    return { length: to - from, middle: (from + to) / 2 };
  };
  const [across, down] = [span('x'), span('y')];
  const factor = size / Math.max(across.length, down.length);
  return covers.map(({ wishId, x, y, side, rotation }) => ({
    wishId,
    left: size / 2 + (x - across.middle - side / 2) * factor,
    top: size / 2 + (y - down.middle - side / 2) * factor,
    size: side * factor,
    rotation,
  }));
}

type CanvasSize = { side: number; height?: number };

/** The middle of the canvas, as shares of its width. The canvas is usually higher than wide, so `y` exceeds 0.5. */
function canvasMiddle({ side, height }: CanvasSize): Point {
  const width = side || 1;
  return { x: 0.5, y: (height || width) / (2 * width) };
}

export function visibleBoardCenter(canvas: CanvasSize, view: WishBoardView): Point {
  return boardWorldPoint(canvasMiddle(canvas), view);
}

/** How far apart covers lie that were placed by a tap: about half of their width. */
const APART = 0.18;
/** The golden angle in radians. With it, no two of these covers lie in the same direction from the first point. */
const TURN = 2.4;

/** The point, or the nearest one where the new cover doesn't hide another. */
export function freePoint(point: Point, placed: readonly Point[]): Point {
  for (let step = 0; ; step += 1) {
    const away = APART * Math.sqrt(step);
    const x = point.x + away * Math.cos(TURN * step);
    const y = point.y + away * Math.sin(TURN * step);
    if (!placed.some((other) => Math.hypot(other.x - x, other.y - y) < APART / 2)) return { x, y };
  }
}

/** The view that has this point of the board in the middle of the canvas, as far as the board can move. */
export function viewCentredOn(point: Point, canvas: CanvasSize, scale: number): WishBoardView {
  const x = -(point.x - 0.5) * scale;
  const y = canvasMiddle(canvas).y - 0.5 - (point.y - 0.5) * scale;
  return restoreBoardView({ x, y, scale });
}
