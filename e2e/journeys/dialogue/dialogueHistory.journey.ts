/*
 * Checks where the message list stands while its content changes: pages of older or newer
 * messages, arrivals, deletions, a lost connection, and jumps by quote, search or notice. The
 * usual pattern is to hold back a page with `holdPages`, scroll, note the resting row with
 * `rowInView` and `watchPlace`, let the page come, and then ask how far that row has strayed. The
 * order matters, since a page that came before the row was noted would prove nothing. Seeded
 * messages are numbered from 0 upwards, so the highest number is the newest.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { comesTrue, eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import {
  actOn,
  field,
  longPast,
  messages,
  openDialogue,
  scrollBack,
  watchPlace,
  write,
} from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { chatMessage } from '@/store/testing/pairState';

/**
 * The lookahead stops a number from matching the start of a longer one: 24 must not find № 249.
 */
const numbered = (phone: Page, number: number) => messages(phone, new RegExp(`№\\s${number}(?!\\d)`));

/** Waits until the list is at rest, and gives the row in the middle of the screen. */
async function rowInView(phone: Page) {
  // Each frame compares the top of the row at point 200, 400 with that of the frame before. Any
  // movement sets the counter back to 0, and the promise is fulfilled only after nine unchanged
  // frames in a row with a row under the point. A list that never rests keeps this waiting.
  const id = await phone.evaluate(`new Promise((found) => {
    let last, still = 0;
    requestAnimationFrame(function next() {
      const row = document.elementFromPoint(200, 400).closest('[data-row]');
      const place = row?.getBoundingClientRect().top;
      still = place === last ? still + 1 : 0;
      last = place;
      if (row && still > 8) found(row.dataset.row);
      else requestAnimationFrame(next);
    });
  })`);
  // The row is returned by its id and not as a node, so the locator still finds it if the list
  // draws it anew.
  return phone.locator(`[data-row="${id}"]`);
}

/**
 * The whole row must lie between 60 pixels from the top and 50 from the bottom. On a screen 740
 * high that means from 60 to 690, so a row taller than this never counts as in view. A row that
 * isn't in the page gives undefined, and the wait goes on.
 */
const inView = (phone: Page, id: string) =>
  comesTrue(
    phone,
    `{
    const box = document.querySelector('[data-row="${id}"]')?.getBoundingClientRect();
    box && box.top > 60 && box.bottom < innerHeight - 50;
  }`,
  );

/** Holds back the phone's next request to the server until the returned function is called. */
async function holdPages(phone: Page) {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  // `times: 1` holds a single request, and later ones pass freely. This has to be set up before
  // the scroll or click that makes the phone ask for a page.
  await phone.route('**/functions/**', (route) => opened.then(() => route.continue()), { times: 1 });
  return open;
}

journey('the list stands still while pages come and the partner writes', async ({ newPair }) => {
  const { anna, boris } = await newPair({ state: longPast(300), reducedMotion: 'no-preference' });
  const hers = await openDialogue(await anna.openPhone());
  await inView(hers, 'past-299');
  await anna.until(({ chatRead }) => chatRead.me['past-299']);

  const letPageCome = await holdPages(hers);
  await scrollBack(hers, 1500);
  const strayed = await watchPlace(await rowInView(hers));
  letPageCome();
  // Of 300 messages, № 249 is the fifty-first from the end. Its row shows that the held page is
  // now in the list.
  await numbered(hers, 249).waitFor({ state: 'attached' });
  const said = await boris.say('Ты где?\nЯ уже\nдома');
  await messages(hers, 'Ты где?').waitFor({ state: 'attached' });
  await boris.send({ type: 'MESSAGE_DELETE', id: said });
  await messages(hers, 'Ты где?').waitFor({ state: 'detached' });
  await field(hers).fill('Поле\nрастёт\nвверх');
  // One reading covers all that happened since the row was noted: the page above, his message, its
  // deletion and the growing field. One pixel is allowed for rounding.
  assert((await strayed()) <= 1, `it has moved by ${await strayed()}`);

  await write(hers, 'Иду');
  // `until` gives back what its callback found, here the id of her message. Sending brings the
  // list down to it, and from there it follows his next message too.
  await inView(hers, await boris.until(({ messages }) => messages.find(({ text }) => text === 'Иду')?.id));
  await inView(hers, await boris.say('Жду'));
});

journey('older pages throw nobody up who is still turning the wheel', async ({ newPair }) => {
  const { anna } = await newPair({ state: longPast(400), reducedMotion: 'no-preference' });
  const hers = await openDialogue(await anna.openPhone());
  await inView(hers, 'past-399');
  // `scrollTop` is 0 at the newest message and falls below zero towards older ones. Going from
  // -3000 to -3150 within a frame counts as 150, and `furthest` keeps the largest such step. Both
  // variables live on `window`, so that the later calls can read them by name.
  await hers.evaluate(`{
    const list = document.querySelector('[data-testid=dialogue-messages]');
    window.last = window.furthest = 0;
    requestAnimationFrame(function next() {
      furthest = Math.max(furthest, last - list.scrollTop);
      last = list.scrollTop;
      requestAnimationFrame(next);
    });
  }`);
  await hers.mouse.move(200, 400);
  // The wheel turns without a pause until the list is 9000 pixels up, so that pages come in while
  // it is still moving.
  while (await hers.evaluate('last > -9000')) await hers.mouse.wheel(0, -150);
  const furthest = await hers.evaluate<number>('furthest');
  // Each page of older messages is some 2800 pixels high. When one comes in, the list must not jump by that.
  assert(furthest < 2000, `it has moved by ${furthest} at once`);
});

journey('the dialogue is read message by message with the Tab key', async ({ newPair }) => {
  const { anna } = await newPair({ state: longPast(60) });
  const hers = await openDialogue(await anna.openPhone());
  await messages(hers).last().locator('[tabindex="0"]').focus();
  // The focus starts on № 59, the last of the 60, so the first step back leads to 58. Each row
  // must be in the page before the key is pressed, or the focus would pass it by.
  for (let number = 58; number >= 0; number -= 1) {
    await numbered(hers, number).waitFor({ state: 'attached' });
    // A new row gets its place only in the next frame.
    await hers.evaluate('new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))');
    await hers.keyboard.press('Shift+Tab');
    const place = await numbered(hers, number).locator(':focus').boundingBox();
    assert(place && place.y > 60, `№ ${number} stands at ${place?.y}`);
  }
});

journey('who reads older messages is told of a new one, and has not read it', async ({ newPair, shot }) => {
  const { anna, boris } = await newPair({ state: longPast(60) });
  const hers = await openDialogue(await anna.openPhone({ viewport: { width: 360, height: 640 } }));
  const unread = async () => unreadChatCount(await anna.state());
  const isRead = () => anna.until((state) => unreadChatCount(state) === 0 || null);
  // The count is part of the button's name, so waiting for the button also checks the number on
  // it.
  const wayDown = (count: number) =>
    hers.getByRole('button', { name: `К последним сообщениям, непрочитанных: ${count}` });
  await isRead();

  // She has to be away from the newest messages before he writes. At the bottom, the list would
  // bring his message into view and it would count as read.
  await scrollBack(hers, 1000);
  await boris.say('Ты где?');
  await wayDown(1).waitFor();
  const second = await boris.say('Ужин стынет');
  await wayDown(2).waitFor();
  await shot(hers, 'dialogue-unread');
  assert.equal(await unread(), 2);
  // The click needs the newest page, which is held back here. The message itself is already on the
  // phone, so it can be shown before that page comes.
  const letPageCome = await holdPages(hers);
  await wayDown(2).click();
  await inView(hers, second);
  // She has scrolled away again by the time that the newest page comes.
  await scrollBack(hers, 1000);
  const strayed = await watchPlace(await rowInView(hers));
  letPageCome();
  await isRead();
  assert((await strayed()) <= 1, `it has moved by ${await strayed()}`);

  const last = await boris.say('Звоню');
  await wayDown(1).waitFor();
  await tapNotice(hers, {});
  await inView(hers, last);
  await isRead();

  // She opens the dialogue at her own answer, reads on through six long messages of his, and stops before the last.
  await tapNotice(hers, { gameId: 'content-check-in-come-here-02' });
  await hers.getByRole('textbox', { name: 'Твой ответ' }).fill('Чай');
  await press(hers, 'Отправить ответ');
  // Her answer must stand in the dialogue before he writes, so that his six parts all come after
  // it.
  await anna.until((state) => state.messages.some(({ scenarioSessionId }) => scenarioSessionId));
  for (let part = 1; part <= 6; part += 1) await boris.say(`Часть ${part}. ${'И пошёл дальше. '.repeat(20)}`);
  await anna.until((state) => unreadChatCount(state) === 6);
  await press(hers, 'Открыть диалог');
  // With part 5 in view, five of the six are read, and the count must fall from 6 to exactly 1.
  await messages(hers, 'Часть 5').scrollIntoViewIfNeeded();
  await wayDown(1).waitFor();
  await anna.until((state) => unreadChatCount(state) === 1);
});

journey('who comes out of a tunnel never stands in the middle of what is new', async ({ newPair }) => {
  const { anna, boris } = await newPair({ state: longPast(45) });
  const hers = await openDialogue(await anna.openPhone({ viewport: { width: 360, height: 640 } }));
  await inView(hers, 'past-44');
  await inView(hers, await boris.say('До скорого'));
  // Takes her offline, runs `read` there, lets him send fifty messages and reconnects. It returns
  // the id of the last one, which the first call expects in view.
  const throughTunnel = async (read: () => Promise<void>) => {
    await anna.goOffline();
    await read();
    let last = '';
    for (let count = 1; count <= 50; count += 1) last = await boris.say(`Гудок ${count}`);
    await anna.goOnline();
    return last;
  };
  await inView(hers, await throughTunnel(() => scrollBack(hers, 1000)));

  // Once older pages are loaded, she stays where she is, and the new messages wait below.
  await scrollBack(hers, 2000);
  // After the fifty new messages, past-40 lies beyond the newest fifty. Its row proves that an
  // older page is loaded, and this is what makes the second tunnel end differently from the first.
  await hers.locator('[data-row="past-40"]').waitFor({ state: 'attached' });
  const strayed = await watchPlace(await rowInView(hers));
  await throughTunnel(async () => {});
  await hers.getByRole('button', { name: 'К последним сообщениям, непрочитанных: 50' }).waitFor();
  assert((await strayed()) <= 1, `it has moved by ${await strayed()}`);
});

journey('a quote and a search lead thousands back, and the button down again', async ({ newPair, shot }) => {
  const replyTo = { id: 'past-100', from: 'partner', text: 'Давнее', hasDrawing: false } as const;
  const reply = chatMessage({ id: 'reply', text: 'Помнишь?', createdAt: Date.now(), replyTo });
  // The reply is the newest message and quotes № 100, some 2900 messages back, far outside what
  // the phone has loaded.
  const { anna, boris } = await newPair({ state: longPast(3000, reply), reducedMotion: 'no-preference' });
  const hers = await openDialogue(await anna.openPhone({ viewport: { width: 360, height: 740 } }));
  await scrollBack(hers, 3500);
  await numbered(hers, 2949).waitFor({ state: 'attached' });
  // The quote is in the newest message, so she has to return to the end before she can press it.
  await press(hers, 'К последним сообщениям');
  await press(hers, 'Ответ на сообщение: Давнее');
  await inView(hers, 'past-100');
  await shot(hers, 'dialogue-jump');

  // When the message at which she looks is deleted, the list stays at that place.
  await actOn(numbered(hers, 100), 'Удалить', 'Удалить сообщение');
  await numbered(hers, 100).waitFor({ state: 'detached' });
  await boris.until((state) => state.messages.every(({ id }) => id !== 'past-100') || null);
  await boris.say('Ау');
  await hers.getByRole('button', { name: /непрочитанных: 1/ }).waitFor();
  // The neighbour of the deleted message now marks the place. His new message only raises the
  // count on the button and must not pull the list down.
  await inView(hers, 'past-101');

  // She reads on towards the newest messages, and their next page comes in below.
  const letPageCome = await holdPages(hers);
  // A negative distance scrolls towards the newest messages.
  await scrollBack(hers, -5000);
  const strayed = await watchPlace(await rowInView(hers));
  letPageCome();
  // Rows that come in below push her place further from zero. A `scrollTop` under -1500 therefore
  // shows that the next page is in.
  await comesTrue(hers, `document.querySelector('[data-testid=dialogue-messages]').scrollTop < -1500`);
  assert((await strayed()) <= 1, `it has moved by ${await strayed()}`);
  await press(hers, 'К последним сообщениям, непрочитанных: 1');
  await inView(hers, 'reply');
  await hers.getByRole('button', { name: 'К последним сообщениям' }).waitFor({ state: 'detached' });

  await press(hers, 'Поиск в чате');
  await hers.keyboard.type('№ 77 ЛЯ');
  await inView(hers, 'past-77');
  // When the server's hits arrive, the list can be drawn anew, so the count may be right only after a moment.
  await eventually(async () => assert.equal(await messages(hers).count(), 1));
  await shot(hers, 'dialogue-search');
  // Deleting the only hit has to empty the search result without a new search.
  await boris.send({ type: 'MESSAGE_DELETE', id: 'past-77' });
  await messages(hers).waitFor({ state: 'detached' });

  // Without a connection, the newest messages that the phone has fetched are still there.
  await anna.goOffline();
  await hers.keyboard.press('Escape');
  await inView(hers, 'reply');
  await scrollBack(hers, 3500);
  await numbered(hers, 2949).waitFor({ state: 'attached' });
});

journey('what the phone shows it can go to, on a slow line and without a connection', async ({ newPair }) => {
  const { anna } = await newPair({ state: longPast(300) });
  const hers = await anna.openPhone();
  const answer = hers.getByRole('textbox', { name: 'Твой ответ' });
  const failure = hers.getByText(/недоступно|нужна связь/);

  // She opens the dialogue before the server has heard of her answer.
  await tapNotice(hers, { gameId: 'content-check-in-come-here-02' });
  // The line is slowed before she answers, so she can press the button for the dialogue while her
  // answer is still on its way.
  anna.line.slowDown();
  await answer.fill('Чай');
  await press(hers, 'Отправить ответ');
  await press(hers, 'Открыть диалог');
  const card = await anna.until((state) => state.messages.find(({ scenarioSessionId }) => scenarioSessionId));
  // The id comes from the state that arrived later, yet it has to name the row to which her phone
  // has already gone.
  await inView(hers, card.id);
  assert.equal(await failure.count(), 0);

  await anna.goOffline();
  await write(hers, 'Из туннеля');
  // No server knows this message yet, so its id can only be read from the row on the screen.
  const unsent = await hers.locator('[data-row]', { hasText: 'Из туннеля' }).getAttribute('data-row');
  await actOn(messages(hers, 'Из туннеля'), 'Ответить');
  const quote = hers.getByRole('button', { name: 'Ответ на сообщение: Из туннеля' });
  await scrollBack(hers, 1500);
  await quote.click();
  await inView(hers, `${unsent}`);
  await write(hers, 'И ещё');
  // The same locator now finds the quote inside the message just sent, because sending has cleared
  // the one above the field. A click needs exactly one match.
  await quote.click();
  assert.equal(await failure.count(), 0);
});
