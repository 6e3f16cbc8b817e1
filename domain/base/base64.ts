/**
 * Looks for a wrong character rather than match the whole text. A pattern over the megabytes of a photo overflows
 * the stack once the engine has stopped optimising patterns, as it does in a process that has compiled many.
 */
export function isBase64(text: string): boolean {
  const padding = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0;
  const digits = text.slice(0, text.length - padding);
  return digits !== '' && !/[^A-Za-z\d+/]/.test(digits);
}
