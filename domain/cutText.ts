/**
 * The beginning of a text, at most `max` long, without half an emoji at its end: that would show as "�",
 * and strict JSON stores refuse it.
 */
export function cutText(text: string, max: number): string {
  const cut = text.slice(0, max);
  return /[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut;
}
