import { everydayWords, gladWords, praise, smallWords } from './knownWords';

/** Makes a function that tells whether a word is in these lists of `knownWords.ts`. */
export function wordList(...lists: string[]): (word: string) => boolean {
  const written = lists.join(' ').split(/\s+/).filter(Boolean);
  const words = new Set(written.filter((word) => !word.endsWith('-')));
  const stems = new Set(written.filter((word) => word.endsWith('-')).map((word) => word.slice(0, -1)));
  return (word) =>
    words.has(word) ||
    [0, 1, 2, 3].some((length) => {
      const stem = word.slice(0, word.length - length);
      return stems.has(stem) && endings.has(word.slice(stem.length));
    });
}

/** The endings that may follow the stems of a list: those of nouns and adjectives. */
const endings = new Set(
  (
    'а я о е у ю ы и ь й ой ей ом ем ам ям ах ях ов ев ами ями ий ый ая яя ое ее ые ие ' +
    'ого его ому ему ым им ых их ыми ими ую юю ью'
  ).split(' '),
).add('');

/** In lower case, without ё, and with "урааа" as "ура". */
export const simplified = (text: string) =>
  text
    .toLowerCase()
    .replaceAll('ё', 'е')
    .replaceAll('\ufe0f', '')
    .replace(/(\p{L})\1{2,}/gu, '$1');

/** An emoji counts as a word, too. */
const WORD = /\p{L}+(?:-\p{L}+)*|\p{Extended_Pictographic}/gu;

export const isGlad = wordList(gladWords);
const isEveryday = wordList(everydayWords);
/** Words that say nothing by themselves, such as "и" and "супер". */
export const isSmall = wordList(smallWords, praise);

/**
 * The words of a text, if all of them are known.
 *
 * @param isSubject tells whether there are cards about a word, such as "кино"
 */
export function understoodWords(text: string, isSubject: (word: string) => boolean): string[] | undefined {
  const plain = simplified(text);
  const words = plain.match(WORD) ?? [];
  // The "(" is missing here, since an open bracket is a sad face.
  const isPlain = /^[\s\d.,!?…:;)"«»–—-]*$/.test(plain.replace(WORD, ''));
  const isKnown = (word: string) => isGlad(word) || isSmall(word) || isEveryday(word) || isSubject(word);
  return isPlain && words.every(isKnown) ? words : undefined;
}
