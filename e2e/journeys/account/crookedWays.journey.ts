/*
 * Leaves the straight way through sign-in and pairing: blocked and forgotten Google windows, a
 * changed password, links opened at odd moments and a sign-out. The first journey uses two
 * separate phones. The second is one long story on a single phone, in which each part starts from
 * the state that the part before has left, so its steps can't be reordered.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { journey } from '@/e2e/harness/journey';
import {
  accepting,
  anna,
  arrive,
  boris,
  goOn,
  invitation,
  inviting,
  isAlone,
  isTogether,
  notifications,
  PASSWORD,
  press,
  reads,
  registration,
  reopen,
  sees,
  signingUp,
  walk,
  welcome,
  write,
} from '@/e2e/harness/people';

/** Opens the link of an invitation, as from a chat. */
const follow = (phone: Page, code: string) => phone.goto(`${new URL(phone.url()).origin}/?code=${code}`);
const USED = 'Приглашение уже использовано или истекло. Попроси новую ссылку.';

journey('Google brings people back to whatever window there is', async ({ openPhone }) => {
  const phone = await openPhone();
  // This acts like a browser that blocks popups. The sign-in then has to go through the phone's
  // own page, which is why the form is filled in on `phone`.
  await phone.evaluate('window.open = () => null');
  await press(phone, 'Уже есть аккаунт? Войти');
  await press(phone, 'Продолжить с Google');
  await phone.locator('input[name=email]').fill(anna.email);
  await phone.locator('button').click();
  await sees(phone, 'Как тебя называет твой партнёр?');
  await reopen(phone);
  await sees(phone, 'Как тебя называет твой партнёр?');

  const late = await openPhone();
  await press(late, 'Уже есть аккаунт? Войти');
  // The wait begins before the press, since a popup that opens sooner would be missed.
  const opened = late.waitForEvent('popup');
  await press(late, 'Продолжить с Google');
  // After five minutes the account service doesn't know the sign-in any more, and leads back with this error. The
  // window closes itself while it loads, so `goto` may fail.
  const forgotten = `${new URL(late.url()).origin}/?error_code=bad_oauth_state`;
  // The notice is looked for on `late`, the page that opened the window, because the window itself
  // may be gone.
  await (await opened).goto(forgotten).catch(() => {});
  await reads(late, 'Не удалось войти. Попробуй ещё раз.');
});

journey('nobody has to walk in straight', async ({ openPhone, newAccount, mailedCode, expectError }) => {
  // The browser writes refused requests to its console, which would end the journey. This lets
  // through the statuses 400 and 429, but not 401 or 500.
  expectError(/status of 4(00|29)/);
  const hers = await newAccount('Анна', anna.email);
  const { code } = await hers.call('invite_create');
  const galya = await newAccount('Галя', 'galya@example.com');
  const used = await galya.call('invite_create');
  // Глеб accepts the invitation of Галя, which leaves `used` with a code that can't be accepted
  // again.
  await (await newAccount('Глеб', 'gleb@example.com')).call('invite_accept', { code: used.code });

  const phone = await openPhone();
  const [, , confirming] = registration(boris, mailedCode);
  assert.ok(confirming);
  // Without the last stop, the phone halts on the page of `confirming`, with its button not yet
  // pressed.
  await walk(phone, signingUp(boris, mailedCode).slice(0, -1));
  // He goes back by one page, and chooses another password.
  await sees(phone, confirming.heading);
  await press(phone, 'Назад');
  await write(phone, 'Пароль', `${PASSWORD} 2`);
  await press(phone, 'Продолжить');
  await walk(phone, [confirming, inviting]);

  // Both have invited each other, and he opens her link.
  await sees(phone, invitation.heading);
  await follow(phone, code);
  await arrive(phone, accepting);
  await reads(phone, 'Анна');
  await press(phone, 'Другой код');
  // «Другой код» has turned her link down, so he is back at the question about inviting and gets
  // through to the end alone.
  await walk(phone, [inviting, invitation, notifications]);
  await isAlone(phone);

  await follow(phone, used.code);
  await reads(phone, USED);
  await press(phone, 'Назад');
  await isAlone(phone);
  await reopen(phone);
  await isAlone(phone);
  // `count` doesn't wait, so it comes after `isAlone`, when the screen is there. The code from the
  // link must not be tried again after a restart.
  assert.equal(await phone.getByText(USED).count(), 0);

  await follow(phone, code);
  await arrive(phone, accepting);
  await goOn(phone, accepting);
  await isTogether(phone);

  await press(phone, 'Профиль и участники');
  await press(phone, 'Выйти из аккаунта');
  await press(phone, 'Выйти');
  await sees(phone, 'С возвращением.');
  await press(phone, 'Назад');
  await walk(phone, [welcome]);
  // The name that he gave when registering must not greet whoever uses the phone after him.
  assert.equal(await phone.getByPlaceholder('Имя').inputValue(), '');
});
