/**
 * In a browser, this mark says that the main screen was open there before, and so what to fetch first. A phone has the
 * whole application on it.
 */
export const hasPairMark = () => false;
export const leavePairMark = () => {};
