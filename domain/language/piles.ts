/** What is drawn on the character before it, or together with it: accents, tones of skin, joiners. */
const ATTACHED = '[\\p{M}\\p{Cf}\\u{1F3FB}-\\u{1F3FF}]';
/** How many of these signs one character may have. A syllable of Tibetan has up to nine, the flag of England seven. */
const MOST = 10;

const PILE = new RegExp(`(${ATTACHED}{${MOST}})${ATTACHED}+`, 'gu');

/**
 * The text without piles of accents. One letter with thousands of them would freeze the browser that draws it, and the
 * server when it compares texts.
 */
export const withoutPiles = (text: string): string => text.replace(PILE, '$1');

/** Chinese, Japanese and Korean, and signs such as emoji. A browser quickly draws even thousands in a row. */
const QUICK = '\\u2190-\\u2bff\\u3000-\\u9fff\\uac00-\\ud7af\\u{1f000}-\\u{1faff}';
/** Letters and signs from Latin to Armenian. A browser draws long words of them faster than Arabic ones. */
const EUROPEAN = '\\x21-\\u02ff\\u0370-\\u0482\\u048a-\\u058f';

/**
 * Makes a function that breaks up runs of more than `longest` signs: after that many, a blank takes the place of the
 * next sign, so the text gets no longer. A run ends at any of the signs in `others`.
 */
function breaking(longest: number, others: string): (text: string) => string {
  // Looks only where a run begins. Otherwise the pattern would be tried from each sign of a long run.
  const isEndless = new RegExp(`(?:^|[${others}])[^${others}]{${longest + 1}}`, 'u');
  const run = new RegExp(`[^${others}]+`, 'gu');
  const piece = new RegExp(`([^]{${longest}})[^]|[^]+`, 'gu');
  const broken = (word: string) =>
    word.replace(piece, (rest, begun?: string) => (begun ? `${begun} ` : rest));
  return (text) => (isEndless.test(text) ? text.replace(run, broken) : text);
}

const inJoinedLetters = breaking(1000, `\\s${EUROPEAN}${QUICK}`);
/** Words of `EUROPEAN` letters, such as a web address or an «Ааааа!», are broken up only when they are much longer. */
const inAllOthers = breaking(4000, `\\s${QUICK}`);

/**
 * The text without words that never end, which could stop a browser for a minute. What people really write has to stay
 * as it is: a phone wouldn't recognise its own message if the server had changed it.
 */
export const withoutEndlessWords = (text: string): string => inAllOthers(inJoinedLetters(text));

/**
 * Whether a word is so long that kerning, as between the letters of "ToToTo", could keep a browser busy for seconds.
 * `withoutEndlessWords` leaves such a word as it is, since it may be an address.
 */
export const hasEndlessWord = (text: string): boolean => /(?:^|\s)\S{400}/.test(text);
