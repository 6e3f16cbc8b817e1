const leaning = 'а|в|во|до|за|и|из|к|ко|на|не|ни|но|о|об|от|по|с|со|у';
const LEANING_WORDS = new RegExp(`(^|[\\s(«„"])((?:(?:${leaning}) )+)`, 'giu');
const EACH_OTHER = /(друг) (?=(?:\S{1,3}\s)?друг)/giu;
const COUNTED = /(\d) (?=[а-яё])/giu;

/** A line doesn't end in a number or in a short word that leans on the next one, and doesn't begin with a dash. */
export function keepTogether(text: string): string {
  return text
    .replace(EACH_OTHER, '$1\u00a0')
    .replace(COUNTED, '$1\u00a0')
    .replace(LEANING_WORDS, (_, before: string, words: string) => before + words.replaceAll(' ', '\u00a0'))
    .replaceAll(' – ', '\u00a0– ');
}
