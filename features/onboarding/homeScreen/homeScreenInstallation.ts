import type { BrowserIdentity } from '@/platform/running/browserWindow';

/**
 * Installing the web application on an iPhone or iPad. Notifications only reach it there if it was opened by its icon
 * on the home screen, so people are told how to put the icon there.
 */

export type HomeScreenBrowser = 'safari' | 'chrome' | 'other';

export type HomeScreenInstallation = {
  ios: boolean;
  /** The application was opened by its icon on the home screen, and not in a tab of the browser. */
  installed: boolean;
  needsInstall: boolean;
  browser: HomeScreenBrowser;
};

export function homeScreenInstallation(surroundings: BrowserIdentity): HomeScreenInstallation {
  const { userAgent, platform, maxTouchPoints = 0, standalone, displayStandalone } = surroundings;
  // An iPad pretends to be a Mac, but no Mac has a touch screen.
  const ios = /iPad|iPhone|iPod/.test(userAgent) || (platform === 'MacIntel' && maxTouchPoints > 1);
  const installed = Boolean(standalone || displayStandalone);
  return { ios, installed, needsInstall: ios && !installed, browser: browserOf(userAgent) };
}

function browserOf(userAgent: string): HomeScreenBrowser {
  if (/\bCriOS\//.test(userAgent)) return 'chrome';
  // Nearly every browser also calls itself Safari.
  const others = /\b(Chrome|Chromium|Edg|EdgiOS|FxiOS|OPiOS|DuckDuckGo|GSA)\//;
  return /\bSafari\//.test(userAgent) && !others.test(userAgent) ? 'safari' : 'other';
}

const menuLabels: Record<HomeScreenBrowser, string> = {
  chrome: '«Добавить на главный экран»',
  safari: '«На экран „Домой“»',
  other: '«На экран „Домой“» или «Добавить на главный экран»',
};

/** The entry of the browser's menu that puts the icon on the home screen. */
export const homeScreenMenuLabel = (browser: HomeScreenBrowser): string => menuLabels[browser];
