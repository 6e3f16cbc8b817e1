/*
 * Tries single controls in the gallery, without a pair or a game: notices, the time wheels and the
 * calendar. Each journey opens the gallery at the section it needs and works there with the mouse
 * and the keyboard. The checks look at positions and visible texts, and where something moves they
 * wait until it has come to rest or gone.
 */
import { strict as assert } from 'node:assert';
import type { Locator } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { galleryJourney } from '@/e2e/harness/journey';

/** Drags an element to the right by `x` pixels, slowly, and lets go. */
async function drag(thing: Locator, x: number) {
  const box = await thing.boundingBox();
  assert(box);
  const { mouse } = thing.page();
  const [left, top] = [box.x + box.width / 2, box.y + box.height / 2];
  await mouse.move(left, top);
  await mouse.down();
  // A drag of 50 makes 11 moves, from 0 to 50 in steps of 5, about one per frame. A distance that
  // isn't a multiple of 5 would stop short of it.
  for (let moved = 0; moved <= x; moved += 5) {
    await mouse.move(left + moved, top);
    await thing.page().waitForTimeout(16);
  }
  // The pause takes the speed out of the gesture, so that the distance decides and not a throw.
  await thing.page().waitForTimeout(200);
  await mouse.up();
}

galleryJourney('a notice goes back to its place, or away with the finger', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/?lasting#notices' });
  const host = phone.getByTestId('app-notice-host');
  await phone.getByRole('button', { name: 'Предложить' }).click();
  const offer = host.getByText('Отправлено');
  const place = await offer.boundingBox();
  // 50 pixels are too few to dismiss a notice, and the 70 further down are enough. The limit lies
  // between the two.
  await drag(offer, 50);
  await eventually(async () => assert.deepEqual(await offer.boundingBox(), place));

  await host.getByRole('button', { name: 'Перейти в диалог' }).click();
  const answer = host.getByText('Вот и диалог');
  await answer.waitFor();
  await drag(answer, 70);
  await answer.waitFor({ state: 'detached' });

  // The notice covers nothing of a short sheet, and a press beside the notice still closes that sheet.
  await phone.getByRole('button', { name: 'Над листом' }).click();
  await phone.getByRole('button', { name: 'Отправить' }).click();
  const sheet = phone.getByTestId('bottom-sheet');
  const [notice, panel] = [await host.boundingBox(), await sheet.boundingBox()];
  assert(notice && panel && notice.y + notice.height <= panel.y);
  // At 5 pixels from the left edge the press is level with the notice but beside it.
  await phone.mouse.click(5, notice.y + 10);
  await sheet.waitFor({ state: 'detached' });
});

galleryJourney('a time is chosen on two wheels', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#pickers' });
  const open = () => phone.getByRole('button', { name: 'Выбрать время' }).click();
  const finish = () => phone.getByRole('button', { name: 'Готово' }).click();
  const shows = (time: string) => phone.getByText(`время: ${time}`).waitFor();

  await open();
  await phone.getByRole('radio', { name: 'Часы 19', checked: true }).waitFor();
  await phone.getByRole('radio', { name: 'Часы 17' }).click();
  await phone.getByRole('radio', { name: 'Минуты 30' }).hover();
  // This is far more than the wheel can turn, so it has to stop at its last value, 59.
  await phone.mouse.wheel(0, 5000);
  await phone.getByRole('radio', { name: 'Минуты 59', checked: true }).waitFor();
  await finish();
  await shows('17:59');

  await open();
  await phone.getByRole('radio', { name: 'Часы 18' }).click();
  // Escape drops the choice: the hour 18 was picked but not confirmed, and 17:59 must remain.
  await phone.keyboard.press('Escape');
  await phone.getByRole('radio').first().waitFor({ state: 'detached' });
  await shows('17:59');

  await open();
  await phone.getByRole('button', { name: 'Без времени' }).click();
  await shows('нет');
});

galleryJourney('the calendar turns its months and shows what is planned', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#pickers' });
  const month = phone.getByRole('heading');
  const [name, year] = (await month.innerText()).split(' ');
  // Twelve months back is the same month a year earlier, so the name stays and only the year falls
  // by one. The turn of the year is crossed on the way.
  for (let step = 0; step < 12; step++) {
    await phone.getByRole('button', { name: 'Предыдущий месяц' }).click();
  }
  const yearAgo = `${name} ${Number(year) - 1}`;
  assert.equal(await month.innerText(), yearAgo);
  // Something is planned for every Friday.
  assert((await phone.getByRole('button', { name: ', есть планы' }).count()) >= 4);
  // Every month has a 15th. Choosing it must not turn the page.
  await phone.getByRole('button', { name: /^15 / }).click();
  assert.equal(await month.innerText(), yearAgo);
});
