export const MASCOT_SIZE = { usual: 98, compact: 76 };

/** From the left edge, and from the foot of the navigation bar. */
export const MASCOT_PLACE = { left: 10, bottom: 72 };
