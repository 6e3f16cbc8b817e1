/*
 * Follows wishes on the shelf and the board, from a linked page and a picture to a saved moment,
 * and through edits that meet bad input, a deletion or the partner's own changes. What one person
 * does on a page is mostly checked in the other's state or on the other's phone, so a step passes
 * only when the change has travelled. Mouse moves go through `drag`, which measures its target
 * with `middleOf` just before pressing. The order of steps is part of each case, above all where
 * both have the same wish open.
 */
import { strict as assert } from 'node:assert';
import type { Locator, Page } from 'playwright-core';
import { comesTrue } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { openShelf } from '@/e2e/steps/space';
import { wish } from '@/features/space/wishes/testing/wish';

/**
 * Exact, because 'Сохранить' would otherwise also match 'Сохранить момент'.
 */
const button = (phone: Page, name: string) => phone.getByRole('button', { name, exact: true });

async function middleOf(thing: Locator) {
  // The box is relative to the window, as the mouse's coordinates are. It is null for an element
  // that isn't visible, and the assertion then ends the journey.
  const box = await thing.boundingBox();
  assert(box);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

async function drag(thing: Locator, dx: number, dy: number) {
  const { mouse } = thing.page();
  // Scrolling comes before measuring, since it would make a measured position wrong.
  await thing.scrollIntoViewIfNeeded();
  const { x, y } = await middleOf(thing);
  await mouse.move(x, y);
  await mouse.down();
  // Eight moves in between, and not one jump: a drag by 120 advances 15 pixels at a time.
  await mouse.move(x + dx, y + dy, { steps: 8 });
  await mouse.up();
}

journey('a wish goes onto the board, comes true and becomes a moment', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  const link = 'https://www.domiki.example/u-morya';
  const page = { url: link, title: 'Домик у моря', description: 'Сосны и тишина', preview: 'ready' };
  for (const phone of [hers, his]) {
    // Both phones get this fixed answer for the preview, so the journey needs no real page. It
    // must be in place before an address is typed.
    await phone.route('**/link-preview?*', (route) => route.fulfill({ json: page }));
    await openShelf(phone, 'Желания');
  }

  // The wish gets its name from the linked page, and its picture from her.
  await button(hers, 'Добавить желание').first().click();
  await hers.getByLabel('Ссылка на желание').fill('www.domiki.example/u-morya');
  await hers.getByRole('link', { name: 'Открыть ссылку: Домик у моря' }).waitFor();
  await chooseFiles(hers, () => button(hers, 'Добавить изображение').click(), samplePicture());
  const cropWindow = hers.getByRole('slider', { name: 'Выбор области фото' });
  await cropWindow.press('+');
  await cropWindow.and(hers.locator('[aria-valuenow="120"]')).waitFor();
  await cropWindow.hover();
  await hers.mouse.wheel(0, -300);
  // Any value other than 120 will do, as the wheel's exact effect doesn't matter here. The wait
  // makes sure that the zoom has changed before the drag begins.
  await cropWindow.and(hers.locator(':not([aria-valuenow="120"])')).waitFor();
  await drag(cropWindow, 36, 24);
  await button(hers, 'Сохранить').click();
  const saved = await boris.until(({ wishes }) => wishes[0]);
  assert.deepEqual([saved.title, saved.description, saved.link], ['Домик у моря', 'Сосны и тишина', link]);
  assert(saved.imageCrop && saved.imageCrop.scale > 1);
  // The crop's offsets are fractions of 240 pixels: a drag by 36 and 24 gives 0.15 and 0.1, which
  // turn back into 36 and 24. Rounding absorbs small errors.
  assert.deepEqual(
    [saved.imageCrop.x, saved.imageCrop.y].map((part) => Math.round(240 * part)),
    [36, 24],
  );

  // She drags it onto the board, and he moves it there.
  for (const phone of [hers, his]) await button(phone, 'Доска желаний').click();
  await drag(button(hers, 'Домик у моря'), 100, -500);
  const onBoard = (phone: Page) => phone.getByRole('slider', { name: 'Изображение: Домик у моря' });
  // Measured before he moves the wish, as the starting point for the check on her phone. From 200,
  // 300 his drag should bring it to 320, 450 there.
  const dropped = await middleOf(onBoard(hers));
  await drag(onBoard(his), 120, 150);
  await comesTrue(
    hers,
    `document.elementFromPoint(${dropped.x + 120}, ${dropped.y + 150}).role === 'slider'`,
  );
  const { y } = await anna.until(({ wishBoard }) => wishBoard?.[0]);
  await onBoard(hers).press('ArrowUp');
  // `y` grows downwards, so ArrowUp must make it smaller than the value read before the key was
  // pressed.
  await anna.until(({ wishBoard }) => wishBoard?.[0] && wishBoard[0].y < y);
  for (const phone of [hers, his]) await button(phone, 'Закрыть').click();

  await his.getByRole('button', { name: /Домик у моря/ }).click();
  await button(his, 'Открыть изображение желания').locator('img').waitFor({ state: 'attached' });
  await button(his, 'Это сбылось!').click();
  // She learns that the wish came true before he has written anything about it.
  await hers.getByRole('img', { name: 'Сбылось' }).waitFor();
  await button(his, 'Сохранить момент').click();
  await his.getByRole('textbox').fill('Было солнечно');
  await button(his, 'Сохранить').click();
  await anna.until(({ savedMoments }) => savedMoments?.length);
  await button(his, 'Открыть сохранённый момент').click();
  await his.getByRole('dialog').waitFor({ state: 'detached' });
  // His button has already led him to the moment, while she has to open the tab herself.
  await hers.getByRole('tab', { name: 'Моменты' }).click();
  for (const phone of [hers, his]) await phone.getByText('Было солнечно').waitFor();
});

journey('nothing typed into a wish is lost to bad input, or to the partner', async ({ newPair }) => {
  const { anna, boris } = await newPair({ actions: [['boris', { type: 'WISH_SAVE', wish: wish() }]] });
  const hers = await anna.openPhone();
  await openShelf(hers, 'Желания');
  await hers.getByRole('button', { name: /Выходные у моря/ }).click();
  await button(hers, 'Изменить').click();
  // This text has to outlast the refused link, the broken picture and the deletion. The last line
  // of the journey looks for it.
  await hers.getByLabel('Описание желания').fill('В июне');

  await hers.getByLabel('Ссылка на желание').fill('javascript:alert(1)');
  await button(hers, 'Сохранить').click();
  await hers.getByText('Проверь ссылку: нужен адрес http:// или https://.').waitFor();
  await hers.getByLabel('Ссылка на желание').fill('');
  const broken = { ...samplePicture(), buffer: Buffer.from('not a picture') };
  await chooseFiles(hers, () => button(hers, 'Добавить изображение').click(), broken);
  await hers.getByText('Не удалось сохранить изображение. Попробуй ещё раз.').waitFor();

  await boris.send({ type: 'WISH_DELETE', id: 'sea' });
  await hers.getByText('Чего тебе хочется?').waitFor({ state: 'attached' });
  // The deletion must have reached her phone before Escape, because the question that follows is
  // about a wish that no longer exists.
  await hers.keyboard.press('Escape');
  const question = hers.getByRole('dialog', { name: 'Этого желания больше нет' });
  // Searched for inside the question, since the form has a button of the same name.
  await question.getByRole('button', { name: 'Сохранить' }).click();
  await boris.until(({ wishes }) => wishes[0]?.description === 'В июне');
});

journey('on a small phone the mascot makes room for the last wish', async ({ newPair }) => {
  const ids = ['sea', 'lake'];
  const { anna } = await newPair({
    actions: ids.map((id) => ['anna', { type: 'WISH_SAVE', wish: wish({ id }) }]),
  });
  const phone = await anna.openPhone({ viewport: { width: 360, height: 640 } });
  await openShelf(phone, 'Желания');
  const mascot = button(phone, 'Открыть подборку на сегодня');
  // Without this wait, the last check would also pass if the mascot had never appeared.
  await mascot.waitFor();
  await phone.getByText('Выходные у моря').first().hover();
  await phone.mouse.wheel(0, 300);
  await mascot.waitFor({ state: 'detached' });
});

journey(
  'two change one wish over a slow line, and he goes on with both their words',
  async ({ openPair }) => {
    const { anna, boris, hers, his } = await openPair({
      actions: [['boris', { type: 'WISH_SAVE', wish: wish() }]],
    });
    for (const { line } of [anna, boris]) line.slowDown();
    // Both open the form before either saves, so both edits start from the same wish. He then
    // changes only the description, and she only the title.
    for (const phone of [hers, his]) {
      await openShelf(phone, 'Желания');
      await phone.getByRole('button', { name: /Выходные у моря/ }).click();
      await button(phone, 'Изменить').click();
    }
    const title = his.getByLabel('Название желания');
    await his.getByLabel('Описание желания').fill('В июне');
    await hers.getByLabel('Название желания').fill('Неделя у моря');
    await button(hers, 'Сохранить').click();
    // Her title arrives while his form is still open, so it only has to be in the page, not
    // visible.
    await his.getByText('Неделя у моря').first().waitFor({ state: 'attached' });
    await button(his, 'Сохранить').click();

    await button(his, 'Изменить').click();
    // The new title is built from what his field holds. Had it kept the old title, the result
    // would start with 'Выходные у моря' and the comparison below would fail.
    await title.fill(`${await title.inputValue()} вдвоём`);
    await button(his, 'Сохранить').click();
    const saved = await anna.until(({ wishes }) => wishes.find((now) => now.title.endsWith('вдвоём')));
    assert.deepEqual([saved.title, saved.description], ['Неделя у моря вдвоём', 'В июне']);
  },
);
