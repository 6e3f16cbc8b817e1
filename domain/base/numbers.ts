/** The value, held between two bounds. Gestures use it too, so it is a worklet. */
export function clamp(value: number, least: number, most: number): number {
  'worklet';
  return Math.min(most, Math.max(least, value));
}

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** Whole seconds as minutes and seconds, such as "1:05". */
export const minutesAndSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
