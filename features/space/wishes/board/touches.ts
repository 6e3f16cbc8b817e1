import type { GestureResponderEvent, ViewProps } from 'react-native';
import type { Point } from '@/store/wishes/boardGeometry';

/** The first two fingers, in page coordinates. */
export function touchPoints({ nativeEvent }: GestureResponderEvent): Point[] {
  const touches = [nativeEvent.touches, nativeEvent.changedTouches].find((list) => list?.length) ?? [
    nativeEvent,
  ];
  return touches.slice(0, 2).map(({ pageX, pageY }) => ({ x: pageX, y: pageY }));
}

/** Takes every touch at once, and gives none up. */
export const keepsTouches = {
  onStartShouldSetResponder: () => true,
  onMoveShouldSetResponder: () => true,
  onResponderTerminationRequest: () => false,
} satisfies ViewProps;
