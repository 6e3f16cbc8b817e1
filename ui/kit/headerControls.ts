/** The diameter of controls in headers, and the least that a finger hits safely. */
export const HEADER_CONTROL_SIZE = 44;
export const HEADER_ICON_SIZE = 21;
export const HEADER_CONTROL_GAP = 8;
