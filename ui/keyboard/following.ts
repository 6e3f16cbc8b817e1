// How views follow the keyboard. These run on the animation thread, once for every frame in which it moves.

/** The padding below the controls at the bottom while the keyboard is open. */
const OPEN_PADDING = 8;
/** The least height to which a band shrinks. */
const LEAST_BAND = 96;
/** An empty field for several lines, with the space above it. */
const LARGE_FIELD = 112;

/** How much of the way has been gone once `distance` lies between 0 and `whole`. */
function part(distance: number, whole: number): number {
  'worklet';
  return Math.min(1, Math.max(0, distance / whole));
}

/** The part of the keyboard that covers a frame whose lower edge lies `gap` above the end of the screen. */
export function overlap(keyboard: number, gap: number): number {
  'worklet';
  return Math.max(0, keyboard - gap);
}

/** Room for the navigation bar is not needed above the keyboard. */
export function paddingAbove(keyboard: number, closedBottom: number): number {
  'worklet';
  return closedBottom + (OPEN_PADDING - closedBottom) * part(keyboard, 60);
}

/** How far a view rises that keeps `inset` free below itself, which may vanish under the keyboard. */
export function lift(covered: number, inset: number): number {
  'worklet';
  return Math.max(0, covered - inset * part(covered, 60));
}

/**
 * What a form gives up to the controls that float over its end, and to the edge in which it fades out above them, unless it
 * needs that itself.
 *
 * @param room from the form's header to the end of the screen
 */
export function roomForControls(keyboard: number, controls: number, fade: number, room: number): number {
  'worklet';
  const given = Math.min(controls + fade, Math.max(controls, room - keyboard - LARGE_FIELD));
  return given * part(keyboard, 60);
}

/** A band gives way to the keyboard, down to what its content needs. */
export function bandHeight(keyboard: number, closed: number, minimum: number): number {
  'worklet';
  const open = Math.min(closed, Math.max(LEAST_BAND, minimum));
  return closed + (open - closed) * part(keyboard, 280);
}
