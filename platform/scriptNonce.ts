/** By this the scripts of a page that the application makes itself are known to be its own. */
export const scriptNonce: string = 'page';
