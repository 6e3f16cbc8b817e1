import { fieldsOf } from '@/domain/base/shapes';
import type { WishBoardItem, WishBoardView } from '@/domain/records/wishes';

/**
 * Where covers (the pictures of wishes) lie on the wish board, and how touches move them. The board is a square, as
 * wide as its frame on the screen. Touches and the place of the frame are in the screen's own units. In all other
 * points, 1 is the width of the frame.
 */

export type Point = { x: number; y: number };

/** A cover's side at scale 1. */
export const BOARD_IMAGE_SIZE = 0.36;
export const BOARD_MIN_SCALE = 0.5;
export const BOARD_MAX_SCALE = 3;
export const BOARD_MIN_ZOOM = 0.5;
export const BOARD_MAX_ZOOM = 4;
export const BOARD_DEFAULT_VIEW: WishBoardView = { x: 0, y: 0, scale: 1 };

type Placement = Omit<WishBoardItem, 'wishId'>;

/** `value`, limited to the range, or `before` if `value` isn't a number. Adding 0 turns -0 into 0, as JSON does. */
function within(value: unknown, min: number, max: number, before: number): number {
  return Number.isFinite(value) ? Math.min(max, Math.max(min, Number(value))) + 0 : before;
}

/** Turns an angle into one from -180 up to 180. If it is in that range already, it comes back exactly as it was. */
function wrapAngle(degrees: number): number {
  if (degrees >= -180 && degrees < 180) return degrees;
  return ((((degrees + 180) % 360) + 360) % 360) - 180;
}

/** Where a new cover is put, by its number: in three rows of three, then again from the first place. */
export function boardPlacement(index: number): Placement {
  return {
    x: 0.18 + (index % 3) * 0.32,
    y: 0.18 + (Math.floor(index / 3) % 3) * 0.32,
    scale: 0.9,
    rotation: 0,
  };
}

/** The item with those values of the patch that are numbers. */
export function boardTransform(item: WishBoardItem, patch: unknown): WishBoardItem {
  const { x, y, scale, rotation } = fieldsOf(patch);
  return {
    ...item,
    x: within(x, -8, 9, item.x),
    y: within(y, -8, 9, item.y),
    scale: within(scale, BOARD_MIN_SCALE, BOARD_MAX_SCALE, item.scale),
    rotation: wrapAngle(within(rotation, -1_000_000, 1_000_000, item.rotation || 0)),
  };
}

export function restoreBoardView(value: unknown): WishBoardView {
  const { x, y, scale } = fieldsOf(value);
  return {
    x: within(x, -3, 3, 0),
    y: within(y, -3, 3, 0),
    scale: within(scale, BOARD_MIN_ZOOM, BOARD_MAX_ZOOM, 1),
  };
}

// --- Converting places on the board to places on the screen, and back

export function boardScreenPoint(point: Point, view: WishBoardView): Point {
  return {
    x: 0.5 + view.x + (point.x - 0.5) * view.scale,
    y: 0.5 + view.y + (point.y - 0.5) * view.scale,
  };
}

export function boardWorldPoint(point: Point, view: WishBoardView): Point {
  return {
    x: 0.5 + (point.x - 0.5 - view.x) / view.scale,
    y: 0.5 + (point.y - 0.5 - view.y) / view.scale,
  };
}

/** The part of the screen in which the board shows. It may be higher than wide. */
export type BoardFrame = Point & { side: number; height?: number };

/** Where on the board a cover lands that is let go at a point of the screen. Null outside the frame. */
export function boardDropPoint(point: Point, frame: BoardFrame, view: WishBoardView): Point | null {
  const { side, height = side } = frame;
  const x = point.x - frame.x;
  const y = point.y - frame.y;
  const inside = side > 0 && x >= 0 && x <= side && y >= 0 && y <= height;
  return inside ? boardWorldPoint({ x: x / side, y: y / side }, view) : null;
}

// --- Gestures. Each move is calculated from the first touch, so that rounding errors don't add up

type Touches = {
  center: Point;
  distance: number;
  /** Degrees. */
  angle: number;
  pinching: boolean;
};

export type BoardGesture = Touches & { item: WishBoardItem };
export type BoardViewGesture = Touches & { view: WishBoardView };

function readTouches(touches: Point[]): Touches {
  const [a = { x: 0, y: 0 }, b = a] = touches;
  return {
    center: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 },
    distance: Math.hypot(b.x - a.x, b.y - a.y),
    angle: (Math.atan2(b.y - a.y, b.x - a.x) * 180) / Math.PI,
    pinching: touches.length > 1,
  };
}

/** How many times further apart two fingers are than at the start. */
function spread(start: Touches, now: Touches): number {
  return start.pinching && now.pinching && start.distance > 0 ? now.distance / start.distance : 1;
}

export function startBoardGesture(item: WishBoardItem, touches: Point[]): BoardGesture {
  return { ...readTouches(touches), item };
}

/**
 * Moves, turns and resizes a cover, so that the point of it that was between the fingers at the start stays between
 * them. `origin` is the upper left corner of the frame on the screen.
 */
export function moveBoardGesture(
  start: BoardGesture,
  touches: Point[],
  side: number,
  view: WishBoardView = BOARD_DEFAULT_VIEW,
  origin: Point = { x: 0, y: 0 },
): WishBoardItem {
  const { item } = start;
  if (!side || touches.length === 0) return item;
  const now = readTouches(touches);
  const scale = within(item.scale * spread(start, now), BOARD_MIN_SCALE, BOARD_MAX_SCALE, item.scale);
  const turn = start.pinching && now.pinching ? wrapAngle(now.angle - start.angle) : 0;

  const place = boardScreenPoint(item, view);
  const grabbed = {
    x: start.center.x - origin.x - place.x * side,
    y: start.center.y - origin.y - place.y * side,
  };
  const growth = scale / item.scale;
  const cos = Math.cos((turn * Math.PI) / 180) * growth;
  const sin = Math.sin((turn * Math.PI) / 180) * growth;
  const center = boardWorldPoint(
    {
      x: (now.center.x - origin.x - (grabbed.x * cos - grabbed.y * sin)) / side,
      y: (now.center.y - origin.y - (grabbed.x * sin + grabbed.y * cos)) / side,
    },
    view,
  );
  return boardTransform(item, { ...center, scale, rotation: item.rotation + turn });
}

export function startBoardViewGesture(view: WishBoardView, touches: Point[]): BoardViewGesture {
  return { ...readTouches(touches), view };
}

/** One finger moves the board, two enlarge it as well. It never turns. */
export function moveBoardViewGesture(
  start: BoardViewGesture,
  touches: Point[],
  frame: BoardFrame,
): WishBoardView {
  const { view } = start;
  const { side } = frame;
  if (!side || touches.length === 0) return view;
  const now = readTouches(touches);
  const scale = within(view.scale * spread(start, now), BOARD_MIN_ZOOM, BOARD_MAX_ZOOM, view.scale);
  const onScreen = ({ x, y }: Point): Point => ({ x: (x - frame.x) / side, y: (y - frame.y) / side });
  const held = boardWorldPoint(onScreen(start.center), view);
  const center = onScreen(now.center);
  return restoreBoardView({
    x: center.x - 0.5 - (held.x - 0.5) * scale,
    y: center.y - 0.5 - (held.y - 0.5) * scale,
    scale,
  });
}
