import { countedNoun } from '@/domain/language/countedNoun';

/**
 * An amount such as "+5 искр" or "1 искра" in a text. Messages that were stored may call the pair's points «искры»,
 * while the application itself says «рубины». Other forms of the word, such as «искрами», aren't looked for.
 */
const AMOUNT = /([+−-]?\d{1,9})\s+искр[аы]?(?![а-яё])/giu;

/** Splits a text at its amounts. Every second part is the number of one: "за +5 искр!" gives "за ", "+5" and "!". */
export function splitAmounts(text: string): string[] {
  return text.split(AMOUNT);
}

/** What a screen reader says for a text with amounts: «5 баллов» for «5 искр». Undefined for any other text. */
export function spokenAmounts(text: string): string | undefined {
  const spoken = text.replace(AMOUNT, (_, amount: string) => {
    const count = Math.abs(Number(amount.replace('−', '-')));
    return `${amount} ${countedNoun(count, 'балл', 'балла', 'баллов')}`;
  });
  return spoken === text ? undefined : spoken;
}
