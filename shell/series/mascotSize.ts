export const MASCOT_SIZE = { usual: 98, compact: 76 };

/** How far the mascot stands from the left edge of the screen, and above the foot of the navigation bar. */
export const MASCOT_PLACE = { left: 10, bottom: 72 };
