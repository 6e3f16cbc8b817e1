import { clamp } from '@/domain/base/numbers';

export type Point = { x: number; y: number };
export type Size = { width: number; height: number };
export type PhotoFrame = Point & Size & { radius: number };
/** Where a tapped thumbnail lies in the window. */
export type PhotoOrigin = Point & Size & { radius?: number };

/** With scale 1 the item just fits into the viewport. `x` and `y` tell how far it was moved from the middle. */
export type PhotoZoom = Point & { scale: number };
export const PHOTO_ZOOM_DEFAULT: PhotoZoom = { scale: 1, x: 0, y: 0 };

/** The zoom when the fingers came down, the middle between them, how far apart they were, and how many. */
export type PinchStart = { value: PhotoZoom; center: Point; distance: number; count: number };

const clampScale = (scale: number) => clamp(scale, 1, 5);

function fitted(viewport: Size, { width, height }: Size): Size {
  const factor = Math.min(viewport.width / Math.max(1, width), viewport.height / Math.max(1, height));
  return { width: width * factor, height: height * factor };
}

/**
 * Where a photo or drawing is when it begins to open (`from`), and when it is open (`to`). It grows from the tapped
 * thumbnail or, without one, from the middle of the screen, where it starts a little smaller than it ends.
 */
export function photoRevealFrames(
  viewport: Size,
  size: Size,
  origin?: PhotoOrigin | null,
): { from: PhotoFrame; to: PhotoFrame } {
  const whole = fitted(viewport, size);
  const centred = (share: number) => {
    const [width, height] = [whole.width * share, whole.height * share];
    return { x: (viewport.width - width) / 2, y: (viewport.height - height) / 2, width, height, radius: 0 };
  };
  const usable =
    origin &&
    [origin.x, origin.y, origin.width, origin.height].every(Number.isFinite) &&
    origin.width > 0 &&
    origin.height > 0;
  return {
    from: usable ? { ...origin, radius: Math.max(0, origin.radius || 0) } : centred(0.92),
    to: centred(1),
  };
}

/**
 * The nearest zoom that leaves no empty border beside an item that is larger than the viewport. Where the item is
 * smaller, it stays in the middle.
 */
export function clampPhotoZoom(zoom: PhotoZoom, viewport: Size, size = viewport): PhotoZoom {
  const scale = clampScale(zoom.scale);
  const whole = fitted(viewport, size);
  const within = (offset: number, side: keyof Size) => {
    const overflow = (whole[side] * scale - viewport[side]) / 2;
    return overflow > 0 ? clamp(offset, -overflow, overflow) : 0;
  };
  return { scale, x: within(zoom.x, 'width'), y: within(zoom.y, 'height') };
}

/** Scales the item so that what lay under `from` comes to lie under `to`. */
function carried(zoom: PhotoZoom, scale: number, from: Point, to: Point, viewport: Size): PhotoZoom {
  const growth = scale / zoom.scale;
  const along = (axis: keyof Point, middle: number) =>
    to[axis] - middle - (from[axis] - middle - zoom[axis]) * growth;
  return { scale, x: along('x', viewport.width / 2), y: along('y', viewport.height / 2) };
}

export function photoZoomAt(
  zoom: PhotoZoom,
  scale: number,
  point: Point,
  viewport: Size,
  size: Size,
): PhotoZoom {
  return clampPhotoZoom(carried(zoom, clampScale(scale), point, point, viewport), viewport, size);
}

export function startPhotoZoom(zoom: PhotoZoom, points: readonly Point[]): PinchStart {
  const [first = { x: 0, y: 0 }, second = first] = points;
  return {
    value: { ...zoom },
    center: { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 },
    distance: Math.hypot(second.x - first.x, second.y - first.y),
    count: points.length,
  };
}

/** Two fingers zoom the photo and move it, one finger only moves it. */
export function movePhotoZoom(
  start: PinchStart,
  points: readonly Point[],
  viewport: Size,
  size: Size,
): PhotoZoom {
  if (points.length === 0 || points.length !== start.count) return start.value;
  const { center, distance } = startPhotoZoom(start.value, points);
  const pinches = start.count > 1 && start.distance > 0;
  const scale = pinches ? clampScale((start.value.scale * distance) / start.distance) : start.value.scale;
  return clampPhotoZoom(carried(start.value, scale, start.center, center, viewport), viewport, size);
}

export function photoDragAxis(dx: number, dy: number): 'x' | 'y' | null {
  if (Math.max(Math.abs(dx), Math.abs(dy)) < 6) return null;
  return Math.abs(dx) > Math.abs(dy) ? 'x' : 'y';
}

/** In points per millisecond. */
const FLICK = 0.65;
/** How many times as far a swipe has to go along one axis as along the other. */
const BIAS = 1.15;

/** What a released drag means: it counts when it went far, or a little and fast. */
export function photoSwipeAction(
  dx: number,
  dy: number,
  vx: number,
  vy: number,
  width: number,
  height: number,
  index: number,
  count: number,
): 'close' | 'next' | 'previous' | null {
  const [across, along] = [Math.abs(dx), Math.abs(dy)];
  const closes = along >= clamp(0.16 * height, 80, 140) || (along > 32 && Math.abs(vy) > FLICK);
  if (along > BIAS * across && closes) return 'close';
  const turns = across >= clamp(0.2 * width, 55, 100) || (across > 24 && Math.abs(vx) > FLICK);
  if (across <= BIAS * along || !turns) return null;
  if (dx < 0) return index < count - 1 ? 'next' : null;
  return index > 0 ? 'previous' : null;
}
