/*
 * Turns raw input over the photo pages into calls on the album's `touches`, which decides what
 * they mean. Finger events become points and a time for `touch`, `follow` and `release`, while
 * arrow keys, the wheel and the screen reader end in `move`, `zoomBy` or `dismiss`. No gesture
 * state is kept here.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { watchArrowKeys } from '@/platform/input/arrowKeys';
import { ownTouches } from '@/platform/input/ownTouches';
import { watchWheelZoom } from '@/platform/input/wheelZoom';
import type { Point } from './photoGeometry';
import type { Album } from './useAlbum';

const ACTIONS = [
  { name: 'increment', label: 'Следующее фото' },
  { name: 'decrement', label: 'Предыдущее фото' },
  { name: 'escape', label: 'Закрыть фото' },
];

/** The area fills its window, so the window's coordinates are its own. */
const pointOf = ({ pageX, pageY }: { pageX: number; pageY: number }): Point => ({ x: pageX, y: pageY });
/**
 * Two fingers at most, because a pinch is measured between one pair. Once the last finger has
 * lifted the list is empty, and `touch` then leaves the gesture as it is for `release` to settle.
 */
const fingersOf = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.touches.slice(0, 2).map(pointOf);
const timeOf = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.timestamp;

/** Hands fingers, mouse, keys and the screen reader's actions to the album. */
export function AlbumTouchArea({ touches, children }: { touches: Album['touches']; children: ReactNode }) {
  const area = useRef<View>(null);
  useEffect(() => watchArrowKeys((step) => touches.move(step > 0 ? 'next' : 'previous')), [touches]);
  useEffect(() => {
    if (area.current) return watchWheelZoom(area.current, touches.zoomBy);
  }, [touches]);

  // Serves both a finger coming down and one lifting: either changes the number of points, so the
  // gesture has to be measured from a new start.
  const touch = (event: GestureResponderEvent) => touches.touch(fingersOf(event), timeOf(event));
  return (
    <View
      ref={area}
      accessible
      role="group"
      aria-label="Альбом фотографий"
      accessibilityActions={ACTIONS}
      onAccessibilityAction={({ nativeEvent: { actionName } }) => {
        // A further entry in `ACTIONS` needs its own branch, or it would turn to the previous
        // photo.
        if (actionName === 'escape') touches.dismiss();
        else touches.move(actionName === 'increment' ? 'next' : 'previous');
      }}
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderStart={touch}
      onResponderEnd={touch}
      onResponderMove={(event) => touches.follow(fingersOf(event), timeOf(event))}
      onResponderRelease={(event) => touches.release(pointOf(event.nativeEvent), timeOf(event))}
      onResponderTerminate={touches.cancel}
      style={[styles.area, ownTouches]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ area: { ...StyleSheet.absoluteFill, overflow: 'hidden' } });
