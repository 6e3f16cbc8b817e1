/**
 * Does nothing on the web: `URL` stays the browser's own.
 */
export function installWebUrl(): void {}
