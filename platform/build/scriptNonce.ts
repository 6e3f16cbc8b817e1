/** A nonce, by which the page's Content Security Policy knows the scripts that the application has put there itself. */
export const scriptNonce: string = 'page';
