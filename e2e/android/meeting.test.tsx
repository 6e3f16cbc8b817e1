/*
 * Takes her from the welcome page through registration to the main screen, where the partner joins
 * with her code. The back end supplies what the phone can't know: the mailed code, and the partner
 * who accepts.
 */
import {
  anna,
  celebration,
  invitation,
  inviting,
  notifications,
  questions,
  registration,
  welcome,
} from '@/e2e/harness/people';
import { pass, walk } from './walk';

walk('she signs up, invites him, and he finds her on the main screen', async (phone, backEnd) => {
  // Handed over as a function, because the code is mailed only after the steps that use this
  // registration have begun.
  let mailed = '';
  const signingUp = registration(anna, () => mailed);
  // `splice` takes the last step out of `signingUp` as well, so the first `pass` stops before the
  // confirmation and the second begins with it.
  const confirming = signingUp.splice(-1);
  await pass(phone, [welcome, ...questions(anna), celebration, ...signingUp]);
  await phone.sees('Подтверди email');
  mailed = await backEnd.mailedCode(anna.email);
  await pass(phone, [...confirming, inviting]);

  await phone.sees(invitation.heading);
  const code = (await phone.reads(/^[2-9A-HJ-NP-Z]{6}$/)).children.join('');
  await pass(phone, [invitation, notifications]);
  await phone.finds('tab', { name: 'Активности', selected: true });

  await phone.press('Профиль и участники', 'Подключить партнёра');
  await phone.tap('tab', 'Ввести код');
  // Left unfinished on purpose: `leaves` has to get out of the window with half a code in it.
  await phone.write('Код приглашения', 'ABC');
  await phone.leaves();

  await backEnd.partnerJoins('Борис', code);
  await phone.reads(/^Ваш партнёр теперь с вами/);
  for (const name of ['Игры', 'Наше']) {
    await phone.tap('tab', name);
    await phone.finds('tab', { name, selected: true });
  }
  await phone.tap('tab', /^Диалог/);
  // The way back names the tab that was open before the dialogue, here the last one of the loop.
  await phone.finds('button', { name: 'Вернуться: Наше' });
});
