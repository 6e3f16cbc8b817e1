/** A phone has the whole application at hand, and needs no mark for what to fetch first. */
export const hasPairMark = () => false;
export const leavePairMark = () => {};
