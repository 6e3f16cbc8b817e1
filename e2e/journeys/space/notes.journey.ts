import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { Note, NoteNode } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { eventually } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, writtenDown } from '@/e2e/harness/people';
import { setVisibility } from '@/e2e/harness/phone';
import { openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { beginNote, closeEditor, editor, editorFrame, goToLine, openShelf, tool } from '@/e2e/steps/space';

const button = (phone: Page, name: string | RegExp) => phone.getByRole('button', { name, exact: true });

journey('a list with a photo is written, ticked by the partner, and made private', async ({ openPair }) => {
  const { anna, hers, his } = await openPair();
  await Promise.all([openShelf(hers, 'Заметки'), openShelf(his, 'Заметки')]);
  await beginNote(hers, 'На море\n');
  await tool(hers, 'Чек-лист');
  await hers.keyboard.type('Зонт\nКнига');
  const broken = { name: 'broken.png', mimeType: 'image/png', buffer: Buffer.from('no picture') };
  await chooseFiles(hers, () => tool(hers, 'Вставить фото'), broken);
  await hers.getByText('Не удалось открыть фото. Попробуй ещё раз.').waitFor();
  await chooseFiles(hers, () => tool(hers, 'Вставить фото'), samplePicture());
  await editor(hers).locator('img').waitFor();

  await tool(hers, 'Вставить ссылку');
  await hers.getByLabel('Адрес ссылки').fill('javascript:alert(1)');
  await hers.keyboard.press('Enter');
  await hers.getByText('Нужен полный адрес: https://…').waitFor();
  await hers.keyboard.press('Escape');
  await hers.getByLabel('Адрес ссылки').waitFor({ state: 'detached' });
  await closeEditor(hers);

  await button(his, 'Открыть запись На море').click();
  // The photo's address reaches the editor's page after the note.
  await eventually(() =>
    editor(his)
      .locator('img')
      .evaluate((picture: HTMLImageElement) => picture.decode()),
  );
  await editor(his).getByRole('checkbox').last().click();
  await closeEditor(his);
  await hers.getByRole('checkbox', { name: 'Книга', checked: true }).waitFor();

  // He is still writing in the note when she makes it private.
  await button(his, 'Открыть запись На море').click();
  await goToLine(his, 'Зонт');
  await his.keyboard.press('End');
  await his.keyboard.type(' и ласты');
  await button(hers, 'Открыть запись На море').click();
  await button(hers, 'Доступ к заметке: Для двоих').click();
  await hers.getByRole('radio', { name: 'Только мне' }).click();
  await closeEditor(hers);
  await his.getByText('Этой заметки больше нет. Твоя версия сохранена: её видишь только ты.').waitFor();
  await his.getByRole('checkbox', { name: 'Зонт и ласты' }).waitFor();
  assert.equal(await button(his, 'Открыть запись На море').count(), 0);
  await anna.until(({ notes }) =>
    notes.some((note) => note.checks?.[0]?.text === 'Зонт' && note.visibility === 'private'),
  );
});

journey('two people write in one list, one of them offline', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  await openShelf(hers, 'Заметки');
  await beginNote(hers, 'Купить\n');
  await tool(hers, 'Чек-лист');
  await hers.keyboard.type('Хлеб\nЧай');
  await closeEditor(hers);
  await openShelf(his, 'Заметки');
  await button(hers, 'Открыть запись Купить').click();
  await goToLine(hers, 'Чай');

  // She has only opened the list, and he adds a line.
  await button(his, 'Открыть запись Купить').click();
  await goToLine(his, 'Чай');
  await his.keyboard.press('End');
  await his.keyboard.type('\nСыр');
  await closeEditor(his);
  await editor(hers).getByText('Сыр').waitFor();
  await hers.keyboard.press('End');
  await hers.keyboard.type('!');
  await closeEditor(hers);
  await boris.until(({ notes }) => itemsOf(notes) === 'Хлеб Чай! Сыр');

  // Both change the list while his phone has no connection.
  await boris.goOffline();
  await button(his, 'Открыть запись Купить').click();
  await goToLine(his, 'Хлеб');
  await his.keyboard.press('End');
  await his.keyboard.type(' ржаной');
  await closeEditor(his);
  await button(hers, 'Открыть запись Купить').click();
  await goToLine(hers, 'Сыр');
  await hers.keyboard.press('End');
  await hers.keyboard.type('\nМёд');
  await closeEditor(hers);
  await anna.until(({ notes }) => itemsOf(notes) === 'Хлеб Чай! Сыр Мёд');
  await boris.goOnline();
  await anna.until(({ notes }) => itemsOf(notes) === 'Хлеб ржаной Чай! Сыр Мёд');
});

const itemsOf = ([note]: Note[]) => note?.checks?.map(({ text }) => text).join(' ');

journey('two shop with one list, and each sees at once what the other has', async ({ openPair }) => {
  const item = (text: string): NoteNode => ({ id: text, type: 'check', runs: [{ text }], done: false });
  const list: Note = { id: 'l', title: 'Купить', text: '', color: '', document: ['Чай', 'Сыр'].map(item) };
  const { anna, hers, his } = await openPair({ actions: [['anna', { type: 'NOTE_SAVE', note: list }]] });
  for (const phone of [hers, his]) await openShelf(phone, 'Заметки');
  await button(hers, 'Открыть запись Купить').click();
  await goToLine(hers, 'Чай');
  await hers.keyboard.type('!');
  await editor(hers).getByRole('checkbox').first().click();
  await his.getByRole('checkbox', { name: 'Чай', checked: true }).waitFor();

  await button(his, 'Открыть запись Купить').click();
  await editor(his).getByRole('checkbox', { checked: true }).waitFor();
  await editor(his).getByRole('checkbox').last().click();
  await eventually(async () =>
    assert.equal(await editor(hers).getByRole('checkbox', { checked: true }).count(), 2),
  );
  await closeEditor(his);
  await closeEditor(hers);
  await anna.until(({ notes }) => itemsOf(notes)?.includes('!'));
  assert.deepEqual(
    (await anna.state()).notes[0]?.checks?.map(({ done }) => done),
    [true, true],
  );
});

journey('a surprise is hers alone until she closes it, and then he gets it once', async (story) => {
  const { anna, boris, hers } = await story.openPair();
  await openShelf(hers, 'Заметки');
  await beginNote(hers, 'Сюрприз');
  await setVisibility(hers, 'hidden', 'visible');
  await boris.say('Ты где?');
  await tapNotice(hers, {});
  await anna.until(({ notes }) => notes.length);
  assert.deepEqual((await boris.state()).notes, []);

  await press(hers, 'Вернуться: Наше');
  await button(hers, 'Доступ к заметке: Для двоих').waitFor();
  await goToLine(hers, 'Сюрприз');
  await hers.keyboard.press('End');
  await hers.keyboard.type(' для Бори');
  await closeEditor(hers);
  await boris.until(({ notes }) => notes[0]?.title === 'Сюрприз для Бори');
  await boris.say('Ого!');
  await eventually(async () => {
    const told = (await story.pushedNotices()).map(({ body }) => body);
    assert.deepEqual(told, ['Ты где?', 'Заметка: Сюрприз для Бори', 'Ого!']);
  });
  assert.equal((await boris.state()).messages.length, 3);
});

journey('after a restart, reading a note that waited for both shows him nothing', async (story) => {
  const { anna, boris, hers } = await story.openPair();
  await openShelf(hers, 'Заметки');
  for (const title of ['Подарок Боре', 'На море']) {
    await beginNote(hers, title);
    await writtenDown(hers);
    await setVisibility(hers, 'hidden');
    await reopen(hers);
    await openShelf(hers, 'Заметки');
    await button(hers, `Открыть запись ${title} · Только мне`).click();
    await button(hers, 'Доступ к заметке: Только мне').waitFor();
    const choice = hers.getByRole('radio', { name: 'Для двоих', checked: false });
    if (title === 'На море') await choice.click();
    else await press(hers, 'Закрыть выбор доступа');
    await choice.waitFor({ state: 'detached' });
    await closeEditor(hers);
  }
  await boris.until(({ notes }) => notes.length);
  const titles = [anna, boris].map(async (person) => (await person.state()).notes.map(({ title }) => title));
  assert.deepEqual(await Promise.all(titles), [['На море', 'Подарок Боре'], ['На море']]);
  await eventually(async () => {
    const told = (await story.pushedNotices()).map(({ body }) => body);
    assert.deepEqual(told, ['Заметка: На море']);
  });
});

journey('two notes written offline both arrive', async ({ newPair }) => {
  const { anna, boris } = await newPair();
  const hers = await anna.openPhone();
  await openShelf(hers, 'Заметки');
  await anna.goOffline();
  await beginNote(hers, 'Первая');
  await closeEditor(hers);
  await beginNote(hers, 'Вторая');
  // Escape is the back key, also from inside the editor's page.
  await hers.keyboard.press('Escape');
  await editorFrame(hers).waitFor({ state: 'detached' });
  await anna.goOnline();
  const { notes } = await boris.until((state) => (state.notes.length === 2 ? state : undefined));
  assert.deepEqual(
    notes.map(({ title }) => title),
    ['Вторая', 'Первая'],
  );
});

journey('only a note that was shared outlives its deletion offline', async ({ openPair }) => {
  const { anna, boris, hers } = await openPair();
  await openShelf(hers, 'Заметки');
  await anna.goOffline();
  for (const text of ['Черновик', 'Стихи']) {
    await beginNote(hers, text);
    if (text === 'Стихи') {
      await press(hers, 'Поделиться');
      await press(hers, 'В наш диалог');
      await reads(hers, 'Отправится, когда появится связь');
    }
    await press(hers, 'Удалить заметку');
    await press(hers, 'Удалить');
    await editorFrame(hers).waitFor({ state: 'detached' });
  }
  await anna.goOnline();
  const isDone = ({ messages, notes }: PairState) => messages.length > 0 && notes.length === 0;
  const { messages } = await boris.until((state) => (isDone(state) ? state : undefined));
  assert.deepEqual(
    messages.map(({ sharedNote }) => sharedNote?.title),
    ['Стихи'],
  );
  await openDialogue(hers);
  await hers.getByRole('button', { name: 'Стихи' }).waitFor();
});
