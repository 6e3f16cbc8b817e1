/*
 * Drives two people's phones through one shared dialogue, where most checks look at one phone for
 * what was done on the other. `hers` and `his` are browser pages, while `anna` and `boris` send
 * events and read state without touching a screen. The steps within a journey lean on earlier
 * ones: his answer and her unsent draft from the middle of the first journey are used until its
 * end. Where a step depends on the other side, the code waits for its effect there before it goes
 * on.
 */
import { strict as assert } from 'node:assert';
import type { ChatMessage } from '@/domain/records/dialogue';
import { eventually } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture, sampleText } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reopen } from '@/e2e/harness/people';
import { actOn, field, messages, openDialogue, write } from '@/e2e/steps/dialogue';
import { whileItPlays } from '@/e2e/steps/sound';
import { chatMessage } from '@/store/testing/pairState';

journey('two people write, answer, react, pin, forward and delete', async ({ openPair, shot }) => {
  const { boris, hers, his } = await openPair();
  await openDialogue(hers);
  await write(hers, 'Что на ужин?');
  await hers.keyboard.type('Я голодная');
  await hers.keyboard.press('Enter');
  // The tab's name carries the unread count. `[2-9]` can't match while only one message has
  // arrived, so this waits for both before he opens the dialogue.
  await his.getByRole('tab', { name: /^Диалог, непрочитанных: [2-9]/ }).waitFor();
  const [question] = (await boris.state()).messages.filter(({ text }) => text === 'Что на ужин?');
  await openDialogue(his);
  await boris.until(({ chatRead }) => chatRead[boris.person][question?.id ?? '']);

  // He pulls her question to the right, to answer it.
  const words = messages(his).getByText('Что на ужин?');
  await words.hover();
  // The box gives the left edge of the words, while the hover above has put the pointer at their
  // middle. If the words are 100 pixels wide, moving to x + 160 drags them by 110, not by 160.
  const { x = 0, y = 0 } = (await words.boundingBox()) ?? {};
  await his.mouse.down();
  await his.mouse.move(x + 160, y + 10, { steps: 5 });
  await his.mouse.up();
  await his.getByRole('button', { name: 'Отменить ответ' }).waitFor();
  await write(his, 'Паста');
  // A locator is looked up anew at each use. Forwarding later adds a second message with this
  // text, and `first()` keeps the locator on a single row.
  const answer = messages(hers, 'Паста').first();
  await answer.getByRole('button', { name: 'Ответ на сообщение: Что на ужин?' }).waitFor();

  // This draft is never sent. It must outlast the actions on the message and leaving the dialogue,
  // and the last line of the journey reads it back.
  await field(hers).fill('Недописанное');
  await actOn(answer);
  await shot(hers, 'dialogue-actions');
  await press(hers, 'Реакция ❤️');
  await messages(his, 'Паста').getByText('❤️').waitFor();
  await actOn(answer, 'Закрепить');
  await his.getByRole('button', { name: 'Перейти к закреплённому сообщению' }).getByText('Паста').waitFor();
  await actOn(answer, 'Переслать', 'Анна и Борис');
  await messages(his, 'Переслано · Борис').waitFor();
  await actOn(answer, 'Скопировать');
  // The page runs the string as an expression and its promise is awaited. The copy may finish
  // after the press returns, hence the retry.
  await eventually(async () => assert.equal(await hers.evaluate('navigator.clipboard.readText()'), 'Паста'));

  await actOn(messages(hers, 'Что на ужин?').first(), 'Удалить', 'Удалить сообщение');
  // `nth` counts from zero, so this waits until fewer than two messages match. One may stay,
  // because his answer goes on quoting the deleted words, and the next step presses that quote.
  await messages(his, 'Что на ужин?').nth(1).waitFor({ state: 'detached' });
  await press(his, 'Ответ на сообщение: Что на ужин?');
  await his.getByText('Исходное сообщение удалено или недоступно.').waitFor();
  await shot(his, 'dialogue-talk');

  // A swipe from the edge leaves the dialogue, and opens nothing of the message on which it begins.
  const begun = await messages(hers, 'Я голодная').boundingBox();
  assert(begun);
  // The drag begins 5 pixels inside the right edge of the message, at half its height. A box at x
  // 100 that is 250 wide gives a start at 345 and an end at 145.
  const edge = { x: begun.x + begun.width - 5, y: begun.y + begun.height / 2 };
  await hers.mouse.move(edge.x, edge.y);
  await hers.mouse.down();
  await hers.mouse.move(edge.x - 200, edge.y, { steps: 10 });
  await hers.mouse.up();
  await openDialogue(hers);
  assert.equal(await field(hers).inputValue(), 'Недописанное');
});

journey('a photo, a file, the place, a drawing and a voice reach the partner', async ({ openPair, shot }) => {
  const { anna, hers, his } = await openPair();
  await Promise.all([hers, his].map(openDialogue));
  const attach = async (name: string) => {
    await press(hers, 'Прикрепить к сообщению');
    await press(hers, name);
  };

  // `attach` is handed over as a function and not called here, so that `chooseFiles` decides when
  // the chooser opens.
  await chooseFiles(hers, () => attach('Галерея'), samplePicture());
  await messages(his).locator('img[src*="http"]').waitFor({ state: 'attached' });
  const text = 'Сегодня такое море, что я целый час простояла у перил и почти не замёрзла';
  const imageUri = await anna.upload(samplePicture());
  // The caption is long on purpose: on a single line it would outgrow the photo, so the check
  // below shows that it wraps within the photo's width.
  await anna.send({ type: 'MESSAGE', message: { id: 'sea', from: 'me', text, time: '12:00', imageUri } });
  const caption = await messages(his).getByText(text).boundingBox();
  const photo = await messages(his, text).locator('img[src*="http"]').boundingBox();
  assert(
    caption && photo && caption.width <= photo.width,
    'The caption makes the bubble wider than its photo',
  );
  await chooseFiles(hers, () => attach('Файл'), sampleText());
  await his.getByRole('button', { name: 'Открыть файл: Список.txt' }).waitFor();
  await attach('Локация');
  await press(hers, 'Отправить геопозицию');
  await messages(his, '55.72980, 37.60110').waitFor();

  await attach('Рисунок');
  // The hover leaves the pointer at the middle of the canvas, so the stroke runs from there to the
  // fixed point 260, 300 on the screen.
  await hers.getByRole('img', { name: /^Холст/ }).hover();
  await hers.mouse.down();
  await hers.mouse.move(260, 300, { steps: 6 });
  await hers.mouse.up();
  await press(hers, 'Отправить');
  await press(his, 'Рисунок');
  await press(his, 'Закрыть рисунок');

  await hers.getByRole('button', { name: 'Записать голосовое' }).hover();
  await hers.mouse.down();
  // The button is held until the timer has left 0:00, because releasing it at once would leave a
  // voice message with no length to play.
  await hers.getByRole('timer').filter({ hasNotText: '0:00' }).waitFor();
  await hers.mouse.up();
  await whileItPlays(his, async () => {
    await press(his, 'Воспроизвести голосовое');
    await messages(his, '0:00 / 0:').waitFor();
  });
  await shot(hers, 'dialogue-attachments');

  await press(his, 'Фото');
  await his.getByRole('button', { name: /^Закрыть/ }).click();
});

journey('twenty messages written offline arrive once and in order', async ({ newPair, expectError }) => {
  expectError(/net::ERR_|WebSocket|Failed to fetch/);
  const { anna, boris } = await newPair();
  const hers = await openDialogue(await anna.openPhone());
  const texts = Array.from({ length: 20 }, (_, index) => `Из метро, ${index + 1}`);
  await anna.goOffline();
  for (const [index, text] of texts.entries()) {
    // At index 10 ten messages are written and none could be sent. Reopening the phone here means
    // that the first ten must outlast a restart without a connection.
    if (index === 10) {
      await messages(hers, 'Из метро, 10').waitFor();
      await reopen(hers);
      await openDialogue(hers);
    }
    await write(hers, text);
    // A browser scrolls to the focused field. If that is still sliding in, the whole screen would stay shifted to the
    // side.
    assert.equal(
      await hers.evaluate('Math.max(...[...document.querySelectorAll("*")].map((e) => e.scrollLeft))'),
      0,
    );
  }
  // Unlike a locator, the handle stays bound to this one DOM node. If the list drew the row anew
  // after the server confirmed the message, the check at the end would find the old node detached.
  const last = await messages(hers, 'Из метро, 20').elementHandle();
  await anna.goOnline();
  await boris.until((state) => state.messages.some(({ text }) => text === texts.at(-1)));
  await boris.say('Дошло');
  await messages(hers, 'Дошло').waitFor();
  const arrived = (await boris.state()).messages.filter(({ from }) => from === anna.person);
  // Comparing the whole array covers loss, order and repeats at once: one message sent twice would
  // make 21 entries against 20.
  assert.deepEqual(
    arrived.map(({ text }) => text),
    texts,
  );
  assert(await last?.evaluate((row) => row.isConnected), 'a confirmed message keeps its row');
});

journey('odd messages show what they can', async ({ newPair, shot, expectError }) => {
  // The server doesn't have the photo. The last two messages have damaged fields: drawing them fails with such errors,
  // and then they show only their text.
  expectError(/TypeError|React error #31|gone/);
  const odd = [
    { text: 'ы'.repeat(5000) },
    { text: 'שלום, אני אוהב אותך! مرحبا' },
    { text: '👩‍❤️‍👨🔥'.repeat(60) },
    { text: 'Фото пропало', imageUri: 'brenta-file:remote/gone/photo.jpg' },
    { text: 'Не те поля', location: 'тут', voice: 7, drawing: ['?'], reactions: [1], replyTo: {} },
    { text: 'Не та запись', sharedNote: { sourceId: 'gone', title: { not: 'a text' }, nodes: 5 } },
  ].map((fields, index) =>
    chatMessage({ id: `odd-${index}`, from: 'partner', ...(fields as Partial<ChatMessage>) }),
  );
  // The odd messages replace the seeded ones entirely. The cast above lets fields of the wrong
  // type past the compiler.
  const { anna } = await newPair({ state: (state) => ({ ...state, messages: odd }) });
  const hers = await openDialogue(await anna.openPhone({ viewport: { width: 360, height: 740 } }));
  await write(hers, 'Живы');
  for (const text of ['Живы', 'Не те поля', 'Фото пропало', 'שלום']) await messages(hers, text).waitFor();
  await shot(hers, 'dialogue-odd');
  const word = await hers
    .getByLabel(/^ы{5000}/)
    .first()
    .boundingBox();
  // The right edge of the unbroken run of 5000 letters has to stay within the screen's width of
  // 360.
  assert(word && word.x + word.width < 360);
});
