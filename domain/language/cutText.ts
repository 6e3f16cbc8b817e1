/**
 * The beginning of a text, at most `max` long, without half an emoji at its end: that would show as "�",
 * and strict JSON stores refuse it.
 */
export function cutText(text: string, max: number): string {
  return text.slice(0, max).replace(/[\uD800-\uDBFF]+$/, '');
}
