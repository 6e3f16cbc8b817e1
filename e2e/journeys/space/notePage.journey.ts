// The note editor's page by itself, as a web view gets it. Editing is the browser's work, so only a browser shows
// whether it is right.

import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { Browser } from 'playwright-core';
import type { NoteNode } from '@/domain/records/notes';
import { launchBrowser } from '@/e2e/harness/browser';
import { comesTrue } from '@/e2e/harness/eventually';
import { type FromPage, scriptJson, type ToPage } from '@/features/space/notes/editorPage/messages';
import { nativeEditorHTML } from '@/features/space/notes/surface/nativeEditorHTML';
import { noteBase } from '@/store/notes/mergeNotes';

let browser: Browser;
before(async () => {
  browser = await launchBrowser();
});
after(() => browser.close());

/** A node as one short line: "☐ " and "☑ " are check lines, "# " is a heading, "*…*" is bold and "_…_" italic. */
function outline(node: NoteNode): string {
  if (node.type === 'image') return `фото: ${node.caption}`;
  if (node.type === 'link') return `${node.title} → ${node.url}`;
  const text = node.runs.map((run) => (run.bold ? `*${run.text}*` : run.italic ? `_${run.text}_` : run.text));
  const start = node.type === 'check' ? (node.done ? '☑ ' : '☐ ') : node.type === 'heading' ? '# ' : '';
  return start + text.join('');
}

const paragraph = (id: string, text: string): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });

async function openPage(title = '', nodes: NoteNode[] = []) {
  const page = await browser.newPage({ viewport: { width: 360, height: 640 } });
  await page.evaluate(
    'heard = []; ReactNativeWebView = { postMessage: (text) => heard.push(JSON.parse(text)) }',
  );
  const contentInsets = { top: 60, bottom: 24, keyboardVisible: false };
  await page.setContent(nativeEditorHTML({ title, nodes, externalTitle: false, fontCSS: '', contentInsets }));
  const heard = () => page.evaluate<FromPage[]>('heard');
  const send = (message: ToPage) => page.evaluate(`noteEditor.receive(${scriptJson(message)})`);
  const lastChange = async () => {
    const all = await heard();
    assert.equal(
      all.find(({ type }) => type === 'error'),
      undefined,
    );
    return all.findLast((message) => message.type === 'change') ?? assert.fail('Nothing was reported');
  };
  return {
    page,
    heard,
    send,
    lastChange,
    type: (text: string) => page.keyboard.type(text),
    press: async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key);
    },
    tool: (name: string) => page.getByRole('button', { name }).click(),
    paste: (text: string, markup = '') =>
      page.evaluate(`{
        const clipboardData = new DataTransfer();
        clipboardData.setData('text/plain', ${JSON.stringify(text)});
        clipboardData.setData('text/html', ${JSON.stringify(markup)});
        document.activeElement.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
      }`),
    /** Checks what the note says: the title first, then each line as `outline` writes it. */
    async reads(...lines: string[]) {
      const { document } = await lastChange();
      assert.deepEqual([document.title, ...document.nodes.map(outline)], lines);
      assert.equal(new Set(document.nodes.map(({ id }) => id)).size, document.nodes.length);
    },
  };
}

test('a note is typed, styled and taken back step by step', async () => {
  const { page, type, press, tool, send, reads, lastChange } = await openPage();
  await page.clock.setFixedTime(1_000_000);
  await page.locator('h1').click();
  await type('Планы\nНа море\nВзять зонт');
  await press('Shift+Enter');
  await reads('Планы', 'На море', 'Взять зонт\n');
  await press('Backspace', 'Control+Shift+ArrowLeft');
  await tool('Жирный');
  await page.getByRole('button', { name: 'Жирный', pressed: true }).waitFor();
  await press('ArrowUp');
  await tool('Заголовок');
  await reads('Планы', '# На море', 'Взять *зонт*');

  await press('Control+z', 'Control+z');
  await reads('Планы', 'На море', 'Взять зонт');
  assert.equal(await page.evaluate('String(getSelection())'), 'зонт');
  await press('Control+Shift+z');
  await reads('Планы', 'На море', 'Взять *зонт*');

  // A phone's keyboard composes a word in several steps, which are undone as one.
  await page.locator('h1').click();
  await press('End');
  const keyboard = await page.context().newCDPSession(page);
  for (const text of [' л', ' ле', ' лет']) {
    await keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  }
  await keyboard.send('Input.insertText', { text: ' лета' });
  await reads('Планы лета', 'На море', 'Взять *зонт*');
  await send({ type: 'undo' });
  await reads('Планы', 'На море', 'Взять *зонт*');

  for (let step = 0; step < 12; step += 1) await send({ type: 'undo' });
  await reads('');
  const { canUndo, historyRestored } = await lastChange();
  assert.deepEqual({ canUndo, historyRestored }, { canUndo: false, historyRestored: true });
});

test('lines of the partner come in between the letters, and no undo takes them away', async () => {
  const opened = [paragraph('a', 'Хлеб'), paragraph('b', 'Чай')];
  const { page, type, press, send, reads, lastChange } = await openPage('Купить', opened);
  await page.getByText('Чай').click();
  await press('End');
  await type(' чёрный');
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  await compose(' и');
  const note = { id: 'n', title: 'Купить', text: '', color: '', document: opened };
  const theirs = [paragraph('c', 'Мёд'), paragraph('a', 'Батон'), paragraph('b', 'Чай')];
  await send({ type: 'merge', base: noteBase(note), theirs: { title: 'На рынке', nodes: theirs } });
  await compose(' и бе');
  await keyboard.send('Input.insertText', { text: ' и белый' });
  await reads('На рынке', 'Мёд', 'Батон', 'Чай чёрный и белый');
  await page.clock.setFixedTime(Date.now() + 5000);
  for (let step = 0; step < 9; step += 1) await send({ type: 'undo' });
  await reads('На рынке', 'Мёд', 'Батон', 'Чай');
  assert.equal((await lastChange()).canUndo, false);
});

test('a tick of the partner comes in the middle of a word, and an undo writes no line twice', async () => {
  const item = (text: string, done: boolean): NoteNode => ({
    id: 'a',
    type: 'check',
    runs: [{ text }],
    done,
  });
  const noteOf = (document: NoteNode[]) => ({ id: 'n', title: '', text: '', color: '', document });
  const { page, press, type, send, reads } = await openPage('', [item('Хлеб', false)]);
  await page.getByText('Хлеб').click();
  await press('End');
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  await compose(' бел');
  const theirs = { title: '', nodes: [item('Хлеб', true)] };
  await send({ type: 'merge', base: noteBase(noteOf([item('Хлеб', false)])), theirs });
  await compose(' белый');
  await keyboard.send('Input.insertText', { text: ' белый' });
  await reads('', '☑ Хлеб белый');

  // The line has been saved, and the partner goes on writing in it.
  await page.clock.setFixedTime(Date.now() + 5000);
  await type('!');
  const longer = { title: '', nodes: [item('Хлеб белый! И чай', true)] };
  await send({ type: 'merge', base: noteBase(noteOf([item('Хлеб белый!', true)])), theirs: longer });
  await send({ type: 'undo' });
  await reads('', '☑ Хлеб белый! И чай');
});

test('who comes to an item by arrow keys deletes a letter there, and writes above it', async () => {
  const item = (text: string): NoteNode => ({ id: text, type: 'check', runs: [{ text }], done: false });
  const { page, press, reads } = await openPage('Купить', ['Хлеб', 'Счай'].map(item));
  await page.getByText('Хлеб').click();
  await press('End', 'ArrowRight', 'Delete');
  await reads('Купить', '☐ Хлеб', '☐ чай');
  await press('ArrowUp', 'End', 'ArrowRight', 'Enter');
  await reads('Купить', '☐ Хлеб', '☐ ', '☐ чай');
});

test('a check list grows, is ticked, split, joined and ended', async () => {
  const { page, type, press, tool, reads } = await openPage('Купить');
  await tool('Чек-лист');
  await type('Хлеб\nЧайсыр');
  await press('ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'Enter', 'End');
  await page.getByRole('checkbox').first().click();
  await type('\n\nВсё');
  await reads('Купить', '☑ Хлеб', '☐ Чай', '☐ сыр', 'Всё');

  await press('ArrowUp', 'Home');
  await type('и ');
  await reads('Купить', '☑ Хлеб', '☐ Чай', '☐ и сыр', 'Всё');
  await press('Home', 'Backspace');
  await reads('Купить', '☑ Хлеб', '☐ Чай', 'и сыр', 'Всё');
  await press('Backspace');
  await reads('Купить', '☑ Хлеб', '☐ Чайи сыр', 'Всё');
  await press('End', 'Shift+Home', 'Delete');
  await type('Мёд');
  await reads('Купить', '☑ Хлеб', '☐ Мёд', 'Всё');
  await press('ArrowUp', 'End', 'Delete');
  await reads('Купить', '☑ ХлебМёд', 'Всё');
  assert.equal(await page.getByRole('checkbox').count(), 1);

  await press('Control+a', 'Backspace');
  await type('Заново');
  await reads('Заново');
  assert.equal(await page.getByRole('checkbox').count(), 0);
});

test('an item is ticked and a photo opened with the keys alone, and one writes on where one was', async () => {
  const item = (text: string): NoteNode => ({ id: text, type: 'check', runs: [{ text }], done: false });
  const photo: NoteNode = { id: 'p', type: 'image', uri: 'file:///a', caption: '' };
  const { page, press, type, tool, heard, reads } = await openPage('Купить', [
    ...['Хлеб', 'Чай'].map(item),
    photo,
  ]);
  await page.getByText('Чай').click();
  await press('End', 'Tab', 'Tab', 'Space');
  await reads('Купить', '☐ Хлеб', '☑ Чай', 'фото: ');
  await press('Tab', 'Enter');
  assert.deepEqual((await heard()).at(-1), { type: 'openPhoto', id: 'p' });
  await tool('Жирный');
  await type(' и сыр');
  await reads('Купить', '☐ Хлеб', '☑ Чай* и сыр*', 'фото: ');
});

test("what is written above a line takes neither its tick nor its place in the partner's version", async () => {
  const medicine: NoteNode = { id: 'm', type: 'check', runs: [{ text: 'Лекарство' }], done: true };
  const { page, type, press, paste, reads, lastChange } = await openPage('Купить', [
    medicine,
    paragraph('p', 'Сдачу вернуть'),
  ]);
  const idOf = async (text: string) => {
    const { nodes } = (await lastChange()).document;
    return nodes.find((node) => outline(node).includes(text))?.id;
  };
  await page.getByText('Лекарство').click();
  await press('Home', 'Enter', 'ArrowUp');
  await type('Молоко');
  await reads('Купить', '☐ Молоко', '☑ Лекарство', 'Сдачу вернуть');
  await press('ArrowDown', 'Home');
  await paste('Хлеб\nСыр\n');
  await reads('Купить', '☐ Молоко', '☐ Хлеб', '☐ Сыр', '☑ Лекарство', 'Сдачу вернуть');
  await press('ArrowUp', 'Home', 'Shift+End', 'Delete', 'Delete');
  await reads('Купить', '☐ Молоко', '☐ Хлеб', '☑ Лекарство', 'Сдачу вернуть');

  await page.getByText('Сдачу вернуть').click();
  await press('Home', 'Enter', 'ArrowUp');
  await type('Потом');
  await reads('Купить', '☐ Молоко', '☐ Хлеб', '☑ Лекарство', 'Потом', 'Сдачу вернуть');
  assert.deepEqual([await idOf('Лекарство'), await idOf('Сдачу')], ['m', 'p']);
});

test('whole lines go, come and are written over without the lines around them', async () => {
  const { page, type, press, paste, reads, lastChange } = await openPage('Купить', [
    paragraph('a', ''),
    { id: 'b', type: 'heading', runs: [{ text: 'Рынок' }] },
    ...['Сыр', 'Чай', 'Мёд'].map(
      (text): NoteNode => ({ id: text, type: 'check', runs: [{ text }], done: true }),
    ),
    paragraph('c', 'Сдачу'),
    paragraph('d', 'вернуть'),
  ]);
  await page.getByText('Рынок').click();
  await press('Home', 'Backspace');
  await page.getByText('Чай').click();
  await press('Home', 'Shift+ArrowDown', 'Delete');
  await reads('Купить', '# Рынок', '☑ Сыр', '☑ Мёд', 'Сдачу', 'вернуть');
  const { nodes } = (await lastChange()).document;
  assert.deepEqual(
    nodes.map(({ id }) => id),
    ['b', 'Сыр', 'Мёд', 'c', 'd'],
  );
  // A triple click selects up to the start of the next line, which must stay a line of its own.
  await page.clock.setFixedTime(1_000_000);
  await page.getByText('Сдачу').click({ clickCount: 3 });
  await type('Книгу');
  await reads('Купить', '# Рынок', '☑ Сыр', '☑ Мёд', 'Книгу', 'вернуть');
  await press('Control+z');
  await reads('Купить', '# Рынок', '☑ Сыр', '☑ Мёд', 'Сдачу', 'вернуть');
  await page.getByText('Сдачу').click({ clickCount: 3 });
  await paste('Книгу\n');
  await reads('Купить', '# Рынок', '☑ Сыр', '☑ Мёд', 'Книгу', 'вернуть');

  await press('Home', 'Shift+ArrowDown', 'Shift+End', 'Control+x');
  await press('Control+v');
  await reads('Купить', '# Рынок', '☑ Сыр', '☑ Мёд', 'Книгу', 'вернуть');

  await page.getByText('Сыр').click();
  await press('Home', 'Shift+ArrowDown', 'Shift+End');
  await type('Творог');
  await reads('Купить', '# Рынок', '☑ Творог', 'Книгу', 'вернуть');
  await page.getByText('Купить').click({ clickCount: 3 });
  await press('Delete');
  await reads('', '# Рынок', '☑ Творог', 'Книгу', 'вернуть');

  // A phone's keyboard composes what it writes over the selected lines.
  await page.getByText('Творог').click();
  await press('Home', 'Shift+ArrowDown', 'Shift+End', 'Shift+ArrowLeft', 'Shift+ArrowLeft');
  const keyboard = await page.context().newCDPSession(page);
  for (const text of ['До', 'Доро'])
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: 4, selectionEnd: 4 });
  await keyboard.send('Input.insertText', { text: 'Доро' });
  await reads('', '# Рынок', 'Дорогу', 'вернуть');
  // Such a keyboard may delete the selection by writing an empty text.
  await press('Home', 'Shift+ArrowDown', 'Shift+End');
  await keyboard.send('Input.insertText', { text: '' });
  await reads('', '# Рынок', '');
});

test('styles that are switched for the next letters outlast the other buttons', async () => {
  const { type, tool, reads } = await openPage('Купить');
  await tool('Курсив');
  await type('Сегодня');
  await tool('Курсив');
  await type('\n');
  await tool('Жирный');
  await tool('Чек-лист');
  await type('Хлеб');
  await tool('Жирный');
  await type(' и чай');
  await reads('Купить', '_Сегодня_', '☐ *Хлеб* и чай');
});

test('pasted links become cards, and pasted or stored markup stays text', async () => {
  const attack = '</script><img src=x onerror="ran=1"><!--<script>\u2028';
  const { page, press, paste, send, heard, reads } = await openPage(attack, [paragraph('a', '')]);
  await send({ type: 'focus' });
  await paste('Вот https://ex.org/a_(b)), и www.example.com.');
  const cards = ['ex.org → https://ex.org/a_(b)', '), и ', 'example.com → https://www.example.com/'];
  await reads(attack, 'Вот ', ...cards, '.');
  assert.deepEqual(
    (await heard()).map(({ type }) => type),
    ['ready', 'change', 'resolveLink', 'resolveLink'],
  );

  await paste(`${attack}\r\nhttps://user:secret@ex.org`, `<b>Жирно</b>${attack}`);
  await reads(attack, 'Вот ', ...cards, `.${attack}`, 'https://user:secret@ex.org');
  await press('Control+z', 'Control+z', 'Control+Home');
  await paste('https://ex.org\n');
  await reads('https://ex.org', attack, '');
  assert.equal(await page.evaluate('window.ran ?? document.querySelectorAll("img").length'), 0);
});

test('figures take their place in the text, and what arrives late for them', async () => {
  const { page, type, press, tool, send, heard, reads, lastChange } = await openPage('', [
    paragraph('a', 'ДоПосле'),
  ]);
  const picture = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  const link = { id: 'l', type: 'link', url: 'https://ex.org/', title: 'ex.org' } as const;
  await page.getByText('ДоПосле').click();
  await press('Home', 'ArrowRight', 'ArrowRight');
  await tool('Вставить фото');
  await page.evaluate('document.activeElement.blur(); getSelection().removeAllRanges()');
  await send({
    type: 'insert',
    node: { id: 'p', type: 'image', uri: 'file:///a', caption: '', displayUri: picture },
  });
  await send({ type: 'insert', node: link });
  await page.getByLabel('Подпись к фото').click();
  await type('Закат');
  await send({ type: 'updateMedia', node: { ...link, url: 'https://other.org/', title: 'Чужая' } });
  await send({ type: 'updateMedia', node: { ...link, title: 'Домик' } });
  await send({ type: 'displayMedia', id: 'p', uri: 'data:,', source: 'file:///earlier' });
  await reads('', 'До', 'фото: Закат', 'Домик → https://ex.org/', 'После');

  await page.getByLabel('Открыть фото').click();
  assert.deepEqual((await heard()).at(-1), { type: 'openPhoto', id: 'p' });
  await tool('Удалить фото');
  await reads('', 'До', 'Домик → https://ex.org/', 'После');
  await send({ type: 'undo' });
  assert.equal(await page.locator('img').getAttribute('src'), picture);
  await send({ type: 'displayMedia', id: 'p', uri: 'data:image/gif,torn', source: 'file:///a' });
  await page.locator('.photo svg').waitFor();
  await send({ type: 'snapshot', requestId: 'r' });
  await reads('', 'До', 'фото: Закат', 'Домик → https://ex.org/', 'После');
  assert.equal((await lastChange()).requestId, 'r');
  assert.doesNotMatch(JSON.stringify(await heard()), /displayUri/);

  await page.getByLabel('Подпись к фото').click();
  await press('Enter');
  await type('Ещё');
  await reads('', 'До', 'фото: Закат', 'Ещё', 'Домик → https://ex.org/', 'После');

  // A card or photo beside the caret is deleted without the text around it.
  await page.getByText('После').click();
  await press('Home', 'Backspace');
  await reads('', 'До', 'фото: Закат', 'Ещё', 'После');
  await page.getByText('До', { exact: true }).click();
  await press('End', 'Delete');
  await reads('', 'До', 'Ещё', 'После');
});

test('the caret stays above the toolbar in a long note', async () => {
  const { page, paste, type, press, send } = await openPage();
  await send({ type: 'focus' });
  await press('ArrowDown');
  await paste('строка\n'.repeat(499));
  await type('конец');
  await comesTrue(
    page,
    `(() => {
    const { top, bottom } = document.querySelector('p:last-child').getBoundingClientRect();
    return top > 60 && bottom < document.querySelector('.tools').getBoundingClientRect().top;
  })()`,
  );
});
