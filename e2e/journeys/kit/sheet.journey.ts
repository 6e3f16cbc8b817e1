import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { galleryJourney } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';

const sheets = { path: '/#sheets', reducedMotion: 'no-preference' } as const;

/** Waits until exactly `expected` sheets are open. */
async function count(phone: Page, expected: number) {
  const open = phone.getByTestId('bottom-sheet');
  if (expected > 0) await open.nth(expected - 1).waitFor();
  await open.nth(expected).waitFor({ state: 'detached' });
}

async function top(phone: Page): Promise<number> {
  const box = await phone.getByTestId('bottom-sheet').last().boundingBox();
  assert(box);
  return box.y;
}

const standsAt = (phone: Page, y: number) => eventually(async () => assert.equal(await top(phone), y));

/**
 * Waits until so many sheets are open and the topmost is at rest, and returns the position of its upper edge. It counts
 * frames and not time: on a busy machine a sheet may stand still on its way.
 */
async function rest(phone: Page, sheets = 1): Promise<number> {
  await count(phone, sheets);
  await phone.evaluate(`new Promise((rests) => {
    const sheet = [...document.querySelectorAll('[data-testid=bottom-sheet]')].at(-1);
    let last, still = 0;
    requestAnimationFrame(function next() {
      const { top } = sheet.getBoundingClientRect();
      still = top === last && top < innerHeight ? still + 1 : 0;
      last = top;
      if (still === 10) rests();
      else requestAnimationFrame(next);
    });
  })`);
  return top(phone);
}

/** Takes the sheet by its handle and moves it down so far, without letting go. */
async function pull(phone: Page, distance: number) {
  const handle = (await top(phone)) + 12;
  await phone.mouse.move(100, handle);
  await phone.mouse.down();
  await phone.mouse.move(100, handle + distance, { steps: 8 });
  // A finger that rests before it lets go doesn't throw the sheet.
  await phone.waitForTimeout(150);
}

galleryJourney('a sheet follows the finger, and closes only when it was meant', async ({ openPhone }) => {
  const phone = await openPhone(sheets);
  await press(phone, 'Меню');
  const open = await rest(phone);

  await pull(phone, 90);
  await standsAt(phone, open + 90);
  await phone.mouse.up();
  assert.equal(await rest(phone), open);

  await pull(phone, -60);
  assert.equal(await top(phone), open);
  await phone.mouse.up();

  // The sheet can be dragged by its content too. Then the button under the finger isn't pressed.
  const entry = await phone.getByRole('button', { name: 'Переслать' }).boundingBox();
  assert(entry);
  await phone.mouse.move(100, entry.y + 20);
  await phone.mouse.down();
  await phone.mouse.move(100, entry.y + 80, { steps: 8 });
  await standsAt(phone, open + 60);
  await phone.waitForTimeout(150);
  await phone.mouse.up();
  assert.equal(await rest(phone), open);
  await phone.getByText('Нажато: ничего').waitFor();

  // The sheet is let go, and caught on its way back.
  await pull(phone, 95);
  await standsAt(phone, open + 95);
  // Both are sent at once: the sheet would be back before a script had waited for the first.
  await Promise.all([phone.mouse.up(), phone.mouse.down()]);
  assert((await rest(phone)) > open);
  await phone.mouse.up();
  assert.equal(await rest(phone), open);

  await pull(phone, 130);
  await phone.mouse.up();
  await count(phone, 0);

  // A sheet that asks before it closes comes back when it has been dragged away.
  await press(phone, 'Вопрос');
  const asking = await rest(phone);
  await pull(phone, 120);
  await phone.mouse.up();
  await phone.getByText('Выйти из игры?').waitFor();
  assert((await rest(phone)) <= asking);
  await press(phone, 'Выйти');
  await count(phone, 0);
});

galleryJourney('every way out of a sheet closes the topmost one', async ({ openPhone }) => {
  const phone = await openPhone(sheets);
  await press(phone, 'Меню');
  await rest(phone);
  await press(phone, 'Лист над листом');
  await rest(phone, 2);
  await phone.keyboard.press('Escape');
  await count(phone, 1);

  await press(phone, 'Лист над листом');
  await rest(phone, 2);
  await press(phone, 'Удалить насовсем');
  await phone.getByText('Удалено').waitFor();
  await count(phone, 1);
  await phone.mouse.click(100, 100);
  await count(phone, 0);
  await phone.getByRole('button', { name: 'Меню' }).and(phone.locator(':focus')).waitFor();

  await press(phone, 'Экран');
  await press(phone, 'Ещё экран');
  await press(phone, 'Меню на месте');
  await rest(phone);
  await phone.keyboard.press('Escape');
  await count(phone, 0);
  const screens = phone.getByTestId('full-screen');
  await press(phone, 'Закрыть');
  await screens.nth(1).waitFor({ state: 'detached' });
  await phone.keyboard.press('Escape');
  await screens.first().waitFor({ state: 'detached' });
});

galleryJourney('what scrolls in a sheet stays within reach', async ({ openPhone }) => {
  const phone = await openPhone({ ...sheets, hasTouch: true, isMobile: true });
  const session = await phone.context().newCDPSession(phone);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 200, y }] });
  const swipe = async (from: number, to: number) => {
    await touch('touchStart', from);
    for (let step = 1; step <= 10; step++) {
      await touch('touchMove', from + ((to - from) * step) / 10);
      await phone.waitForTimeout(16);
    }
    await phone.waitForTimeout(150);
  };

  await press(phone, 'Список');
  const open = await rest(phone);
  const first = phone.getByText(/^1\. /);
  const place = await first.boundingBox();
  assert(place);

  await swipe(700, 400);
  await touch('touchEnd');
  await eventually(async () => assert(((await first.boundingBox())?.y ?? 0) < place.y - 200));
  await swipe(400, 460);
  assert.equal(await top(phone), open);
  await touch('touchEnd');

  await swipe(300, 800);
  await touch('touchEnd');
  await eventually(async () => assert.equal((await first.boundingBox())?.y, place.y));
  await rest(phone);
  await swipe(400, 480);
  await standsAt(phone, open + 80);
  await touch('touchEnd');
  assert.equal(await rest(phone), open);

  await phone.keyboard.press('Escape');
  await count(phone, 0);
  // The focused field of a form shows between the header and the footer, not covered by the fade above the footer.
  await press(phone, 'Форма');
  await phone.getByRole('button', { name: 'Сохранить' }).hover();
  const footer = await phone.getByRole('button', { name: 'Сохранить' }).boundingBox();
  const header = await phone.getByTestId('screen-header').boundingBox();
  assert(footer && header);
  for (const name of ['Поле 14', 'Поле 1', 'Поле 12']) {
    const field = phone.getByRole('textbox', { name, exact: true });
    await field.focus();
    await eventually(async () => {
      const box = await field.boundingBox();
      assert(
        box && box.y >= header.y + header.height && box.y + box.height <= footer.y - 28,
        `${name} is covered`,
      );
    });
  }
});
