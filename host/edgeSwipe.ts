/** Whether a finger that went down this far from the left edge pulls the dialogue in. */
export function shouldStartEdgeSwipe(fromEdge: number, dx: number, dy: number): boolean {
  return fromEdge >= 0 && fromEdge <= 28 && dx > 12 && dx > 1.6 * Math.abs(dy);
}

/** Whether the dialogue goes on by itself when the finger lets go: pulled far enough, or flicked. */
export function shouldFinishEdgeSwipe(dx: number, dy: number, vx: number, width: number): boolean {
  if (dx <= 1.3 * Math.abs(dy)) return false;
  return dx > Math.min(110, 0.28 * width) || (dx > 38 && vx > 0.65);
}
