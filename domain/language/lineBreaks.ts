const leaning = 'а|в|во|до|за|и|из|к|ко|на|не|ни|но|о|об|от|по|с|со|у';
const LEANING_WORDS = new RegExp(`(^|[\\s(«„"])((?:(?:${leaning}) )+)`, 'giu');
const EACH_OTHER = /(друг) (?=(?:\S{1,3}\s)?друг)/giu;
const COUNTED = new RegExp(`(\\d) (?!(?:${leaning}) )(?=[а-яё])`, 'giu');
/** These lean on the word before them. */
const PARTICLE = / (?=(?:бы|ли|же|б|ль|ж)(?:[\s.,!?…:;»)]|$))/giu;
/** A last word of up to three letters would stand on a line of its own. */
const TINY_END = / (?=[а-яё]{1,3}[.!?…»)]*$)/gimu;
/** "4-го": a word joiner keeps the hyphen from ending the line. */
const ORDINAL = /(\d-)(?=[а-яё])/giu;

/**
 * The text with no-break spaces. So no line ends in a number or in a short word that leans on the next one, and none
 * begins with a dash, a particle or a tiny last word.
 */
export function keepTogether(text: string): string {
  return text
    .replace(EACH_OTHER, '$1\u00a0')
    .replace(COUNTED, '$1\u00a0')
    .replace(ORDINAL, '$1\u2060')
    .replace(PARTICLE, '\u00a0')
    .replace(TINY_END, '\u00a0')
    .replace(LEANING_WORDS, (_, before: string, words: string) => before + words.replaceAll(' ', '\u00a0'))
    .replaceAll(' – ', '\u00a0– ');
}
