/** What is drawn on the character before it, or together with it: accents, tones of skin, joiners. */
const ATTACHED = '[\\p{M}\\p{Cf}\\u{1F3FB}-\\u{1F3FF}]';
/** A syllable of Tibetan has up to nine, and the flag of England seven. */
const MOST = 10;

const PILE = new RegExp(`(${ATTACHED}{${MOST}})${ATTACHED}+`, 'gu');

/** The text without piles of accents. One letter with thousands of them stops a browser, and whatever compares texts. */
export const withoutPiles = (text: string): string => text.replace(PILE, '$1');

/** Chinese and its neighbours are written without blanks, and quickly drawn. */
const CHINESE = '\\u3000-\\u9fff\\uac00-\\ud7af';

/** Puts a blank here and there into runs of signs that are longer. The text gets no longer by that. */
function breaking(longest: number, others: string): (text: string) => string {
  // Only from where a run begins, or a long one would be tried from each of its signs.
  const isEndless = new RegExp(`(?:^|[${others}])[^${others}]{${longest + 1}}`, 'u');
  const run = new RegExp(`[^${others}]+`, 'gu');
  const piece = new RegExp(`([^]{${longest}})[^]|[^]+`, 'gu');
  const broken = (word: string) =>
    word.replace(piece, (rest, begun?: string) => (begun ? `${begun} ` : rest));
  return (text) => (isEndless.test(text) ? text.replace(run, broken) : text);
}

const inLetters = breaking(1000, `\\s\\x21-\\x7e${CHINESE}`);
/** Addresses have many signs, but not as many as this. */
const inAddresses = breaking(4000, `\\s${CHINESE}`);

/**
 * The text without words that never end. A browser works out such a word anew for each of its lines: over 100,000 letters it
 * stands still for a minute, whatever the script.
 */
export const withoutEndlessWords = (text: string): string => inAddresses(inLetters(text));

/** Whether letters that lean on each other, as in "ToToTo", could take a browser as long within an address. */
export const hasEndlessWord = (text: string): boolean => /\S{400}/.test(text);
