import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { journey } from '@/e2e/harness/journey';
import {
  accepting,
  anna,
  arrive,
  boris,
  goOn,
  invitationCode,
  inviting,
  isAlone,
  isTogether,
  notifications,
  press,
  reads,
  reopen,
  sees,
  signingUp,
  walk,
  writtenDown,
} from '@/e2e/harness/people';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const later = { ...inviting, next: 'Приглашу позже' };

/** Starts the application by the link of an invitation, as from a chat. */
async function startBy(phone: Page, link: string) {
  await writtenDown(phone);
  await phone.goto(link);
}

/** Checks that the two have come together without a word of a failure. */
async function hasNotFailed(phone: Page) {
  await sees(phone, notifications.heading);
  // Gives a notice the time to come. It would still be there.
  await writtenDown(phone);
  assert.equal(await phone.getByText('Партнёр уже подключён').count(), 0);
}

journey('whoever invites later sends a link that lives for a week', async (world) => {
  const { openPhone, mailedCode, passTime } = world;
  const hers = await openPhone();
  await walk(hers, [...signingUp(anna, mailedCode), later, notifications]);
  await isAlone(hers);

  await passTime(7 * DAY - HOUR);
  await reopen(hers);
  await hers.getByRole('button', { name: 'Пригласи партнёра, следующий шаг' }).click();
  await press(hers, 'Получить код приглашения');
  await press(hers, 'Скопировать ссылку');
  await reads(hers, 'Ссылка скопирована');
  const link = await hers.evaluate<string>('navigator.clipboard.readText()');

  // He has stopped at the question whether she is here already, and reads her message days later.
  const his = await openPhone();
  await walk(his, signingUp(boris, mailedCode));
  await sees(his, inviting.heading);
  await passTime(7 * DAY - HOUR);
  await startBy(his, link);
  await arrive(his, accepting);
  await reads(his, 'Анна');
  await goOn(his, accepting);
  await hasNotFailed(his);
  await walk(his, [notifications]);
  await isTogether(his);
});

journey('two who have opened each other’s link are together, whoever accepts first', async (world) => {
  const { openPhone, newAccount, mailedCode } = world;
  const hers = await newAccount('Анна', anna.email);
  const { code } = await hers.call('invite_create');
  const his = await openPhone();
  await walk(his, [...signingUp(boris, mailedCode), inviting]);
  const own = await invitationCode(his);
  await startBy(his, `${new URL(his.url()).origin}/?code=${code}`);
  await arrive(his, accepting);
  await reads(his, 'Анна');
  const news = his.getByText('Ваш партнёр теперь с вами в «Kerno».');
  await Promise.all([news.waitFor(), hers.call('invite_accept', { code: own })]);
  // Another notice would wait behind this one.
  await news.waitFor({ state: 'detached' });
  await hasNotFailed(his);
});
