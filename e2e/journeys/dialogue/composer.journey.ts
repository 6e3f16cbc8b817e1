import { strict as assert } from 'node:assert';
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { chooseFiles, samplePicture, sampleText } from '@/e2e/harness/files';
import { galleryJourney } from '@/e2e/harness/journey';
import { fromSecond, whileItPlays } from '@/e2e/steps/sound';

const button = (phone: Page, name: string) => phone.getByRole('button', { name, exact: true });

/**
 * A mouse or a finger that holds the microphone button, and can move meanwhile. It presses near the edge of the screen,
 * where the swipe that leaves the dialogue begins as well.
 */
async function hand(phone: Page, kind: 'mouse' | 'finger') {
  const box = await button(phone, 'Записать голосовое').boundingBox();
  assert(box);
  const [x, y] = [box.x + box.width - 8, box.y + box.height / 2];
  const screen = await phone.context().newCDPSession(phone);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints });
  const { mouse } = phone;
  return {
    down: () =>
      kind === 'finger' ? touch('touchStart', { x, y }) : mouse.move(x, y).then(() => mouse.down()),
    up: () => (kind === 'finger' ? touch('touchEnd') : mouse.up()),
    async slide(dx: number, dy: number) {
      for (const part of [0.25, 0.5, 0.75, 1]) {
        const to = { x: x + part * dx, y: y + part * dy };
        await (kind === 'finger' ? touch('touchMove', to) : mouse.move(to.x, to.y));
      }
    },
  };
}

const speaks = (phone: Page) => phone.getByRole('timer').filter({ hasNotText: '0:00' }).waitFor();

for (const kind of ['finger', 'mouse'] as const) {
  galleryJourney(`a voice is sent, dropped and locked by ${kind}`, async ({ openPhone }) => {
    const phone = await openPhone({ path: '/#composer' });
    const sent = phone.getByTestId('sent');
    const rests = () => phone.getByRole('textbox', { name: 'Сообщение' }).waitFor();
    const { down, slide, up } = await hand(phone, kind);

    await down();
    await speaks(phone);
    await up();
    await whileItPlays(phone, async () => {
      await button(phone, 'Воспроизвести голосовое').click();
      await sent.getByText('0:00 / 0:').waitFor();
    });

    await down();
    await speaks(phone);
    await slide(-80, 0);
    await rests();
    await slide(-200, 0);
    await up();

    await down();
    await phone.getByText('← Сдвинь для отмены').waitFor();
    await slide(0, -70);
    await up();
    await button(phone, 'Остановить запись').waitFor();
    await speaks(phone);
    // This press stops the recording, and the send button appears in the same place. Letting go must not send.
    await down();
    await button(phone, 'Удалить запись').waitFor();
    await up();
    await whileItPlays(phone, async () => {
      await button(phone, 'Воспроизвести голосовое').last().click();
      await button(phone, 'Пауза голосового').waitFor();
    });
    assert.equal(await sent.count(), 1);
    await button(phone, 'Отправить голосовое').click();
    await sent.nth(1).waitFor();
  });
}

galleryJourney('a voice is recorded by the keys, and heard from its middle', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#composer' });
  await button(phone, 'Записать голосовое').press('Enter');
  await phone.getByRole('timer').getByText(fromSecond(2)).waitFor();
  await phone.keyboard.press('Space');
  await button(phone, 'Отправить голосовое').press('Enter');

  await whileItPlays(phone, async () => {
    await phone.getByTestId('sent').getByRole('button', { name: 'Воспроизвести голосовое' }).click();
    await button(phone, 'Пауза голосового').click();
  });
  const progress = phone.getByRole('slider');
  const box = await progress.boundingBox();
  assert(box);
  await progress.click({ position: { x: 0.7 * box.width, y: 14 } });
  await progress.getByText(/^0:0[1-9] \//).waitFor();
  await progress.press('ArrowLeft');
  await progress.getByText(/^0:0\d$/).waitFor();
});

galleryJourney('photos come as they look, without where they were taken', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#composer' });
  const images = phone.getByTestId('sent').locator('img');
  const arrives = async (name: string, mimeType: string, change = (content: string) => content) => {
    const buffer = Buffer.from(change(readFileSync(`media/photos/testing/${name}`, 'latin1')), 'latin1');
    const image = images.nth(await images.count());
    await button(phone, 'Прикрепить к сообщению').click();
    await chooseFiles(phone, () => button(phone, 'Галерея').click(), { name, mimeType, buffer });
    await image.waitFor({ state: 'attached' });
    const shown = await image.evaluate(async (element: HTMLImageElement) => {
      await element.decode();
      const bytes = new Uint8Array(await (await fetch(element.src)).arrayBuffer());
      const content = Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
      return { size: `${element.naturalWidth}x${element.naturalHeight}`, content };
    });
    assert.doesNotMatch(shown.content, /Pixel|Moscow/);
    return shown;
  };

  assert.equal((await arrives('turned.png', 'image/png')).size, '16x24');
  const withStrayBytes = (content: string) => content.replace('\xff\xdb', 'Pixel\xff\xdb');
  assert.equal((await arrives('camera.jpg', 'image/jpeg', withStrayBytes)).size, '24x16');
  const moving = await arrives('moving.webp', 'image/webp', (content) => `${content}Moscow`);
  assert.match(moving.content, /ANMF.*ANMF/s);
  assert.match((await arrives('moving.gif', 'image/gif')).content, /NETSCAPE/);
});

galleryJourney('a photo, a file, the place and a drawing are attached', async ({ openPhone }) => {
  const phone = await openPhone({ path: '/#composer' });
  const sent = phone.getByTestId('sent');
  const attach = async (name: string) => {
    await button(phone, 'Прикрепить к сообщению').click();
    await button(phone, name).click();
  };

  await chooseFiles(phone, () => attach('Галерея'), samplePicture());
  await sent.locator('img').waitFor({ state: 'attached' });
  await chooseFiles(phone, () => attach('Файл'), sampleText());
  await sent.getByText('Список.txt, 36 Б').waitFor();
  await attach('Локация');
  await button(phone, 'Отправить геопозицию').click();
  await sent.getByText('/maps/search/?api=1&query=55.').waitFor();

  await attach('Рисунок');
  assert(await button(phone, 'Отправить').isDisabled());
  await phone.getByRole('img', { name: /^Холст/ }).hover();
  await phone.mouse.down();
  await phone.mouse.move(260, 300, { steps: 6 });
  await phone.mouse.up();
  await phone.getByRole('textbox', { name: 'Подпись к рисунку' }).fill(' Это ты ');
  await phone.keyboard.press('Escape');
  await attach('Рисунок');
  await button(phone, 'Отправить').click();
  await sent.getByText('Это ты').waitFor();
  await button(phone, 'Открыть рисунок').click();
  await button(phone, 'Закрыть рисунок').click();
  await attach('Рисунок');
  assert(await button(phone, 'Отправить').isDisabled());
});
