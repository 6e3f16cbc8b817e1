const FITS_ONE_LINE = 16;

/** A longer label breaks before its last two words, so that the second line of a chip isn't a stray one. */
export const optionLines = (label: string): string =>
  label.length > FITS_ONE_LINE ? label.replace(/\s+(?=\S+(?: \S+)?$)/, '\n') : label;
