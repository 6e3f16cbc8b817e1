/*
 * Checks who is told to install the application, and which browser is recognised.
 */
import { homeScreenInstallation } from './homeScreenInstallation';

/**
 * Each row adds the browser's own part to this.
 */
const iPhone = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15';
const mac =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.4 Safari/605.1.15';

// The iPad and the Mac have the same user agent. Only the 5 touch points tell them apart, as a
// missing number counts as 0.
test.each([
  ['Safari', { userAgent: `${iPhone} Version/17.4 Safari/604.1` }, true, 'safari'],
  ['its icon', { userAgent: `${iPhone} Version/17.4 Safari/604.1`, standalone: true }, false, 'safari'],
  ['Chrome', { userAgent: `${iPhone} CriOS/123.0 Safari/604.1` }, true, 'chrome'],
  ['Firefox', { userAgent: `${iPhone} FxiOS/124.0 Safari/604.1` }, true, 'other'],
  ['an iPad', { userAgent: mac, platform: 'MacIntel', maxTouchPoints: 5 }, true, 'safari'],
  ['a Mac', { userAgent: mac, platform: 'MacIntel' }, false, 'safari'],
])('opened by %s', (_name, surroundings, needsInstall, browser) => {
  expect(homeScreenInstallation(surroundings)).toMatchObject({ needsInstall, browser });
});
