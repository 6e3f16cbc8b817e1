/*
 * Walks two phones at once through password recovery, registration and pairing, leaving pages by
 * the arrow and by Escape. `comeAndGo` goes back and forth along a list of stops, in which the
 * button of one stop has to open the next. `forgetPassword` and `findPartner` supply the lists and
 * take the few steps that lie between them.
 */
import type { Page } from 'playwright-core';
import { journey } from '@/e2e/harness/journey';
import {
  accepting,
  anna,
  arrive,
  boris,
  celebration,
  goOn,
  invitation,
  inviting,
  isTogether,
  joining,
  notifications,
  press,
  questions,
  registration,
  remembers,
  type Stop,
  sees,
  walk,
  welcome,
} from '@/e2e/harness/people';

const MINUTE = 60_000;
const byArrow = (phone: Page) => press(phone, 'Назад');
const byKey = (phone: Page) => phone.keyboard.press('Escape');

const forgetting: Stop[] = [
  { heading: 'С возвращением.', next: 'Продолжить с email' },
  { heading: 'Войти по email', texts: { Email: anna.email }, next: 'Забыли пароль?' },
  { heading: 'Забыли пароль?', next: 'Восстановить пароль' },
  { heading: 'Новый пароль', next: 'Сохранить пароль' },
];

journey('every page leads back', async ({ openPhone, newAccount, mailedCode, passTime }) => {
  /**
   * Goes back from each page to the one before, and on again. Each page must still have what was typed or chosen there.
   */
  async function comeAndGo(phone: Page, from: Stop, way: Stop[]) {
    // For a way of A and B, the phone goes on to A, back and on twice, and then does the same
    // between A and B. It ends on B without pressing its button, so the caller has to take that
    // step.
    let before = from;
    for (const stop of way) {
      await goOn(phone, before);
      await arrive(phone, stop);
      for (const goBack of [byArrow, byKey]) {
        await goBack(phone);
        await remembers(phone, before);
        // The same mail isn't sent twice within a minute.
        await passTime(MINUTE);
        await goOn(phone, before);
        await remembers(phone, stop);
      }
      before = stop;
    }
  }

  async function forgetPassword() {
    const signIn = { ...welcome, next: 'Уже есть аккаунт? Войти' };
    await comeAndGo(await openPhone(), signIn, forgetting);
  }

  async function findPartner() {
    const phone = await openPhone();
    const account = registration(anna, mailedCode);
    await comeAndGo(phone, welcome, [...questions(anna), celebration, ...account]);
    // The phone still stands on the last page of the registration, so just that one stop is
    // walked.
    await walk(phone, account.slice(-1));
    await sees(phone, inviting.heading);
    await byArrow(phone);
    const signedIn = { ...celebration, next: 'Продолжить' };
    await comeAndGo(phone, signedIn, [inviting, invitation]);

    const partner = await newAccount('Борис', boris.email);
    const { code } = await partner.call('invite_create');
    // Two steps back, from the invitation by way of the question, end where `signedIn` starts. The
    // other branch, with a code from Борис, can then be taken from there.
    await byArrow(phone);
    await sees(phone, inviting.heading);
    await byArrow(phone);
    await comeAndGo(phone, signedIn, [joining(code), accepting]);
    await walk(phone, [accepting]);
    await sees(phone, notifications.heading);
    // As long as the page says «Сохраняем…», neither its button nor the back key leads on.
    await phone.getByRole('button', { name: notifications.next, disabled: false }).waitFor();
    // Here Escape leads on to the main screen, not back to the invitation that has been accepted.
    await byKey(phone);
    await isTogether(phone);
  }

  // Both phones share one back end, so a minute passed for one passes for the other too.
  await Promise.all([forgetPassword(), findPartner()]);
});
