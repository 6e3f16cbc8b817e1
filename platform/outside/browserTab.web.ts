import type { BrowserTab } from './browserTab';

export type { BrowserTab };

const KEY = 'brenta-web-tab';
const tabs: BrowserTab[] = ['chat', 'games', 'play', 'space'];

export function browserTab(fallback: BrowserTab): BrowserTab {
  try {
    const left = new URLSearchParams(location.hash.slice(1)).get('tab') ?? sessionStorage.getItem(KEY);
    return tabs.find((tab) => tab === left) ?? fallback;
  } catch {
    // The browser may deny the page its storage.
    return fallback;
  }
}

export function saveBrowserTab(tab: BrowserTab): void {
  try {
    sessionStorage.setItem(KEY, tab);
    if (location.hash === `#tab=${tab}`) return;
    history.replaceState(history.state, '', `#tab=${tab}`);
    dispatchEvent(new Event('brenta-route'));
  } catch {
    // The browser may deny the page its storage. Then the page may begin with another tab after a reload.
  }
}
