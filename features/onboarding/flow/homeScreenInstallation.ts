/**
 * What browsers on an iPhone or iPad need: notifications reach the web application there only when it was opened
 * by its icon on the home screen. No page asks for it yet.
 */

export type HomeScreenBrowser = 'safari' | 'chrome' | 'other';

export type HomeScreenInstallation = {
  ios: boolean;
  /** It runs by its icon. */
  installed: boolean;
  needsInstall: boolean;
  browser: HomeScreenBrowser;
};

/** What a browser says of itself. */
type Surroundings = {
  userAgent: string;
  platform?: string;
  maxTouchPoints?: number;
  standalone?: boolean;
  displayStandalone?: boolean;
};

export function homeScreenInstallation(surroundings: Surroundings): HomeScreenInstallation {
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

const problems = new Map([
  [
    'WEB_PUSH_INSTALL',
    'Нажми «Поделиться» → «На экран „Домой“» или «Добавить на главный экран». Затем открой Kerno с новой иконки.',
  ],
  ['WEB_PUSH_DENIED', 'Уведомления запрещены. Разреши их для «Kerno» в настройках уведомлений устройства.'],
  [
    'WEB_PUSH_UNSUPPORTED',
    'Этот браузер не поддерживает push. На iPhone открой «Kerno» с экрана «Домой» (iOS 16.4 или новее).',
  ],
  [
    'WEB_PUSH_SUBSCRIBE_FAILED',
    'Не удалось подключить push. На iPhone открой Kerno с иконки на экране «Домой» и попробуй ещё раз.',
  ],
  [
    'WEB_PUSH_WORKER_TIMEOUT',
    'Приложение ещё обновляется. Проверь интернет и повтори нажатие через несколько секунд.',
  ],
]);

/** Why a browser gets no notifications, by the code of the failure. */
export const webPushProblem = (code: string): string =>
  problems.get(code) ?? 'Не удалось подключить уведомления. Проверь интернет и попробуй ещё раз.';
