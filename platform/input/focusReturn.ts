/** Only a browser's keyboard has a focus that could be lost. */
export const useFocusReturn = (_open = true) => {};
