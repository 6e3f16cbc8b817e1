/** Whether a finger that comes down this far from an edge can pull inwards from there. */
export function isAtEdge(fromEdge: number): boolean {
  'worklet';
  return fromEdge >= 0 && fromEdge <= 28;
}

/** Whether a finger that came down this far from an edge pulls inwards, which opens or closes the dialogue. */
export function shouldStartEdgeSwipe(fromEdge: number, dx: number, dy: number): boolean {
  'worklet';
  return isAtEdge(fromEdge) && dx > 12 && dx > 1.6 * Math.abs(dy);
}

/**
 * Whether the dialogue opens or closes when the finger that pulls it lets go: it was pulled far enough, or flicked.
 * Otherwise it slides back.
 */
export function shouldFinishEdgeSwipe(dx: number, dy: number, vx: number, width: number): boolean {
  if (dx <= 1.3 * Math.abs(dy)) return false;
  return dx > Math.min(110, 0.28 * width) || (dx > 38 && vx > 0.65);
}
