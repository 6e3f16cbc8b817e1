import type { Page } from 'playwright-core';
import { reopen } from '@/e2e/harness/people';
import type { NoticeRequest } from '@/platform/notifications/notificationTypes';

// The notifications of a phone's system. The web build shows none: `platform/notifications/notifications.web.ts`
// imitates the system, and offers tests the object `systemNotices`.

/** The data of a notification from the server, or the identifier of one that the phone has planned. */
type Notice = Record<string, unknown> | string;

/** Taps a notification while the application runs. */
export async function tapNotice(phone: Page, notice: Notice) {
  await phone.evaluate(`systemNotices.tap(${JSON.stringify(notice)})`);
}

/** Closes the application, and starts it again by a tap on a notification with this data. */
export async function reopenByNotice(phone: Page, data: Record<string, unknown>) {
  const once = JSON.stringify(crypto.randomUUID());
  await phone.addInitScript(`if (!sessionStorage.getItem(${once})) {
    sessionStorage.setItem(${once}, 'tapped');
    Object.defineProperty(globalThis, 'systemNotices', {
      configurable: true,
      set(value) {
        Object.defineProperty(globalThis, 'systemNotices', { value });
        value.tap(${JSON.stringify(data)});
      },
    });
  }`);
  await reopen(phone);
}

export const plannedReminders = (phone: Page): Promise<NoticeRequest[]> =>
  phone.evaluate('systemNotices.planned()');

/** Sets whether the person allows notifications when the system asks, until the application is opened again. */
export async function allowNotices(phone: Page, allowed: boolean) {
  await phone.evaluate(`systemNotices.setAllowed(${allowed})`);
}

/** Notes every short message at the edge of the screen from now on. The returned function gives their texts. */
export async function noteWhatIsSaid(phone: Page): Promise<() => Promise<string[]>> {
  await phone.evaluate(`{
    const said = (window.said = []);
    new MutationObserver(() => {
      const text = document.querySelector('[data-testid=app-notice-host]')?.textContent.replaceAll('\\u00a0', ' ');
      if (text && said.at(-1) !== text) said.push(text);
    }).observe(document.body, { childList: true, subtree: true, characterData: true });
  }`);
  return () => phone.evaluate('said');
}
