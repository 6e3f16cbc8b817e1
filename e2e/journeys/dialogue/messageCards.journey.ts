/*
 * Follows messages that stand for something else, such as an invitation, a wish, a note, a
 * question or a link, and acts on them from within the dialogue. The first journey starts from a
 * state seeded with such events, and the second creates its own through events and the screen.
 * Small helpers find a row by its text and then the first button inside it. Sheets opened from a
 * message must be gone before the next step, so `sheetsGone` stands between them.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import { samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, sees, write } from '@/e2e/harness/people';
import { answer, ask, everyEvent } from '@/features/dialogue/cards/testing/events';
import { wish } from '@/features/space/wishes/testing/wish';

const openDialogue = (phone: Page) => phone.getByRole('tab', { name: 'Диалог' }).click();
const row = (phone: Page, text: string | RegExp) =>
  phone.getByTestId('dialogue-message').filter({ hasText: text });
const card = (phone: Page, text: string | RegExp) => row(phone, text).getByRole('button').first();
/**
 * `first()` takes whichever dialog comes first at the moment, so the wait ends only when none is
 * left. With no dialog open it ends at once.
 */
const sheetsGone = (phone: Page) => phone.getByRole('dialog').first().waitFor({ state: 'detached' });

async function send(phone: Page, text: string) {
  await write(phone, 'Сообщение', text);
  await phone.keyboard.press('Enter');
}

journey('what he has begun stands in both dialogues, and she takes it up', async ({ openPair }) => {
  const { anna, hers, his } = await openPair({ state: everyEvent });
  for (const phone of [hers, his]) {
    await openDialogue(phone);
    await row(phone, 'Борис приглашает в игру').waitFor();
    await row(phone, 'Борис выполняет желание').waitFor();
    await row(phone, 'Возьми тёплый шарф').waitFor();
    // `\s` also matches a no-break space, which a plain space in the pattern would not.
    await row(phone, /Отменённый\sрейс.*Перенесён\sна\s.*21:30/).waitFor();
  }

  // Only she sees the reminder, until she hides it.
  assert.equal(await row(his, 'Каждую неделю').count(), 0);
  await press(hers, 'Скрыть напоминание о плане');
  await row(hers, 'Каждую неделю').waitFor({ state: 'detached' });

  // When she replies to the question, her text becomes her answer and not a message. Only then does she see his answer.
  await row(his, /Какой\sзапах.*Анна\sещё\sне\sответила/).waitFor();
  await row(hers, 'Борис дал ответ, напиши свой').click({ button: 'right' });
  // His answer must not be on her screen before she has given her own. The same row shows it after
  // she sends hers.
  assert.equal(await row(hers, 'Бабушкины пироги').count(), 0);
  await hers.getByRole('dialog').getByRole('button', { name: 'Ответить' }).click();
  await sheetsGone(hers);
  await send(hers, 'Мандарины');
  await row(hers, /Какой\sзапах.*Бабушкины\sпироги/).waitFor();
  await row(his, /Какой\sзапах.*Мандарины/).waitFor();
  // Her text went through the ordinary message field. If it had become a message too, one entry
  // would be from a person and not from the system.
  assert.ok((await anna.state()).messages.every(({ from }) => from === 'system'));

  // He has asked how she is.
  await card(hers, 'Выбери своё настроение').click();
  await hers.getByRole('radio', { name: 'На подъёме' }).click();
  await press(hers, 'Готово');
  await row(his, 'Я сейчас на подъёме!').waitFor();
  await row(hers, 'Настроение выбрано').waitFor();
});

journey('a wish, a note, a link and two photo answers open from their messages', async ({ openPair }) => {
  const note = {
    id: 'bag',
    title: 'Что взять',
    text: 'Плед и термос',
    color: '#403022',
    visibility: 'shared',
  } as const;
  // Both things are saved before the phones are used, so their messages are already waiting in the
  // dialogue.
  const { anna, boris, hers, his } = await openPair({
    actions: [
      ['anna', { type: 'WISH_SAVE', wish: wish({ imageKey: 'cabin' }) }],
      ['anna', { type: 'NOTE_SAVE', note }],
    ],
  });
  const link = 'https://www.domiki.example/u-morya';
  const page = { url: link, title: 'Домик у моря', description: 'Сосны и тишина', preview: 'ready' };
  // Both routes have to stand before the link is sent. The same request gets a ready preview on
  // her phone and an unavailable one on his.
  await hers.route('**/link-preview?*', (route) => route.fulfill({ json: page }));
  await his.route('**/link-preview?*', (route) =>
    route.fulfill({ json: { ...page, preview: 'unavailable' } }),
  );

  // What she has saved for both has come into the dialogue by itself. He opens the wish and sends it again.
  await Promise.all([openDialogue(hers), openDialogue(his)]);
  await card(his, 'Анна хочет это!').click();
  await press(his, 'Поделиться');
  await press(his, 'В наш диалог');
  await press(his, 'Перейти в диалог');
  await sheetsGone(his);
  // The first match is the message made when the wish was saved. The second is the copy that he
  // has just shared.
  await row(hers, 'Анна хочет это!').nth(1).waitFor();

  // The note is deleted, and its message still shows what it said.
  await anna.send({ type: 'NOTE_DELETE', id: note.id });
  await card(his, 'Плед и термос').click();
  await sees(his, 'Что взять');
  await his.keyboard.press('Escape');
  await sheetsGone(his);

  // His phone can't load the linked page, and shows the preview that her phone has found.
  await send(hers, `Смотри: ${link}`);
  await his.getByRole('link', { name: 'Открыть ссылку: Домик у моря' }).waitFor();

  await anna.send(ask({ id: 'view', prompt: 'Что у тебя за окном?', answerFormat: 'photo' }));
  for (const member of [anna, boris]) {
    // The two hues keep the pictures apart. Each member uploads their own picture first, because
    // the answer carries the address that the upload returns.
    const picture = samplePicture({ hue: member === anna ? 20 : 200 });
    const photo = encodeMediaAnswer({
      kind: 'photo',
      uri: await member.upload(picture),
      mimeType: picture.mimeType,
    });
    await member.send(answer(member.person, 'view', photo));
  }
  await press(his, 'Открыть фото 2');
  await his.getByLabel('Фото 2 из 2').waitFor();
});
