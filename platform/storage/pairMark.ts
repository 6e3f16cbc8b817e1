/** Only a browser has this mark. It says that the main screen was open there before, and should be loaded early. */
export const hasPairMark = () => false;
export const leavePairMark = () => {};
