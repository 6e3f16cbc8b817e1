import { strict as assert } from 'node:assert';
import type { Locator, Page } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { anna, celebration, press, questions, sees, walk, welcome } from '@/e2e/harness/people';
import { field, messages, openDialogue, write } from '@/e2e/steps/dialogue';
import { editor, openShelf } from '@/e2e/steps/space';
import { activityOnboardingKey } from '@/features/catalogue/firstSteps/activityOnboarding';

const chosen = (phone: Page, name: string) =>
  phone.getByRole('radio', { name, exact: true, checked: true }).waitFor();
const focused = (control: Locator) => control.and(control.page().locator(':focus')).waitFor();

async function keys(phone: Page, ...names: string[]) {
  for (const name of names) await phone.keyboard.press(name);
}

/**
 * Presses the browser's Back, and waits until the application has gone forward again to its own entry in the browser's
 * history. Before that, it wouldn't notice the next press.
 */
async function goBack(phone: Page) {
  await phone.evaluate(`new Promise((returned) => {
    addEventListener('popstate', ({ state }) => state?.entry === 'own' && returned());
    history.back();
  })`);
}

journey('the way in is walked with the keyboard alone', async ({ openPhone }) => {
  const phone = await openPhone({ viewport: { width: 1280, height: 800 } });
  const heading = (name: string) => phone.getByRole('heading', { name });
  await focused(heading(welcome.heading));
  await keys(phone, 'Tab', 'Enter');

  await focused(heading('Как тебя называет'));
  await keys(phone, 'Tab');
  const name = phone.getByRole('textbox');
  await focused(name);
  assert.equal(await name.evaluate((input) => getComputedStyle(input).outlineWidth), '2px');
  await phone.keyboard.type('Анна');
  await keys(phone, 'Tab', 'Space');
  await chosen(phone, 'Мужской');
  await keys(phone, 'ArrowRight');
  await chosen(phone, 'Женский');
  await keys(phone, 'Tab', 'Enter');
  await focused(heading('Добавь своё фото'));
  await phone.getByRole('button', { name: 'Пропустить' }).press('Enter');

  await focused(heading('Когда твой день рождения?'));
  await keys(phone, 'Tab', 'ArrowDown', 'ArrowDown', 'Tab', 'Tab', 'ArrowUp', 'Tab');
  await focused(phone.getByRole('button', { name: 'Дальше' }));
  for (const row of ['День: 3', 'Месяц: Январь', 'Год: 1999']) await chosen(phone, row);

  await keys(phone, 'Enter');
  await walk(phone, questions(anna).slice(-1));
  // A wide window doesn't make the mascot grow over the greeting.
  await sees(phone, celebration.heading);
  const mascot = await phone.getByTestId('registration-screen').locator('img').first().boundingBox();
  assert.equal(mascot?.width, 320);
});

journey('a mouse skips one page, and turns a wheel by one row', async ({ openPhone }) => {
  const phone = await openPhone();
  await walk(phone, [welcome, ...questions(anna).slice(0, 1)]);
  await sees(phone, 'Добавь своё фото');
  await phone.getByRole('button', { name: 'Пропустить' }).dblclick({ delay: 60 });

  const year = phone.getByRole('radiogroup', { name: 'Год' });
  await year.hover();
  await phone.mouse.wheel(0, -120);
  await chosen(phone, 'Год: 1999');
  await phone.keyboard.press('Tab');
  await eventually(async () => assert.equal(await year.evaluate((wheel) => wheel.scrollTop % 46), 0));
  await phone.mouse.down();
  await phone.mouse.move(100, 300, { steps: 5 });
  await phone.mouse.up();
  assert.equal(await phone.evaluate('String(getSelection())'), '');

  for (const page of ['Добавь своё фото', 'Как тебя называет', welcome.heading]) {
    await goBack(phone);
    await sees(phone, page);
  }
});

journey("the browser's Back closes layer after layer, and leaves only then", async ({ newPair }) => {
  const phone = await (await newPair()).anna.openPhone();
  const tab = (name: string, state = {}) => phone.getByRole('tab', { name, ...state });
  const sheet = phone.getByRole('dialog');

  await tab('Игры').click();
  await tab('Диалог').click();
  await field(phone).waitFor();
  await goBack(phone);
  await tab('Игры', { selected: true }).waitFor();
  for (const opener of ['Профиль и участники', 'Открыть подборку на сегодня']) {
    await press(phone, opener);
    await sheet.first().waitFor();
    await goBack(phone);
    await tab('Игры', { selected: true }).waitFor();
  }
  await goBack(phone);
  await tab('Активности', { selected: true }).waitFor();

  await phone.evaluate('history.back()');
  await phone.waitForURL(/health/);
});

/** Presses Tab and Shift+Tab many times, and returns the names of all controls outside the layer that got the focus. */
async function stopsOutside(layer: Locator): Promise<string[]> {
  const stops: string[] = [];
  for (const key of ['Tab', 'Shift+Tab'].flatMap((name) => Array<string>(12).fill(name))) {
    await layer.page().keyboard.press(key);
    const stop = await layer.evaluate((element) => {
      const focus = document.activeElement;
      return element.contains(focus) || focus === document.body ? [] : (focus?.ariaLabel ?? 'no name');
    });
    stops.push(...[stop].flat());
  }
  return stops;
}

journey('Tab does not reach what lies under a sheet, the dialogue or its menu', async ({ newPair }) => {
  const { anna, boris } = await newPair();
  await boris.say('Привет');
  const phone = await anna.openPhone();
  const sheet = phone.getByRole('dialog');

  await press(phone, 'Профиль и участники');
  assert.deepEqual(await stopsOutside(sheet), []);
  // A layer that was opened from the profile gives the focus back when it closes.
  for (const name of ['Редактировать мои данные', 'Выйти из аккаунта']) {
    const opener = phone.getByRole('button', { name });
    await opener.press('Enter');
    await opener.waitFor({ state: 'detached' });
    await keys(phone, 'Escape');
    await focused(opener);
  }
  await keys(phone, 'Escape');
  await openDialogue(phone);
  assert.deepEqual(await stopsOutside(phone.getByTestId('dialogue-screen')), []);
  // The sheet with a message's actions is drawn inside the dialogue, and not in a window that shuts off all else. Tab
  // must stay in the sheet all the same.
  const message = phone.getByLabel('Привет', { exact: true });
  await message.press('Enter');
  await sheet.getByRole('button', { name: 'Ответить' }).waitFor();
  assert.deepEqual(await stopsOutside(sheet), []);
  await keys(phone, 'Escape');
  await focused(message);
});

journey('closing a layer leads back to what has opened it', async ({ newPair }) => {
  const phone = await (await newPair()).anna.openPhone({ reducedMotion: 'no-preference' });
  const opener = (name: string) => phone.getByRole('button', { name, exact: true });
  const path = ['Наше начало', 'Меню активности'];
  // An introduction comes together with the cards, in a window above theirs.
  await opener('Наше начало').press('Enter');
  await phone.getByRole('heading', { name: 'Выбирай карточки' }).waitFor();
  await keys(phone, 'Escape');
  await opener('Меню активности').press('Enter');
  await focused(phone.getByRole('menuitem', { name: 'Поделиться' }));
  for (const name of path.reverse()) {
    await keys(phone, 'Escape');
    await focused(opener(name));
  }

  // A new note gets the focus, so that she can write at once.
  await openShelf(phone, 'Заметки');
  await keys(phone, 'Tab');
  await opener('Добавить заметку').press('Enter');
  await editor(phone).locator('[contenteditable]:focus').waitFor();
  await phone.keyboard.type('Хлеб');
  await editor(phone).getByRole('heading', { name: 'Хлеб' }).waitFor();
  await keys(phone, 'Escape');
  await focused(opener('Добавить заметку'));
});

journey('a card that is held on a busy machine opens its menu alone', async ({ newPair }) => {
  const { anna } = await newPair({ actions: [['boris', { type: 'MOOD_REQUEST' }]] });
  const phone = await anna.openPhone();
  await openDialogue(phone);
  await messages(phone, 'Выбери своё настроение').getByRole('button').hover();
  // A hold opens the card's menu. Here the page is blocked before the button in the card notices the hold, and the
  // release must still not count as a press.
  await phone.evaluate(`addEventListener('pointerdown', () => setTimeout(() => {
    for (const end = performance.now() + 600; performance.now() < end; );
  }, 430))`);
  await phone.mouse.down();
  await phone.waitForTimeout(500);
  await phone.mouse.up();
  await phone.getByRole('button', { name: 'Ответить' }).waitFor();
  assert.equal(await phone.getByText('Как ты сейчас?').count(), 0);
});

journey('the room beside the mascot belongs to the page beneath it', async ({ newPair }) => {
  const phone = await (await newPair()).anna.openPhone();
  const mascot = phone.getByRole('button', { name: 'Открыть подборку на сегодня' });
  await mascot.hover();
  const reached = await mascot.evaluate((button) => {
    const { right, bottom } = button.getBoundingClientRect();
    return document.elementFromPoint(right + 20, bottom - 20)?.closest('[data-testid=catalogue]') !== null;
  });
  assert.ok(reached);
});

journey('on a small phone the mascot leaves the first controls free', async ({ newPair }) => {
  const { anna } = await newPair({ deviceValues: { [activityOnboardingKey]: '{"spark":true}' } });
  const phone = await anna.openPhone({ viewport: { width: 360, height: 640 } });
  const mascot = phone.getByRole('button', { name: 'Открыть подборку на сегодня' });
  // Where the page is empty, the mascot has room.
  await phone.getByRole('tab', { name: 'Наше' }).click();
  await mascot.waitFor();
  for (const [tab, tile] of [
    ['Активности', /^Какой настрой/],
    ['Игры', /^Кто из нас/],
  ] as const) {
    await phone.getByRole('tab', { name: tab }).click();
    await phone.getByRole('button', { name: tile }).click({ trial: true });
    assert.equal(await mascot.count(), 0);
  }

  // With the questionnaire and a mood, all of a newcomer's first steps are done. Their card is gone, the tiles move up,
  // and the mascot has room.
  await phone.getByRole('tab', { name: 'Активности' }).click();
  const answers = [['space'], ['advice'], ['talk']].map((choices) => ({ choices, text: '' }));
  await anna.send(
    { type: 'MY_NUANCES_SAVE', person: 'me', revision: 'first', answers },
    { type: 'MOOD', mood: 'Норм' },
  );
  await mascot.waitFor();
});

journey('the first page fetches its picture beside the script, and no analytics', async ({ openPhone }) => {
  const phone = await openPhone();
  await sees(phone, welcome.heading);
  const fetched: { name: string; initiatorType: string }[] = await phone.evaluate(
    `performance.getEntriesByType('resource').map((entry) => entry.toJSON())`,
  );
  assert.equal(fetched.find(({ name }) => name.includes('heart-hug'))?.initiatorType, 'link');
  for (const { name } of fetched.filter(({ name }) => name.endsWith('.js'))) {
    const script = await (await phone.request.get(name)).text();
    assert.ok(!script.includes('reloadRemoteConfigAsync'), `${name} holds the analytics client`);
  }
});

journey('the keyboard goes on beside what has vanished under it', async ({ newPair }) => {
  const phone = await (await newPair()).anna.openPhone();
  const tab = phone.getByRole('tab', { name: 'Диалог' });
  await tab.press('Enter');
  await focused(phone.getByRole('button', { name: /^Вернуться/ }));
  await keys(phone, 'Escape');
  await focused(tab);

  await openShelf(phone, 'Желания');
  const invites = phone.getByRole('button', { name: 'Добавить желание' }).last();
  const wish = phone.getByRole('button', { name: /^Суздаль/ });
  await invites.press('Enter');
  await phone.getByRole('textbox', { name: 'Название желания' }).fill('Суздаль');
  await phone.getByRole('button', { name: 'Сохранить' }).press('Enter');
  await focused(wish);
  await wish.press('Enter');
  await phone.getByRole('button', { name: 'Удалить' }).press('Enter');
  const question = phone.getByRole('dialog', { name: 'Удалить желание?' });
  await question.getByRole('button', { name: 'Удалить' }).press('Enter');
  await focused(invites);

  await phone.getByRole('tab', { name: 'Активности' }).click();
  await press(phone, 'Мои тонкости');
  await press(phone, 'Начать');
  await focused(phone.getByRole('checkbox', { name: 'Выслушаешь' }));
  await keys(phone, 'Escape');
  await phone.getByRole('dialog').waitFor({ state: 'detached' });

  // What leaving the pair means stands under the question, so the focus goes to the question and not to the button.
  await press(phone, 'Профиль и участники');
  const actions = phone.getByRole('button', { name: 'Действия с аккаунтом' });
  await actions.press('Enter');
  await phone.getByRole('button', { name: 'Покинуть пару' }).press('Enter');
  await focused(phone.getByRole('heading', { name: 'Покинуть пару?' }));
  await phone.getByRole('button', { name: 'Продолжить' }).waitFor();
  await keys(phone, 'Escape');
  await focused(actions);
  await keys(phone, 'Escape');
  await phone.getByRole('dialog').waitFor({ state: 'detached' });

  await openDialogue(phone);
  for (const text of ['один', 'два', 'три']) await write(phone, text);
  await messages(phone, 'два').locator('[tabindex="0"]').first().press('Enter');
  // Enter on the sheet's title must do nothing.
  await phone.getByRole('heading', { name: 'Сообщение' }).press('Enter');
  for (const name of ['Удалить', 'Удалить сообщение']) {
    await phone.getByRole('button', { name, exact: true }).press('Enter');
  }
  await focused(messages(phone, 'три').locator('[tabindex="0"]').first());

  await phone.getByRole('button', { name: 'Записать голосовое' }).press('Enter');
  // Waits until two seconds are recorded, since a recording that is too short is dropped.
  await phone
    .getByRole('timer')
    .getByText(/^0:0[2-9]/)
    .waitFor();
  await phone.getByRole('button', { name: 'Остановить запись' }).press('Enter');
  await phone
    .getByRole('button', { name: 'Отправить голосовое' })
    .and(phone.locator(':focus'))
    .press('Enter');
  await focused(phone.getByRole('button', { name: 'Записать голосовое' }));
  await keys(phone, 'Shift+Tab', 'Tab');
  await focused(phone.getByRole('button', { name: 'Записать голосовое' }));
});

journey('a key that is struck twice, or held, presses one thing', async ({ newPair }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone({ viewport: { width: 800, height: 400 } });
  await phone.getByRole('tab', { name: 'Активности' }).click();
  const heading = phone.getByRole('heading', { name: 'Твой вайб' });
  const height = async () => (await heading.boundingBox())?.y ?? 0;
  await heading.evaluate((element) => {
    element.tabIndex = -1;
    element.focus();
  });
  await phone.keyboard.down('Space');
  await eventually(async () => assert((await height()) < -100));
  // The heading isn't a control, so Space scrolls the page. While the page moves, the browser may skip a press.
  await eventually(async () => {
    await phone.keyboard.down('Space');
    assert((await height()) < -400);
  });
  await phone.keyboard.up('Space');

  await press(phone, 'Профиль и участники');
  await phone.getByRole('button', { name: /День рождения · Анна/ }).click();
  const deletes = phone.getByRole('button', { name: 'Удалить дату' });
  const question = phone.getByText('Удалить дату и её повторы?');
  await deletes.press('Enter');
  await question.waitFor();
  await focused(deletes);
  await phone.keyboard.press('NumpadEnter');
  await phone.getByRole('button', { name: 'Оставить' }).press('Enter');

  await deletes.focus();
  await phone.keyboard.down('Enter');
  await question.waitFor();
  await focused(deletes);
  // This second `down` is a repeat: the browser tells the page that the key has been held.
  await phone.keyboard.down('Enter');
  await phone.keyboard.up('Enter');
  await question.waitFor();
  assert.ok((await anna.state()).sharedEvents.some(({ profileKey }) => profileKey === 'birthday:me'));
});

journey('a finger never brings up the keyboard by closing something', async ({ newPair }) => {
  const phone = await (await newPair()).anna.openPhone({ hasTouch: true, isMobile: true });
  // By a key and not by a tap: the next tap, close to this one, would count as the second half of a double tap.
  await phone.getByRole('tab', { name: 'Диалог' }).press('Enter');
  await field(phone).tap();
  await phone.getByRole('button', { name: 'Прикрепить к сообщению' }).tap();
  await phone.getByRole('dialog').waitFor();
  await keys(phone, 'Escape');
  await phone.getByRole('dialog').waitFor({ state: 'detached' });
  // The focus goes to the control beside the text field. In the field, it would bring up the phone's keyboard.
  await focused(phone.getByRole('button', { name: 'Записать голосовое' }));
});
