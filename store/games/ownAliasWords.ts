import { isText, listOf } from '@/domain/base/shapes';

/** Words that the pair has added to those to be explained in the game "С полуслова". Both partners' games use them. */

export const MOST_WORDS = 50;
/**
 * If both partners save their words at the same moment, the merged list may have twice as many as one may save. Whoever
 * saves it next has to shorten it.
 */
export const MOST_TOGETHER = 2 * MOST_WORDS;
export const LONGEST_WORD = 80;

export const sameWordKey = (word: string): string => word.toLowerCase();

/** The words trimmed, without empty and repeated ones, and at most `most` of them. */
export function normalizeAliasWords(words: readonly string[], most = MOST_WORDS): string[] {
  const known = new Map<string, string>();
  for (const word of words.map((each) => each.trim())) {
    const key = sameWordKey(word);
    if (word && !known.has(key)) known.set(key, word);
  }
  return [...known.values()].slice(0, most);
}

/**
 * The person began with the list `before` and saves `words`. Meanwhile the partner may have added and removed words, as
 * `stored` says. The result has the changes of both.
 */
export function mergedAliasWords(before: string[], words: string[], stored: string[]): string[] {
  const known = new Set(before.map(sameWordKey));
  const theirs = new Set(stored.map(sameWordKey));
  const isNew = (word: string) => !known.has(sameWordKey(word));
  const left = words.filter((word) => isNew(word) || theirs.has(sameWordKey(word)));
  return normalizeAliasWords([...left, ...stored.filter(isNew)], MOST_TOGETHER);
}

/** Whether the list may be saved: nothing in it would have to be dropped. */
export function validAliasWords(list: unknown, most = MOST_WORDS): list is string[] {
  if (!listOf(isText, 0, most)(list)) return false;
  const words = list as string[];
  return (
    words.every((word) => word.length <= LONGEST_WORD) &&
    normalizeAliasWords(words, most).length === words.length
  );
}

/** The word as a card shows it: with a capital, wherever its first letter stands. */
export function aliasWordLabel(word: string): string {
  return word.replace(/\p{L}/u, (letter) => letter.toUpperCase());
}
