import { useEffect, useRef, useState } from 'react';
import type { GestureResponderEvent, View, ViewProps } from 'react-native';
import { sameContent } from '@/domain/base/sameContent';
import { watchWheelZoom } from '@/platform/input/wheelZoom';
import { useLatest } from '@/platform/running/useLatest';
import type { Point } from '@/store/wishes/boardGeometry';
import { keepsTouches, touchPoints } from './touches';

/** In ms. A mouse wheel is never released, so its zooming counts as finished after such a pause. */
const WHEEL_REST = 200;

type Ways<Value, Gesture> = {
  start(value: Value, touches: Point[]): Gesture;
  move(gesture: Gesture, touches: Point[]): Value;
  /** Zooms by the mouse wheel, which a computer has in place of two fingers. */
  zoom(value: Value, factor: number): Value;
  onGrant(): void;
  onCommit(value: Value): void;
};

/**
 * Moves a cover, or the whole view, with the fingers. While it moves, its place is kept here: the store gets it once,
 * at the release, and never from a gesture that the system cancels.
 */
export function useBoardGesture<Value, Gesture extends { pinching: boolean }>(
  stored: Value,
  ways: Ways<Value, Gesture>,
) {
  const [copy, setCopy] = useState({ of: stored, value: stored });
  // Compared by content, since every reply of the server brings new records.
  if (!sameContent(copy.of, stored)) setCopy({ of: stored, value: stored });
  const shown = copy.value;
  const show = (value: Value) => setCopy({ of: stored, value });

  // A ref, since several touch events may come before the next render.
  const held = useRef<{ value: Value; gesture?: Gesture } | null>(null);
  const wheelTimer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const rebase = (event: GestureResponderEvent) => {
    const value = held.current?.value ?? shown;
    held.current = { value, gesture: ways.start(value, touchPoints(event)) };
  };
  const release = useLatest(() => {
    const value = held.current?.value ?? shown;
    held.current = null;
    ways.onCommit(value);
  });
  const wheel = useLatest((factor: number) => {
    if (held.current?.gesture) return;
    held.current = { value: ways.zoom(held.current?.value ?? shown, factor) };
    show(held.current.value);
    clearTimeout(wheelTimer.current);
    wheelTimer.current = setTimeout(release, WHEEL_REST);
  });
  const surface = useRef<View>(null);
  useEffect(() => {
    if (surface.current) return watchWheelZoom(surface.current, wheel);
  }, [wheel]);

  const handlers: ViewProps = {
    ...keepsTouches,
    onResponderGrant(event) {
      clearTimeout(wheelTimer.current);
      ways.onGrant();
      rebase(event);
      // Returning true keeps the phone's own scroll views from taking over the touch.
      return true;
    },
    onResponderStart: rebase,
    onResponderEnd(event) {
      if (event.nativeEvent.touches.length > 0) rebase(event);
    },
    onResponderMove(event) {
      const touches = touchPoints(event);
      const gesture = held.current?.gesture;
      if (!gesture || gesture.pinching !== touches.length > 1) return rebase(event);
      held.current = { gesture, value: ways.move(gesture, touches) };
      show(held.current.value);
    },
    onResponderRelease: release,
    onResponderTerminate() {
      held.current = null;
      show(stored);
    },
  };
  return { shown, show, surface, handlers };
}
