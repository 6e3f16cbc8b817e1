/**
 * Gives a text or markup ordinary blanks, as a test writes them. The application keeps some words together by special
 * ones.
 */
export const plainText = (text: string) => text.replaceAll(/\u00a0|&nbsp;/g, ' ').replaceAll('\u2060', '');
