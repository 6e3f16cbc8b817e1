/*
 * Goes through the activities tab as a newcomer, as someone browsing, and as someone for whom 18+
 * is off. The journeys act on the page and use the accounts' own calls to prepare records or to
 * see what has reached the server. Dialogs lie over one another here, so several checks are about
 * which one is left after Escape. Checks that something is absent come after a wait for something
 * present, since an unfinished page would satisfy them too.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { journey } from '@/e2e/harness/journey';
import { firstStep, press, reads, reopen, sees, write } from '@/e2e/harness/people';
import { activityOnboardingKey } from '@/features/catalogue/firstSteps/activityOnboarding';
import { dailyIntroKey } from '@/host/device/intros';

/**
 * `state` narrows the match by role state: with `{ checked: true }` the locator finds the box only
 * once it is ticked.
 */
const option = (phone: Page, name: string, state = {}) => phone.getByRole('checkbox', { name, ...state });
const back = (phone: Page) => phone.keyboard.press('Escape');
const dailyIntro = '5 минут в день для укрепления отношений';

journey('a newcomer takes the first steps, and gets the daily intro once', async ({ newPair }) => {
  const { anna, boris } = await newPair();
  // The onboarding value is JSON cut off in the middle, which can't be parsed. The first steps
  // must appear all the same.
  const phone = await anna.openPhone({
    deviceValues: { [activityOnboardingKey]: '{"spark":tr', [dailyIntroKey]: null },
  });

  await press(phone, 'Заполни «Мои тонкости», следующий шаг');
  await reads(phone, 'Ответы увидит Борис');
  await press(phone, 'Начать');
  await option(phone, 'Дашь побыть одной').click();
  await press(phone, 'Подтвердить ответ и продолжить');
  await option(phone, 'Непрошеные советы').click();

  // The application is closed before she is done, and she goes on after a restart.
  await reopen(phone);
  await press(phone, 'Заполни «Мои тонкости», следующий шаг');
  await press(phone, 'Продолжить');
  // This option was ticked but not confirmed before the restart, so both the place in the
  // questions and the unconfirmed tick have to survive it.
  await option(phone, 'Непрошеные советы', { checked: true }).waitFor();
  await press(phone, 'Подтвердить ответ и продолжить');
  // The last question has no answer yet, and saving stays disabled until the text below is
  // written.
  await phone.getByRole('button', { name: 'Сохранить ответы', disabled: true }).waitFor();
  await write(phone, 'Свой ответ', 'Печь блины');

  await anna.goOffline();
  await press(phone, 'Сохранить ответы');
  await reads(phone, 'Твои тонкости сохранены на устройстве');
  await reads(phone, 'Ответы ожидают отправки.');
  await anna.goOnline();
  // `me` is Анна here too, although Борис's account reads the state. `until` hands back the value
  // that the callback found.
  const { answers } = await boris.until((state) => state.personalNuances.me);
  assert.deepEqual(answers.at(-1), { choices: [], text: 'Печь блины' });

  await press(phone, 'Выбрать настроение');
  await phone.getByRole('radio', { name: 'На подъёме' }).click();
  await press(phone, 'Открыть подборку');
  await phone.getByText('Подборка из идей на сегодня.').first().waitFor();
  await back(phone);

  await sees(phone, dailyIntro);
  await press(phone, 'Хорошо');
  await reopen(phone);
  await press(phone, 'Избранные активности');
  await reads(phone, 'Открой активность и выбери в её меню «В избранное»');
  // `count` doesn't wait. The favourites' text above has to be on the page first, or a page still
  // loading would give zero.
  assert.equal(await phone.getByText(new RegExp(`Первые шаги|${dailyIntro}`)).count(), 0);

  // Анна has chosen a mood by now, yet on Борис's phone that step is still not done: each of them
  // has their own first steps.
  await firstStep(
    await boris.openPhone({ deviceValues: { [activityOnboardingKey]: null } }),
    'Выбери настроение, не выполнено',
  );
});

journey('a category and the favourites stay open under what they have opened', async ({ newPair }) => {
  const { anna } = await newPair({ actions: [['boris', { type: 'DATE_SAVE', id: 'date-1' }]] });
  const phone = await anna.openPhone();
  const intro = phone.getByRole('dialog', { name: 'Выбирай карточки под настроение' });

  await press(phone, 'Все: Узнать друг друга лучше');
  const head = await intro.getByTestId('intro-head').boundingBox();
  assert.ok(head);
  // The drag starts 14 pixels below the head's top edge and ends 150 below it, 136 pixels down in
  // eight moves, which must be enough to dismiss the intro.
  await phone.mouse.move(200, head.y + 14);
  await phone.mouse.down();
  await phone.mouse.move(200, head.y + 150, { steps: 8 });
  await phone.mouse.up();
  await intro.waitFor({ state: 'detached' });

  await phone.getByRole('button', { name: 'Наше начало' }).click();
  await press(phone, 'Показать');
  await phone.getByTestId('activity-prompt-card').first().waitFor();
  await back(phone);
  await phone.getByRole('dialog', { name: 'Узнать друг друга лучше' }).waitFor();
  await back(phone);

  await press(phone, 'Избранные активности');
  await phone.getByRole('button', { name: 'Ужин на ковре' }).click();
  // The favourites are hidden while the activity is open, and Escape must bring the same dialog
  // back instead of leading to the tab.
  await phone.getByRole('dialog', { name: 'Избранное' }).waitFor({ state: 'hidden' });
  await back(phone);
  await phone.getByRole('dialog', { name: 'Избранное' }).waitFor();
});

journey('who has 18+ off finds none of it on the tab or among the favourites', async ({ openPair }) => {
  const adult = catalogueMaterials.find(({ categoryId }) => categoryId === 'hot');
  const mild = catalogueMaterials.find((material) => !materialAdult(material));
  assert.ok(adult && mild);
  const { anna, hers, his } = await openPair({ boris: { minor: true } });
  // Four favourites: an adult material, a card named by its id, an id that stands for nothing, and
  // a mild material. Only the last may remain for a reader without 18+.
  for (const id of [adult.id, 'wish-cards-dark-2', 'no-such-card', mild.id]) {
    await anna.send({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id } });
  }
  // The negative lookahead leaves out the close button, so that what is counted are the
  // favourites.
  const rows = (phone: Page) => phone.getByRole('dialog').getByRole('button', { name: /^(?!Закрыть)/ });
  const seesNoneOfIt = async (phone: Page) => {
    // The mild row is awaited first, because an empty list would pass the other two checks.
    // `nth(1)` is the second row, so its absence means that one row is left.
    await rows(phone).filter({ hasText: 'Какой настрой?' }).waitFor();
    await rows(phone).nth(1).waitFor({ state: 'detached' });
    assert.doesNotMatch(await phone.locator('body').innerText(), /18\+|Табу|Разогрев/);
  };

  await press(his, 'Избранные активности');
  await seesNoneOfIt(his);

  await press(hers, 'Избранные активности');
  // `nth(2)` is the third row. Seeing it proves that more than the mild one was listed before 18+
  // is switched off, and the open list then has to shrink without being opened again.
  await rows(hers).nth(2).waitFor();
  await anna.send({ type: 'SPARK_ADULT', person: 'me', choice: 'blocked' });
  await seesNoneOfIt(hers);
});
