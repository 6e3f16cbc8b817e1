/** `npm start` serves the web build itself, so the page's own address is the server's. */
export const localServer = location.origin;
