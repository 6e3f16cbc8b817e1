import { useEffect, useLayoutEffect, useState } from 'react';
import { cancelAnimation, makeMutable, type SharedValue, withTiming } from 'react-native-reanimated';
import { useLatest } from '@/platform/running/useLatest';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation, timed } from '@/ui/motion/motion';
import { createAlbumTouches } from './albumTouches';
import type { Size } from './photoGeometry';

type Situation = {
  index: number;
  count: number;
  viewport: Size;
  onTurn: (index: number) => void;
  onClose: () => void;
};

export type Album = ReturnType<typeof createAlbum>;
export type AlbumValues = Album['values'];

const durations = { backdrop: 180, reveal: 220, turn: 180, reset: 160, zoom: 160, controls: 60, close: 180 };

/** All that moves in the photo viewer. Touches set its values directly, so that following a finger needs no render. */
export function useAlbum(situation: Situation): Album {
  const reduced = useReducedMotion();
  const latest = useLatest(() => ({ ...situation, reduced }));
  const [album] = useState(() => createAlbum(situation.index, reduced, latest));
  const { index, viewport } = situation;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `rest` is also needed when the phone has been turned
  useLayoutEffect(() => album.rest(index), [album, index, viewport.width, viewport.height]);
  useEffect(() => album.stop, [album]);
  return album;
}

function createAlbum(firstIndex: number, still: boolean, latest: () => Situation & { reduced: boolean }) {
  const values = {
    /** The index of the page at which the strip stands, with a fraction between two pages. */
    place: makeMutable(firstIndex),
    /** How far the strip is pulled down. */
    pull: makeMutable(0),
    zoomX: makeMutable(0),
    zoomY: makeMutable(0),
    scale: makeMutable(1),
    reveal: makeMutable(still ? 1 : 0),
    backdrop: makeMutable(still ? 1 : 0),
    controls: makeMutable(1),
    opacity: makeMutable(1),
  };
  const sizes = new Map<number, Size>();
  const awaited = new Map<SharedValue<number>, () => void>();
  const opening = { shown: false, ready: false, started: still, revealing: !still };

  /**
   * Moves a value to `end` and then calls `done`. If `send` moves the value elsewhere before that, `done` isn't called.
   */
  function send(value: SharedValue<number>, end: number, duration = 0, done?: () => void) {
    awaited.get(value)?.();
    awaited.delete(value);
    if (duration === 0 || latest().reduced) {
      value.set(end);
      done?.();
    } else if (done) awaited.set(value, screenAnimation(value, end, duration, done));
    else value.set(withTiming(end, timed(duration)));
  }

  function revealWhenDue() {
    if (!opening.shown || !opening.ready || opening.started) return;
    opening.started = true;
    send(values.reveal, 1, durations.reveal, () => {
      opening.revealing = false;
    });
  }

  const touches = createAlbumTouches({
    read() {
      const { index, count, viewport } = latest();
      return { index, count, viewport, size: sizes.get(index) ?? viewport, revealing: opening.revealing };
    },
    drag(dx, dy) {
      const { index, viewport } = latest();
      send(values.place, index - dx / viewport.width);
      send(values.pull, dy);
    },
    reset() {
      send(values.place, latest().index, durations.reset);
      send(values.pull, 0, durations.reset);
    },
    applyZoom({ x, y, scale }, done) {
      const duration = done ? durations.zoom : 0;
      send(values.zoomX, x, duration);
      send(values.zoomY, y, duration);
      send(values.scale, scale, duration, done);
    },
    turn: (index) => send(values.place, index, durations.turn, () => latest().onTurn(index)),
    leave(direction) {
      opening.started = true;
      const close = () => latest().onClose();
      send(values.controls, 0, durations.controls);
      if (direction === 0) send(values.opacity, 0, durations.close, close);
      else send(values.pull, direction * latest().viewport.height, durations.close, close);
    },
  });

  return {
    values,
    touches,
    /** Called when the viewer's window has come onto the screen. */
    shown() {
      opening.shown = true;
      send(values.backdrop, 1, durations.backdrop);
      revealWhenDue();
    },
    /** Called when the shown page has loaded its picture, or can't. The opening animation waits for it and `shown`. */
    ready() {
      opening.ready = true;
      revealWhenDue();
    },
    measured: (index: number, size: Size) => void sizes.set(index, size),
    rest(index: number) {
      if (!touches.rest()) return;
      send(values.place, index);
      send(values.pull, 0);
    },
    stop() {
      for (const cancel of awaited.values()) cancel();
      for (const value of Object.values(values)) cancelAnimation(value);
    },
  };
}
