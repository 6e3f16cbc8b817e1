/** What is drawn on the character before it, or together with it: accents, tones of skin, joiners. */
const ATTACHED = '[\\p{M}\\p{Cf}\\u{1F3FB}-\\u{1F3FF}]';
/** A syllable of Tibetan has up to nine, and the flag of England seven. */
const MOST = 10;

const PILE = new RegExp(`(${ATTACHED}{${MOST}})${ATTACHED}+`, 'gu');

/** The text without piles of accents. One letter with thousands of them stops a browser, and whatever compares texts. */
export const withoutPiles = (text: string): string => text.replace(PILE, '$1');
