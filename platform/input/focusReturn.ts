/** Gives the keyboard's focus back when a layer closes. Only a browser needs that. */
export const useFocusReturn = (_open = true) => {};
