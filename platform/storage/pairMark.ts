/** Only a browser needs this mark, to know what to fetch first. A phone has the whole application on it. */
export const hasPairMark = () => false;
export const leavePairMark = () => {};
