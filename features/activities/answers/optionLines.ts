const FITS_ONE_LINE = 16;
/** About as many letters as a chip holds in a line when it takes half a row. */
const HALF_ROW = 18;

/**
 * A longer label breaks before its last two words, so that the second line of a chip isn't a stray one. Where the
 * first line would then wrap as well, the label is left to wrap by itself.
 */
export function optionLines(label: string, wide = false): string {
  if (label.length <= FITS_ONE_LINE) return label;
  const broken = label.replace(/\s+(?=\S+(?: \S+)?$)/, '\n');
  return wide || broken.indexOf('\n') <= HALF_ROW ? broken : label;
}
