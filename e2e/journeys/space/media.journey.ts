import { strict as assert } from 'node:assert';
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { comesTrue } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { galleryJourney } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { fromSecond, whileItPlays } from '@/e2e/steps/sound';

type Place = [x: number, y: number];

async function drag(phone: Page, from: Place, to: Place) {
  await phone.mouse.move(...from);
  await phone.mouse.down();
  await phone.mouse.move(...to, { steps: 5 });
  await phone.mouse.up();
}

galleryJourney('an album is paged through, zoomed and swiped away', async ({ openPhone, expectError }) => {
  expectError(/net::ERR_/);
  const phone = await openPhone({ path: '/#viewer', viewport: { width: 360, height: 740 } });
  const shows = (counter: string) => phone.getByText(counter, { exact: true }).waitFor();
  await press(phone, 'Открыть фото');
  await phone.getByRole('img', { name: 'Фото 1 из 4' }).first().waitFor();

  await drag(phone, [300, 370], [100, 370]);
  await shows('2 / 4');
  await phone.keyboard.press('ArrowRight');
  await shows('3 / 4');
  await shows('Фото недоступно на этом устройстве.');
  await drag(phone, [300, 370], [100, 370]);
  await shows('4 / 4');

  // While it is zoomed, a drag moves the photo and neither turns the page nor closes the album.
  const widthIs = (width: number) =>
    comesTrue(
      phone,
      `Math.round(document.querySelector('[aria-label="Фото 4 из 4"]').getBoundingClientRect().width) === ${width}`,
    );
  await widthIs(360);
  await phone.mouse.dblclick(180, 370);
  await widthIs(900);
  await drag(phone, [50, 370], [300, 370]);
  await drag(phone, [180, 200], [180, 600]);
  await shows('4 / 4');
  await phone.mouse.dblclick(180, 370);
  await widthIs(360);

  await drag(phone, [180, 200], [180, 500]);
  await phone.getByLabel('Альбом фотографий').waitFor({ state: 'detached' });
});

galleryJourney('a drawing leaves the application as a file', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#drawing', viewport: { width: 360, height: 740 } });
  await press(phone, 'Кисть: Красный');
  await drag(phone, [80, 100], [250, 200]);
  await phone.mouse.click(100, 250);
  await drag(phone, [80, 200], [250, 100]);
  await press(phone, 'Отменить штрих');
  await press(phone, 'Фон: Тёмный');

  const [download] = await Promise.all([phone.waitForEvent('download'), press(phone, 'Отдать файлом')]);
  assert.equal(download.suggestedFilename(), 'Рисунок.svg');
  const file = readFileSync(await download.path(), 'utf8');
  assert.match(file, /<rect [^>]*fill="#171516"\/><path d="M [^"]* Q [^"]*" stroke="#FF3C35"/);
  assert.match(file, / l 0.1 0.1"[^>]*\/><\/svg>$/);
});

galleryJourney('an answer is spoken, heard, and given up for a photo', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#voice' });
  const button = (name: string | RegExp) => phone.getByRole('button', { name });

  await button('Записать голос').hover();
  await phone.mouse.down();
  await phone.getByText(fromSecond(2)).waitFor();
  await phone.mouse.up();
  await whileItPlays(phone, async () => {
    await press(phone, 'Прослушать запись');
    await button('Приостановить запись').waitFor();
  });
  await button('Прослушать запись').waitFor();

  await press(phone, 'Отправить голос');
  await whileItPlays(phone, async () => {
    await button(/^Прослушать ответ · \d+ с$/).click();
    await button('Пауза').waitFor();
  });

  // The keyboard starts a recording too, and a drag to the left throws it away.
  await press(phone, 'Удалить запись');
  await button('Записать голос').press('Enter');
  const box = await button('Остановить запись').boundingBox();
  assert(box);
  await drag(phone, [box.x + 38, box.y + 38], [box.x - 50, box.y + 38]);
  await button('Записать голос').waitFor();

  const cutOff = readFileSync('media/photos/testing/moving.gif').subarray(0, 40);
  const broken = { name: 'broken.gif', mimeType: 'image/gif', buffer: cutOff };
  await chooseFiles(phone, () => press(phone, 'Галерея'), broken);
  await phone.getByText('Не удалось открыть фото. Попробуй ещё раз.').waitFor();
  await chooseFiles(phone, () => press(phone, 'Галерея'), samplePicture());
  await phone.getByLabel('Фотоответ').waitFor();
});
