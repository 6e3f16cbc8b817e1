/** The floating mascot goes aside while a list scrolls. These gestures bring it back. */

/** The list has come back to its beginning, or was pulled beyond it. */
export function returnedToMascotEdge(previous: number, next: number, edge = 8): boolean {
  return (previous > edge && next <= edge) || next < -18;
}

export function pulledToRevealMascot(dx: number, dy: number): boolean {
  return dy >= 24 && dy > 1.2 * Math.abs(dx);
}
