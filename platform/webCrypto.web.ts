/**
 * Does nothing on the web, so the browser's own `crypto` stays untouched.
 */
export function installWebCrypto(): void {}
