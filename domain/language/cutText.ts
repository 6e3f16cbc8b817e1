/**
 * The beginning of a text, at most `max` long, without half an emoji at its end: that would show as "�",
 * and strict JSON stores refuse it.
 */
export function cutText(text: string, max: number): string {
  let end = Math.min(max, text.length);
  while (end > 0 && isHighSurrogate(text.charCodeAt(end - 1))) end -= 1;
  return text.slice(0, end);
}

const isHighSurrogate = (code: number) => code >= 0xd800 && code <= 0xdbff;
