import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { dayStamp, withTimeZone } from '@/domain/base/localTime';
import { chooseFiles, type SampleFile, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { fillStorage, ZONE } from '@/e2e/harness/phone';
import { plainText } from '@/e2e/harness/plainText';
import { actOn, messages, openDialogue, write } from '@/e2e/steps/dialogue';

const HOUR = 3_600_000;
const today = () => withTimeZone(ZONE, () => dayStamp());
/** How fast a phone with a bad connection uploads, in bytes a second. */
const THIN = 60_000;

const heavyFile: SampleFile = {
  name: 'Билеты.pdf',
  mimeType: 'application/pdf',
  buffer: Buffer.alloc(60 * THIN, 1),
};

async function attach(phone: Page, from: string, file: SampleFile) {
  await phone.getByRole('button', { name: 'Прикрепить к сообщению', exact: true }).click();
  await chooseFiles(phone, () => phone.getByRole('button', { name: from, exact: true }).click(), file);
}

/** Makes the phone's uploads slow until the returned function is called. */
async function thinOut(phone: Page): Promise<() => Promise<unknown>> {
  const connection = await phone.context().newCDPSession(phone);
  const limit = (uploadThroughput: number) =>
    connection.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 0,
      downloadThroughput: -1,
      uploadThroughput,
    });
  await limit(THIN);
  return () => limit(-1);
}

const refusePictures = (phone: Page) =>
  phone.route('**/functions/v1/brenta', (route) => {
    const { operation, mimeType = '' } = route.request().postDataJSON() ?? {};
    return operation === 'media_upload' && mimeType.startsWith('image/')
      ? route.fulfill({ status: 400, json: { code: 'INVALID_MEDIA' } })
      : route.fallback();
  });

/**
 * Watches the screen. The returned function tells which of the texts have vanished after they were there, if only for
 * a moment.
 */
async function watchTexts(phone: Page, ...texts: string[]): Promise<() => Promise<string[]>> {
  await phone.evaluate(`{
    const seen = new Set();
    const gone = new Set();
    const look = () => {
      const shown = document.body.textContent.replaceAll('\\u00a0', ' ');
      for (const text of ${JSON.stringify(texts)}) {
        if (shown.includes(text)) seen.add(text);
        else if (seen.has(text)) gone.add(text);
      }
      requestAnimationFrame(look);
    };
    look();
    globalThis.vanished = () => [...gone];
  }`);
  return () => phone.evaluate('vanished()');
}

journey('a bad hour costs a couple nothing', async ({ openPair, passTime, expectError }) => {
  // The server refuses the photo with this status.
  expectError(/status of 400/);
  const { anna, hers, his } = await openPair();
  await Promise.all([openDialogue(hers), openDialogue(his)]);

  // Her phone uploads slowly, and the server refuses her photo.
  const widen = await thinOut(hers);
  await refusePictures(hers);
  await attach(hers, 'Файл', heavyFile);
  await attach(hers, 'Галерея', samplePicture());
  await write(hers, 'Пока грузится');
  await messages(his, 'Пока грузится').waitFor();
  assert.equal(await messages(his, heavyFile.name).count(), 0);
  await messages(hers, 'Не отправлено').waitFor();

  // She is in a tunnel for longer than her session's token lives, and meanwhile the phone ends the application.
  await anna.goOffline();
  await write(hers, 'Из туннеля');
  await messages(hers, 'Из туннеля').getByLabel('Отправится, когда появится связь').waitFor();
  const day = today();
  await passTime(2 * HOUR);
  await hers.reload();
  // With a late `JOURNEY_TIME`, the two hours lead into the next day, whose intro has to be closed.
  if (today() !== day) await press(hers, 'Хорошо');
  await openDialogue(hers);
  await write(hers, 'Всё ещё едем');
  const vanished = await watchTexts(hers, 'Пока грузится', 'Из туннеля', 'Всё ещё едем', heavyFile.name);

  await widen();
  await anna.goOnline();
  await messages(his, 'Всё ещё едем').waitFor();
  await messages(his, heavyFile.name).waitFor();
  const arrived = await messages(his).allInnerTexts();
  assert.equal(arrived.length, 4);
  // Where the file stands among the texts depends on how long it takes, so only the order of the texts is checked.
  assert.match(plainText(arrived.join()), /Пока грузится.*Из туннеля.*Всё ещё едем/s);

  await actOn(messages(hers, 'Не отправлено'), 'Удалить', 'Удалить сообщение');
  await hers.getByTestId('sync-capsule').waitFor({ state: 'detached' });
  assert.equal(await messages(hers).count(), 4);
  assert.deepEqual(await vanished(), []);

  const makeRoom = await fillStorage(hers);
  await write(hers, 'Телефон полон');
  await messages(his, 'Телефон полон').waitFor();
  await write(his, 'А всё пришло');
  await messages(hers, 'А всё пришло').waitFor();
  await hers.getByText('На устройстве нет места').waitFor();
  await makeRoom();
  await hers.getByTestId('sync-capsule').waitFor({ state: 'detached' });

  // She writes in another window, and closes the one in which a file is on its way.
  const other = await hers.context().newPage();
  await other.goto(hers.url());
  await openDialogue(other);
  // The two windows take turns at sending, and either may send the file. So both have to be slow.
  const [, widenOther] = await Promise.all([thinOut(hers), thinOut(other)]);
  const film = { ...heavyFile, name: 'Фильм.pdf' };
  await attach(hers, 'Файл', film);
  await write(other, 'Из второго окна');
  await messages(his, 'Из второго окна').waitFor();
  assert.equal(await messages(his, film.name).count(), 0);
  await hers.close();
  await widenOther();
  await messages(his, film.name).waitFor();
  await messages(other, film.name).waitFor();
});

journey('what is still on its way when its permission runs out arrives', async ({ newPair, passTime }) => {
  const { anna, boris } = await newPair();
  const hers = await openDialogue(await anna.openPhone());
  // First her token runs out, and then the address at which the server takes her photo.
  for (const request of ['**/functions/v1/brenta', '**/media/upload/**']) {
    await hers.route(
      request,
      async (route) => {
        await passTime(3 * HOUR);
        await route.continue();
      },
      { times: 1 },
    );
  }
  await attach(hers, 'Галерея', samplePicture());
  await boris.until(({ messages: [first] }) => first?.imageUri);
  await hers.getByTestId('sync-capsule').waitFor({ state: 'detached' });
});
