import type { FingerWatch } from '@/platform/input/scrollKeyboard';

/** How far a finger has to move before it counts as dragging, in pixels. */
const START = 12;

/** Calls `onDrag` once for every touch that turns into dragging. */
export function createKeyboardDrag(onDrag: () => void): FingerWatch {
  let from: { x: number; y: number } | undefined;
  return {
    start(point) {
      from = point;
    },
    move(point) {
      const far = point && from && Math.hypot(point.x - from.x, point.y - from.y) >= START;
      if (far || !point) from = undefined;
      if (far) onDrag();
    },
    end() {
      from = undefined;
    },
  };
}
