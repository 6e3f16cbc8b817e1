/**
 * Puts ordinary spaces into a text or markup, as a test writes them. The application keeps some words on one line by
 * special spaces.
 */
export const plainText = (text: string) => text.replaceAll(/\u00a0|&nbsp;/g, ' ').replaceAll('\u2060', '');
