import { activityTileTitle, activityTitleLines } from '@/features/activities/tiles/tileTitles';

const FITS_ONE_LINE = 16;
/** About as many letters as a chip holds in a line when it takes half a row. */
const HALF_ROW = 18;

/**
 * Adds a line break to a long label: before its last two words, so that no single word is left on the second line. If
 * that makes the first line very short, the break comes in the middle. If a line is still too long for the chip, no
 * break is added, and the text wraps by itself.
 *
 * @param growth how much larger the letters are than usual
 */
export function optionLines(label: string, wide = false, growth = 1): string {
  if (label.length <= FITS_ONE_LINE) return label;
  const words = activityTitleLines(label).split(' ');
  const ending = words.splice(Math.max(1, words.length - 2)).join(' ');
  const beforeLastTwo = ending ? `${words.join(' ')}\n${ending}` : label;
  if (wide) return beforeLastTwo;
  const isStray = beforeLastTwo.indexOf('\n') < label.length / 4;
  const breaks = [...(isStray ? [] : [beforeLastTwo]), activityTileTitle(label)];
  return breaks.find((lines) => lines.split('\n').every((line) => line.length * growth <= HALF_ROW)) ?? label;
}
