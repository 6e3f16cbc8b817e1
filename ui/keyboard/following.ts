// How views follow the keyboard. These run on the animation thread, once for every frame in which it moves.

/** The padding below the controls at the bottom while the keyboard is open. */
const OPEN_PADDING = 8;
/** The least height to which the controls at the bottom of a screen shrink. */
const LEAST_BAND = 96;
/** The height of an empty field for several lines, with the space above it. */
const LARGE_FIELD = 112;

function part(distance: number, whole: number): number {
  'worklet';
  return Math.min(1, Math.max(0, distance / whole));
}

/** The part of the keyboard that covers a frame whose lower edge lies `gap` above the end of the screen. */
export function overlap(keyboard: number, gap: number): number {
  'worklet';
  return Math.max(0, keyboard - gap);
}

/** The padding below controls. They leave room for the navigation bar only while the keyboard is closed. */
export function paddingAbove(keyboard: number, closedBottom: number): number {
  'worklet';
  return closedBottom + (OPEN_PADDING - closedBottom) * part(keyboard, 60);
}

/**
 * How far a view rises when the keyboard covers `covered` points. While the keyboard is closed, the view keeps `inset`
 * points free below itself. It doesn't need them above the keyboard, and so rises by that much less.
 */
export function lift(covered: number, inset: number): number {
  'worklet';
  return Math.max(0, covered - inset * part(covered, 60));
}

/**
 * How much shorter a form is while the keyboard is open, so that it ends above the controls that float over it. Above
 * the controls is an edge of height `fade` in which the content fades out. The form ends above that edge too, unless
 * too little of the form would be left.
 *
 * @param room from the form's header to the end of the screen
 */
export function roomForControls(keyboard: number, controls: number, fade: number, room: number): number {
  'worklet';
  const given = Math.min(controls + fade, Math.max(controls, room - keyboard - LARGE_FIELD));
  return given * part(keyboard, 60);
}

/** The height of the controls at the bottom. It shrinks as the keyboard opens, but not below what they need. */
export function bandHeight(keyboard: number, closed: number, minimum: number): number {
  'worklet';
  const open = Math.min(closed, Math.max(LEAST_BAND, minimum));
  return closed + (open - closed) * part(keyboard, 280);
}
