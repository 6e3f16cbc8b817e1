/** A tab of the main screen, as a page's address names it. */
export type BrowserTab = 'chat' | 'games' | 'play' | 'space';

/** The tab that was open when the browser's page was left. A phone always begins with `fallback`. */
export const browserTab = (fallback: BrowserTab): BrowserTab => fallback;

export function saveBrowserTab(_tab: BrowserTab): void {}
