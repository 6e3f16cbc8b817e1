/** A tab of the main screen, as a page's address names it. */
export type BrowserTab = 'chat' | 'games' | 'play' | 'space';

/** The tab that the page was left on. A phone begins where the screen wants to. */
export const browserTab = (fallback: BrowserTab): BrowserTab => fallback;

export function saveBrowserTab(_tab: BrowserTab): void {}
