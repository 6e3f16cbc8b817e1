/** The Content Security Policy of the note editor's page lets a script run only if it has this text (a nonce). */
export const scriptNonce: string = 'page';
