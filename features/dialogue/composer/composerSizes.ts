/** The diameter of the composer's round controls, and the least height of its field. */
export const CHAT_COMPOSER_SIZE = 40;
/** The diameter of the area around a round control in which it reacts to a finger. */
export const CHAT_COMPOSER_TOUCH_SIZE = 44;
export const CHAT_COMPOSER_ICON_SIZE = 21;
