/** The diameter of the composer's round controls, and the least height of its field. */
export const CHAT_COMPOSER_SIZE = 40;
/** What a finger can hit of such a control. */
export const CHAT_COMPOSER_TOUCH_SIZE = 44;
export const CHAT_COMPOSER_ICON_SIZE = 21;
