/** In code points. */
export const ACTIVITY_PREVIEW_DESCRIPTION_LIMIT = 110;

const fits = (text: string) => [...text].length <= ACTIVITY_PREVIEW_DESCRIPTION_LIMIT;

/** A description as short as a card has room for: all of it, its first sentence, or its first words. */
export function activityPreviewCopy(text: string): string {
  const whole = text.replace(/\s+/g, ' ').trim();
  if (fits(whole)) return whole;
  const sentence = /^.*?[.!?](?= |$)/.exec(whole)?.[0];
  if (sentence && fits(sentence)) return sentence;
  const beginning = [...whole].slice(0, ACTIVITY_PREVIEW_DESCRIPTION_LIMIT - 1).join('');
  return `${beginning.replace(/ [^ ]*$/, '')}…`;
}
