import type { Page } from 'playwright-core';
import { samplePicture, sampleText } from '@/e2e/harness/files';
import { install, ofLostConnection } from '@/e2e/harness/phone';

/** The monkey may not press these buttons: after them there would be no pair to go on with. */
export const ending = /^(?:Выйти из аккаунта|Покинуть пару|Удалить аккаунт)/;

// Blocks the buttons of `ending`. The monkey doesn't aim at them, but may hit one when a sheet moves under its finger.
// Also makes the page invisible, since painting it would take most of the time.
const bars = `{
  for (const type of ['click', 'keydown', 'keyup']) addEventListener(type, (event) => {
    const button = event.target.closest?.('[role=button]');
    const name = button && (button.ariaLabel || button.textContent.replaceAll('\\u00a0', ' '));
    if (event.key !== 'Escape' && ${ending}.test(name)) event.stopImmediatePropagation();
  }, true);
  window.clicked = false;
  let last = 0;
  addEventListener('click', ({ target, timeStamp }) => {
    if (!target.closest('a, button, input, textarea, [tabindex="0"]')) return;
    // Whether this press comes so soon after another one that the application may take the two for a double tap.
    clicked = timeStamp - last < 700;
    last = timeStamp;
  }, true);
  window.open = () => null;
  const veil = new CSSStyleSheet();
  veil.replaceSync('body { opacity: 0 }');
  document.adoptedStyleSheets = [veil];
}`;

/** Makes the page visible again, for the picture of a failure. */
export const unveil = (phone: Page) => phone.evaluate('document.adoptedStyleSheets = []').catch(late);

/** Ignores the error of a call that comes too late, since the page was reloaded or closed before. */
const late = () => {};

/** Answers in place of the system and of other sites, and keeps the monkey inside the application. */
export async function cage(phone: Page) {
  await install(phone, bars);
  await phone.route('**/link-preview?*', (route) => {
    const url = new URL(route.request().url()).searchParams.get('url');
    return route.fulfill({ json: { url, title: 'Домик у моря', preview: 'ready' } }).catch(late);
  });
  // The application looks at this address for a newer version. It finds none, since an update would reload the page in
  // the middle of a step.
  await phone.route(
    ({ pathname }) => pathname === '/',
    (route) => {
      const isLook = route.request().resourceType() === 'fetch';
      return (isLook ? route.fulfill({ body: '' }) : route.fallback()).catch(late);
    },
  );
  phone.on('popup', (page) => page.close().catch(late));
  phone.on('filechooser', async (chooser) => {
    const wanted = await chooser.element().getAttribute('accept').catch(late);
    const file = wanted?.includes('image') ? samplePicture({ width: 90, height: 120 }) : sampleText();
    await chooser.setFiles(file).catch(late);
  });
}

/** Reports each fault at once, so that the steps that have led to it are the last in the trail. */
export function watch(phone: Page, report: (fault: string) => void) {
  phone.on('pageerror', (error) => report(error.stack ?? error.message));
  phone.on('console', (message) => {
    if (message.type() === 'error' && !ofLostConnection.test(message.text())) report(message.text());
  });
  phone.on('response', async (response) => {
    if (response.status() < 400) return;
    const asked = response.request().postData()?.slice(0, 1500) ?? response.url();
    report(`the server answered ${response.status()} ${await response.text().catch(late)} to ${asked}`);
  });
}
