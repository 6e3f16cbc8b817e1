import {
  movePhotoZoom,
  PHOTO_ZOOM_DEFAULT,
  type PhotoZoom,
  type PinchStart,
  type Point,
  photoDragAxis,
  photoSwipeAction,
  photoZoomAt,
  type Size,
  startPhotoZoom,
} from './photoGeometry';

/** What `createAlbumTouches` reads and moves: the pages of the photo viewer, and the zoom of the shown one. */
export type AlbumSurface = {
  read(): { index: number; count: number; viewport: Size; size: Size; revealing: boolean };
  /** Moves the strip of pages with the finger, without an animation. */
  drag(dx: number, dy: number): void;
  /** The strip glides back to its place. */
  reset(): void;
  /** With `done` the zoom is animated, and otherwise it changes at once. */
  applyZoom(zoom: PhotoZoom, done?: () => void): void;
  /** Slides to a page and makes it the shown one. Touches are ignored until `useAlbum` has called `rest` after that. */
  turn(index: number): void;
  /** Slides out upwards (-1) or downwards (1), or fades (0), and closes. */
  leave(direction: number): void;
};

type Gesture = {
  start: Point;
  /** Whether the gesture moves the zoomed item, and not the strip of pages. */
  image: boolean;
  moved: boolean;
  zoom: PinchStart;
  axis: 'x' | 'y' | null;
  /** Where the finger was in its last moments, the oldest place first. */
  trail: (Point & { at: number })[];
};

const TAP_TRAVEL = 6;
const DOUBLE_TAP = { within: 300, distance: 30, scale: 2.5 };
/**
 * In milliseconds. The speed of a finger that lets go is measured over this last moment. So a finger that has stopped
 * before doesn't flick the page away.
 */
const TRAIL = 100;

const apart = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

/** Decides what touches mean in the photo viewer. Times are in milliseconds. */
export function createAlbumTouches(surface: AlbumSurface) {
  let zoom = PHOTO_ZOOM_DEFAULT;
  let gesture: Gesture | null = null;
  let lastTap: (Point & { at: number }) | null = null;
  /** Whether an animation is moving the strip or the zoom. Touches change nothing until it has ended. */
  let busy = false;
  let closing = false;

  const free = () => !busy && !closing && !surface.read().revealing;
  const zoomed = () => zoom.scale > 1.01;

  function setZoom(next: PhotoZoom) {
    zoom = next;
    surface.applyZoom(zoom);
  }

  /** Begins a new `gesture` from where the fingers are now, whenever one comes down or lifts. */
  function rebase(points: readonly Point[], at: number, moved = gesture?.moved ?? false) {
    const [start] = points;
    if (!start || !free()) return;
    const pinched = points.length > 1;
    const image = pinched || zoomed() || Boolean(gesture?.image);
    if (image) surface.drag(0, 0);
    const trail = [{ ...start, at }];
    gesture = {
      start,
      image,
      moved: moved || pinched,
      zoom: startPhotoZoom(zoom, points),
      axis: null,
      trail,
    };
  }

  function move(direction: 'next' | 'previous') {
    const { index, count } = surface.read();
    const target = index + (direction === 'next' ? 1 : -1);
    if (!free() || zoomed() || target < 0 || target >= count) return;
    busy = true;
    gesture = null;
    surface.turn(target);
  }

  function close(direction: number) {
    if (closing) return;
    closing = true;
    gesture = null;
    surface.leave(direction);
  }

  function tap(point: Point, at: number) {
    const first = lastTap;
    lastTap = { ...point, at };
    if (!first || at - first.at >= DOUBLE_TAP.within || apart(first, point) >= DOUBLE_TAP.distance) return;
    lastTap = null;
    const { viewport, size } = surface.read();
    zoom = photoZoomAt(zoom, zoomed() ? 1 : DOUBLE_TAP.scale, point, viewport, size);
    busy = true;
    surface.applyZoom(zoom, () => {
      busy = false;
    });
  }

  function swipe({ start, axis, trail }: Gesture, end: Point, at: number) {
    const since = trail.find((sample) => at - sample.at <= TRAIL);
    const speed = (along: keyof Point) =>
      since && at > since.at ? (end[along] - since[along]) / (at - since.at) : 0;
    const dx = axis === 'x' ? end.x - start.x : 0;
    const dy = axis === 'y' ? end.y - start.y : 0;
    const { viewport, index, count } = surface.read();
    const action = photoSwipeAction(
      dx,
      dy,
      speed('x'),
      speed('y'),
      viewport.width,
      viewport.height,
      index,
      count,
    );
    if (action === 'close') close(Math.sign(dy));
    else if (action) move(action);
    else surface.reset();
  }

  return {
    move,
    dismiss: () => close(0),

    /** A finger has come down, or one of several has left. */
    touch: (points: readonly Point[], at: number) => rebase(points, at),

    follow(points: readonly Point[], at: number) {
      const [point] = points;
      if (!point) return;
      // A finger that came down during an animation has no gesture yet. Its gesture begins when it moves, and counts as
      // moved (`true`), so that letting go is no tap.
      if (gesture?.zoom.count !== points.length) return rebase(points, at, true);
      const { viewport, size, index, count } = surface.read();
      if (apart(point, gesture.start) > TAP_TRAVEL) gesture.moved = true;
      if (gesture.image) return setZoom(movePhotoZoom(gesture.zoom, points, viewport, size));

      const [dx, dy] = [point.x - gesture.start.x, point.y - gesture.start.y];
      gesture.axis ??= photoDragAxis(dx, dy);
      gesture.trail = [...gesture.trail.filter((sample) => at - sample.at <= TRAIL), { ...point, at }];
      const pastTheEnd = dx > 0 ? index === 0 : index === count - 1;
      surface.drag(gesture.axis === 'x' ? dx * (pastTheEnd ? 0.25 : 1) : 0, gesture.axis === 'y' ? dy : 0);
    },

    /** The last finger has left. */
    release(point: Point, at: number) {
      const ended = gesture;
      gesture = null;
      if (!ended) return;
      if (!ended.moved) {
        surface.reset();
        return tap(point, at);
      }
      lastTap = null;
      if (!ended.image) swipe(ended, point, at);
    },

    /** The system has taken the touch away. */
    cancel() {
      if (gesture) surface.reset();
      gesture = null;
    },

    /** Zooms around the middle of the screen, for a mouse wheel. */
    zoomBy(factor: number) {
      const { viewport, size } = surface.read();
      const middle = { x: viewport.width / 2, y: viewport.height / 2 };
      if (free() && !gesture) setZoom(photoZoomAt(zoom, zoom.scale * factor, middle, viewport, size));
    },

    /**
     * Ends gestures and zoom, because another page shows or the viewport has changed. False when the album is closing
     * and has to be left as it is.
     */
    rest(): boolean {
      if (closing) return false;
      gesture = null;
      lastTap = null;
      busy = false;
      setZoom(PHOTO_ZOOM_DEFAULT);
      return true;
    },
  };
}
