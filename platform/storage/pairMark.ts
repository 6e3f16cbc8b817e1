/** In a browser, this mark says that the main screen was open there before. */
export const hasPairMark = () => false;
export const leavePairMark = () => {};
