/** What is drawn on the character before it, or together with it: accents, tones of skin, joiners. */
const ATTACHED = '[\\p{M}\\p{Cf}\\u{1F3FB}-\\u{1F3FF}]';
/** A syllable of Tibetan has up to nine, and the flag of England seven. */
const MOST = 10;

const PILE = new RegExp(`(${ATTACHED}{${MOST}})${ATTACHED}+`, 'gu');

/** The text without piles of accents. One letter with thousands of them stops a browser, and whatever compares texts. */
export const withoutPiles = (text: string): string => text.replace(PILE, '$1');

/** Chinese and its neighbours, and signs such as emoji: a line may end behind each of them, so they are quickly drawn. */
const QUICK = '\\u2190-\\u2bff\\u3000-\\u9fff\\uac00-\\ud7af\\u{1f000}-\\u{1faff}';
/** Letters and signs from Latin to Armenian, which don't join, but for the accents among them. */
const EUROPEAN = '\\x21-\\u02ff\\u0370-\\u0482\\u048a-\\u058f';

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

const inJoinedLetters = breaking(1000, `\\s${EUROPEAN}${QUICK}`);
/** Addresses have many signs, and so has an «Ааааа!», but not as many as this. */
const inAllOthers = breaking(4000, `\\s${QUICK}`);

/**
 * The text without words that never end. A browser works out such a word anew for each of its lines: over 100,000 letters it
 * stands still for a minute. What people do write has to stay as it is: their phones compare it with what they have sent, and
 * would take it for the partner's.
 */
export const withoutEndlessWords = (text: string): string => inAllOthers(inJoinedLetters(text));

/** Whether letters that lean on each other, as in "ToToTo", could take a browser as long within an address. */
export const hasEndlessWord = (text: string): boolean => /(?:^|\s)\S{400}/.test(text);
