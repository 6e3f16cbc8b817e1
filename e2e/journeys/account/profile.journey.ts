/*
 * Changes profiles, settings and pairs from the profile page, and checks what the partner's phone
 * or a second phone then shows. Most steps go through the pages, while `anna` and `boris` reach
 * the same accounts directly, to prepare something or to wait until a change has arrived.
 * `confirm` takes the way that leaving a pair and deleting an account have in common.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { isAlone, isTogether, press, reads, reopen, sees, welcome, write } from '@/e2e/harness/people';
import { allowNotices } from '@/e2e/steps/notices';

const openProfile = (phone: Page) => press(phone, 'Профиль и участники');
/**
 * Without `checked` the switch is found in either state. With it, a switch in the other state
 * isn't found, so waiting for the locator also checks the state.
 */
const setting = (phone: Page, name: string, checked?: boolean) =>
  phone.getByRole('switch', { name, checked });

/** Without this value, the main screen shows a newcomer's first steps. */
const newcomers = { deviceValues: { 'activities-onboarding:v1': null } };

/**
 * The button that opens the warning and the one that carries the action out have the same name.
 * The consequence has to be read in between, as it depends on the action and on what the pair has
 * shared.
 */
async function confirm(phone: Page, action: string, consequence: string, word: string) {
  await openProfile(phone);
  await press(phone, 'Действия с аккаунтом');
  await press(phone, action);
  await reads(phone, consequence);
  await press(phone, 'Продолжить');
  await write(phone, 'Введи слово', word);
  await press(phone, action);
}

journey('a new name, photo and birthday show for the partner', async ({ openPair }) => {
  const { anna, hers, his } = await openPair();
  await openProfile(his);
  await his.getByRole('button', { name: 'День рождения · Анна 17 мая' }).waitFor();

  await openProfile(hers);
  await press(hers, 'Редактировать мои данные');
  await chooseFiles(hers, () => press(hers, 'Добавить фото профиля'), samplePicture());
  await hers.getByRole('button', { name: 'Изменить фото профиля' }).waitFor();
  await hers.getByPlaceholder('Имя').fill(' Аня ');
  await press(hers, 'Сохранить');
  await sees(his, 'Аня + Борис');
  // The photo may appear in several places, and a locator with more than one match would fail
  // without `first`. It need not be visible, only part of the page.
  await his.getByRole('img', { name: 'Фото · Аня' }).first().waitFor({ state: 'attached' });

  // The name was typed with spaces around it, and this comparison is exact: it holds only if they
  // were cut off. It also makes sure that the birthday has its new name before she opens it.
  await anna.until(({ sharedEvents }) => sharedEvents.some(({ title }) => title === 'День рождения · Аня'));
  await hers.getByRole('button', { name: 'День рождения · Аня' }).click();
  await hers.getByRole('button', { name: 'День: ' }).click();
  await hers.getByRole('radio', { name: '18', exact: true }).click();
  await press(hers, 'Сохранить');
  // His phone isn't reloaded: the day must change from 17 to 18 in front of him.
  await his.getByRole('button', { name: 'День рождения · Аня 18 мая' }).waitFor();
});

journey(
  'what is switched off stays off, also on another phone',
  async ({ newPair }) => {
    const { anna } = await newPair();
    const phone = await anna.openPhone();
    const settings = ['Показывать 18+', 'Настрой партнёра', 'Разрешить персональную подборку'];
    await openProfile(phone);
    // Looking for a switch that is on also proves that each of the three starts out on.
    for (const name of settings) await setting(phone, name, true).click();
    // The second phone opens only after the account holds the change, or it could still be given
    // the old choice.
    await anna.until(({ aiPreferences }) => aiPreferences.me?.enabled === false || null);

    // Permission is refused first, so that the same button has to explain what to do, and then to
    // work once permission is given.
    await allowNotices(phone, false);
    await press(phone, 'Разрешить уведомления на устройстве');
    await reads(phone, 'Разреши уведомления для «Kerno»');
    await allowNotices(phone, true);
    await press(phone, 'Разрешить уведомления на устройстве');
    await reads(phone, 'Уведомления включены');

    const another = await anna.openPhone();
    await openProfile(another);
    for (const name of settings) await setting(another, name, false).waitFor();
    await setting(another, 'Сообщения', true).waitFor();
    // This switch depends on the personal selection, so it must be off and locked as well.
    // `isDisabled` answers for the moment and doesn't wait for a change.
    assert.ok(await setting(another, 'Учитывать: Переписка', false).isDisabled());
  },
  { aiSelections: true },
);

journey('one leaves the pair, and who is alone invites from the profile', async ({ openPair }) => {
  // Анна counts as not yet asked about notifications, so the offer comes up at the end of this
  // journey.
  const { hers, his } = await openPair({ ...newcomers, anna: { profile: { notification_prompted: false } } });
  // The word is accepted with a capital letter and spaces around it.
  await confirm(his, 'Покинуть пару', 'У каждого останется своё', ' Покинуть ');
  await Promise.all([isAlone(his), isAlone(hers)]);

  await openProfile(hers);
  await press(hers, 'Подключить партнёра');
  await press(hers, 'Получить код приглашения');
  const code = await hers.getByText(/^[2-9A-HJ-NP-Z]{6}$/).innerText();

  await openProfile(his);
  // His own birthday stays with him after he has left the pair.
  await his.getByRole('button', { name: 'День рождения · Борис 3 ноября' }).waitFor();
  await press(his, 'Подключить партнёра');
  await his.getByRole('tab', { name: 'Ввести код' }).click();
  await write(his, 'Код приглашения', code);
  await press(his, 'Проверить приглашение');
  await press(his, 'Подключиться');
  await isTogether(his);

  // The offer of notifications opens only after the pairing sheet has closed.
  await hers.getByRole('dialog', { name: 'Подключить партнёра' }).waitFor({ state: 'detached' });
  await sees(hers, 'Борис + Анна');
  await press(hers, 'Закрыть');
  await press(hers, 'Включить уведомления');
  await isTogether(hers);
});

journey('who has left invites, and both have their history back', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair(newcomers);
  await boris.say('Где компас?');
  await anna.say('Компас в рюкзаке');
  // The two have written to each other by now, so the warning differs from the one in the journey
  // above.
  await confirm(his, 'Покинуть пару', 'Общая история останется у партнёра', ' Покинуть ');
  await Promise.all([isAlone(his), isAlone(hers)]);
  const { code } = await boris.call('invite_create');

  await openProfile(hers);
  await press(hers, 'Подключить партнёра');
  await hers.getByRole('tab', { name: 'Ввести код' }).click();
  await write(hers, 'Код приглашения', code);
  await press(hers, 'Проверить приглашение');
  await press(hers, 'Подключиться');
  await Promise.all([sees(hers, 'Борис + Анна'), isTogether(his)]);
  // Just one message is unread: his own doesn't count, and hers from before he left still waits
  // for him.
  await his.getByRole('tab', { name: 'Диалог, непрочитанных: 1' }).click();
  await reads(his, 'Компас в рюкзаке');
});

journey('an account is deleted, and the other signs out', async ({ openPair, expectError }) => {
  // Before his phone hears that the account is deleted, it may ask the server for news, and is refused.
  expectError(/status of 401/);
  const { boris, hers, his } = await openPair(newcomers);
  await confirm(his, 'Удалить аккаунт', 'Войти в этот аккаунт больше не получится', 'удалить');
  await sees(his, welcome.heading);
  // The account is gone from the server too, not just from the phone: its old access is refused.
  await assert.rejects(boris.state());
  await isAlone(hers);

  await openProfile(hers);
  await press(hers, 'Выйти из аккаунта');
  await press(hers, 'Выйти');
  await sees(hers, 'С возвращением.');
  // The sign-out has to outlast a restart.
  await reopen(hers);
  await sees(hers, 'С возвращением.');
});
