/** Texts and markup as a test writes them: the application keeps some words together by other blanks. */
export const plainText = (text: string) => text.replaceAll(/\u00a0|&nbsp;/g, ' ').replaceAll('\u2060', '');
