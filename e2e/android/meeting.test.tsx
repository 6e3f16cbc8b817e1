import {
  anna,
  celebration,
  invitation,
  inviting,
  notifications,
  questions,
  registration,
  type Stop,
  welcome,
} from '@/e2e/harness/people';
import type { Phone } from './phone';
import { walk } from './walk';

async function pass(phone: Phone, way: Stop[]) {
  for (const { heading, choices = [], texts = {}, secret, next } of way) {
    await phone.sees(heading);
    for (const name of choices) await phone.tap('radio', name);
    for (const [label, text] of Object.entries(texts)) await phone.write(label, text);
    if (secret) await phone.write(secret[0], secret[1]());
    await phone.press(next);
  }
}

walk('she signs up, invites him, and he finds her on the main screen', async (phone, backEnd) => {
  let mailed = '';
  const signingUp = registration(anna, () => mailed);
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
  await phone.write('Код приглашения', 'ABC');
  await phone.leaves();

  await backEnd.partnerJoins('Борис', code);
  await phone.reads(/^Ваш партнёр теперь с вами/);
  for (const name of ['Игры', 'Наше']) {
    await phone.tap('tab', name);
    await phone.finds('tab', { name, selected: true });
  }
  await phone.tap('tab', /^Диалог/);
  await phone.finds('button', { name: 'Вернуться: Наше' });
});
