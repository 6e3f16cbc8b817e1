/**
 * Looks for a character that base64 doesn't have. A pattern that matches the whole text could overflow the stack, since
 * a photo has megabytes.
 */
export function isBase64(text: string): boolean {
  const padding = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0;
  const digits = text.slice(0, text.length - padding);
  return digits !== '' && !/[^A-Za-z\d+/]/.test(digits);
}
