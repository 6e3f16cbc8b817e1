import type { GestureResponderEvent, ViewProps } from 'react-native';
import type { Point } from '@/store/wishes/boardGeometry';

/** The first two fingers, in page coordinates. */
export function touchPoints({ nativeEvent }: GestureResponderEvent): Point[] {
  const touches = [nativeEvent.touches, nativeEvent.changedTouches].find((list) => list?.length) ?? [
    nativeEvent,
  ];
  return touches.slice(0, 2).map(({ pageX, pageY }) => ({ x: pageX, y: pageY }));
}

/** For a view that takes every touch from the beginning, and leaves none to another view. */
export const keepsTouches = {
  onStartShouldSetResponder: () => true,
  onMoveShouldSetResponder: () => true,
  onResponderTerminationRequest: () => false,
} satisfies ViewProps;
