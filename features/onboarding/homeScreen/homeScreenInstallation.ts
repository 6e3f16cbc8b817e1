import type { BrowserIdentity } from '@/platform/running/browserWindow';

/**
 * What browsers on an iPhone or iPad need: notifications reach the web application there only when it was opened
 * by its icon on the home screen.
 */

export type HomeScreenBrowser = 'safari' | 'chrome' | 'other';

export type HomeScreenInstallation = {
  ios: boolean;
  /** It runs by its icon. */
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

/** The entry of the browser's menu that puts the icon there. */
export const homeScreenMenuLabel = (browser: HomeScreenBrowser): string => menuLabels[browser];
