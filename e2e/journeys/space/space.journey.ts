/*
 * Takes one or both phones of a pair through photos, moments, an anniversary and notices in the
 * shared space. A journey gets its pair from the harness, sometimes with a prepared state, acts on
 * the pages by visible names, and checks the result on a page or in the state that `until`
 * returns. The steps build on each other: what one phone saves or deletes is what the other opens
 * next. `nothingOpen` stands between steps wherever a layer left open would spoil the following
 * one.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { addDays, dayStamp, withTimeZone } from '@/domain/base/localTime';
import { monthsOfDates } from '@/domain/language/months';
import { comesTrue } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture, sampleText } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees, write } from '@/e2e/harness/people';
import { ZONE } from '@/e2e/harness/phone';
import { albumPhotos, oldMoment } from '@/e2e/steps/album';
import { plannedReminders, tapNotice } from '@/e2e/steps/notices';
import { timelinePeriodLabel } from '@/features/space/moments/timelinePeriods';
import { wish } from '@/features/space/wishes/testing/wish';

const openSpace = (phone: Page) => phone.getByRole('tab', { name: 'Наше' }).click();
const sheetsGone = (phone: Page) => comesTrue(phone, '!document.querySelector("[role=dialog]")');
/**
 * Waits until the main screen shows the mascot with its words. It does so only while nothing is open over the tabs.
 */
const nothingOpen = async (phone: Page) => {
  // A missing dialog isn't proof enough, since a layer without that role would go unnoticed. The
  // mascot's words cover that case.
  await sheetsGone(phone);
  await reads(phone, 'Открой подборку на сегодня');
};

journey('photos from the gallery are saved, opened, zoomed, shared and deleted', async ({ openPair }) => {
  const { anna, hers, his } = await openPair();
  await openSpace(hers);
  await press(hers, 'Сохранить момент');
  await write(hers, 'Твой ответ о моменте', 'Гуляли до темноты');
  const gallery = () => press(hers, 'Выбрать из галереи');
  // Text that claims by name and type to be a PNG, so only its content can give it away.
  await chooseFiles(hers, gallery, { ...sampleText('broken.png'), mimeType: 'image/png' });
  await reads(hers, 'Не удалось сохранить фото. Попробуй ещё раз.');
  await chooseFiles(hers, gallery, samplePicture(), samplePicture({ hue: 200 }));
  // `nth` counts from zero, so this waits for the second picture. Saving earlier could leave out
  // one that is still being added.
  await hers.getByRole('button', { name: 'Убрать изображение' }).nth(1).waitFor();

  // Without a connection the moment is saved on her phone, and sent later.
  await anna.goOffline();
  await press(hers, 'Сохранить');
  await reads(hers, 'Момент сохранён. Отправится');
  // The connection returns only after the message was read. Before that, the moment could be sent
  // at once and the message missed.
  await anna.goOnline();

  await openSpace(his);
  await reads(his, 'Гуляли до темноты');
  await press(his, 'Открыть изображение 1 из 2');
  // An expression for the page, measured anew at each check. While the photo is missing it gives
  // undefined, which fails both comparisons, so the wait goes on. On a page 400 wide, the photo
  // must first measure 400, and more than 800 after the double click.
  const width = `document.querySelector('[aria-label="Фото 1 из 2"]')?.getBoundingClientRect().width`;
  await comesTrue(his, `${width} === innerWidth`);
  await his.getByRole('group', { name: 'Альбом фотографий' }).dblclick();
  await comesTrue(his, `${width} > 2 * innerWidth`);
  await press(his, 'Поделиться');
  await Promise.all([his.waitForEvent('download'), press(his, 'Другие приложения')]);

  await press(his, 'Открыть изображение 1 из 2');
  await press(his, 'Удалить момент');
  await press(his, 'Удалить');
  await reads(his, 'Фото удалено.');

  // What she wrote about the moment stays with its other photo. When she shares that photo in the dialogue, no second
  // moment is made.
  await press(hers, 'Открыть изображение 1 из 1');
  await press(hers, 'Поделиться');
  await press(hers, 'В наш диалог');
  // Null means "not yet". Once three messages carry a picture, the whole state is returned, so
  // both values compared below come from the same moment.
  const { memories, savedMoments } = await anna.until((state) =>
    state.messages.filter(({ imageUri }) => imageUri).length === 3 ? state : null,
  );
  assert.deepEqual([memories.length, savedMoments[0]?.answers.me], [1, 'Гуляли до темноты']);
});

journey('behind the mascot, a single short day can still be answered', async ({ newPair }) => {
  const day = oldMoment(
    { kind: 'own', id: 'walk' },
    0,
    'Гуляли до темноты, и никто нас не нашёл. Даже дождь, который шёл за нами от самого моста.',
  );
  const { boris } = await newPair({
    state: (state) => ({
      ...state,
      memories: albumPhotos(1),
      savedMoments: [{ ...day, mediaIds: ['photo-0'] }],
    }),
  });
  const phone = await boris.openPhone({ viewport: { width: 390, height: 844 } });
  await openSpace(phone);
  await nothingOpen(phone);
  // The wheel scrolls what lies under the pointer, so the pointer goes there first.
  await phone.getByText('Гуляли до темноты').hover();
  await phone.mouse.wheel(0, 300);
  await press(phone, 'Добавить свой ответ');
  await phone.getByLabel('Твой ответ о моменте').waitFor();
});

journey('an anniversary is entered, opened from its notification and removed', async ({ openPair }) => {
  const { anna, hers, his } = await openPair({
    actions: [['boris', { type: 'NOTIFICATIONS', enabled: true }]],
  });
  // The day is counted in the phone's zone, as the machine may already have another date.
  // '2031-03-07' gives month 3 and day 7: `Number` drops the leading zero, which the picker's
  // names and the label below don't have. The month's name is then at index 2.
  const [, month = 0, day = 0] = withTimeZone(ZONE, () => addDays(dayStamp(), 5))
    .split('-')
    .map(Number);
  const monthName = monthsOfDates[month - 1] ?? '';

  await press(hers, 'Профиль и участники');
  await hers.getByRole('button', { name: 'Годовщина' }).click();
  for (const [field, name] of Object.entries({ Год: '2020', Месяц: monthName, День: `${day}` })) {
    await hers.getByRole('button', { name: `${field}: ` }).click();
    // Names match by substring unless `exact` is set, so day 1 would also find 10 or 21.
    await hers.getByRole('radio', { name, exact: true }).click();
  }
  await press(hers, 'Сохранить');
  await reads(hers, 'Дата сохранена.');
  await anna.until(({ togetherSince }) => togetherSince?.startsWith('2020-') || null);

  await comesTrue(his, `systemNotices.planned().some(({ title }) => title.includes('Годовщина'))`);
  // This reads the list once, so the wait above has to come first.
  const reminder = (await plannedReminders(his)).find(({ title }) => title.includes('Годовщина'));
  await tapNotice(his, reminder?.identifier ?? '');
  await reads(his, `Каждый год · ${day} ${monthName}`);
  await press(his, 'Изменить');
  await press(his, 'Удалить дату');
  // The button that asks and the one that confirms have the same name. Waiting for the question
  // keeps the second press from coming too early.
  await reads(his, 'Удалить дату и её повторы?');
  await press(his, 'Удалить дату');
  await reads(his, 'Событие убрано из календаря.');
  await nothingOpen(his);
  await hers.getByRole('button', { name: `Годовщина ${day} ${monthName}` }).waitFor({ state: 'detached' });
});

journey('every record opens from a notice, and one that is gone leaves nothing open', async ({ newPair }) => {
  const photos = albumPhotos(600);
  // The moment belongs to the wish 'sea', which is also opened from a notice below, so that wish
  // has a saved moment to lead to.
  const { anna } = await newPair({
    state: (state) => ({
      ...state,
      memories: photos,
      savedMoments: [oldMoment({ kind: 'wish', id: 'sea' }, 400, 'Солёный ветер')],
      wishes: [wish({ done: true })],
      notes: [{ id: 'shop', title: 'Продукты', text: 'Хлеб', color: '#403022' }],
      sharedEvents: [{ id: 'play', title: 'Театр', date: '', isoDate: '2031-03-01' }],
    }),
  });
  const phone = await anna.openPhone();
  // A locator looks for its element only when it is used, so these can be made before any record
  // is open.
  const records = [
    ['memory', 'photo-501', phone.getByText('2 / 2')],
    ['note', 'shop', phone.getByRole('button', { name: 'Удалить заметку' })],
    ['wish', 'sea', phone.getByRole('heading', { name: 'Желание', exact: true })],
    ['calendar', 'play', phone.getByRole('heading', { name: 'Театр' })],
  ] as const;
  for (const [eventKind, targetId, shown] of records) {
    await tapNotice(phone, { eventKind, targetId: 'gone' });
    await nothingOpen(phone);
    await tapNotice(phone, { eventKind, targetId });
    await shown.waitFor();
    await phone.keyboard.press('Escape');
    await nothingOpen(phone);
  }

  // A moment of more than a year ago comes to the top of the timeline, and so does a month that is asked for.
  await tapNotice(phone, { eventKind: 'wish', targetId: 'sea' });
  await press(phone, 'Открыть сохранённый момент');
  // Both tops are measured from the window's edge: 120 and 118 differ by 2 and pass. If either
  // element is missing, the difference is NaN, the comparison is false, and the wait goes on.
  await comesTrue(
    phone,
    `{
    const top = (id) => document.querySelector('[data-testid=' + id + ']')?.getBoundingClientRect().top;
    Math.abs(top('story-highlight') - top('moments-timeline')) < 4
  }`,
  );
  // A date such as '2029-04-12' gives '2029-04' for the month's label and '2029' for the year's
  // button.
  const oldest = photos.at(-1)?.date ?? '';
  const month = timelinePeriodLabel(oldest.slice(0, 7));
  await press(phone, 'Выбрать год и месяц');
  await press(phone, oldest.slice(0, 4));
  await press(phone, month);
  await sees(phone, month);
  // `count` doesn't wait, so the month has to be seen first. Despite 600 photos, only a few cards
  // may be in the page.
  assert.ok((await phone.getByTestId('story-card').count()) < 30);
  await press(phone, 'Выбрать год и месяц');
  await press(phone, 'К последним моментам');
  await phone.getByRole('tab', { name: 'Моменты' }).waitFor();
  await nothingOpen(phone);
});
