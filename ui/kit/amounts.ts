import { countedNoun } from '@/domain/language/countedNoun';

/**
 * An amount of sparks in a text: "+5 искр", "1 искра". So the pair's points may be called in messages that are stored;
 * the application itself says «рубины». Other inflected forms are words like any other.
 */
const AMOUNT = /([+−-]?\d{1,9})\s+искр[аы]?(?![а-яё])/giu;

/** The text between amounts, and the numbers of the amounts, in turns. */
export function splitAmounts(text: string): string[] {
  return text.split(AMOUNT);
}

/** How the text is read out, or nothing when it can be read as it is. */
export function spokenAmounts(text: string): string | undefined {
  const spoken = text.replace(AMOUNT, (_, amount: string) => {
    const count = Math.abs(Number(amount.replace('−', '-')));
    return `${amount} ${countedNoun(count, 'балл', 'балла', 'баллов')}`;
  });
  return spoken === text ? undefined : spoken;
}
