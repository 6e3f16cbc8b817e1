/*
 * Plays the shorter games through their screens and compares the result with the pair's stored
 * state. It covers a drawing made offline, an evening of games on one phone, a game that the
 * partner joins late, and entries that must be turned away. Most games are opened through a
 * notification with their id, and `paid` picks out the payments, which must stay at one for a day.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import type { PairState } from '@/domain/records/pairState';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, sees, write } from '@/e2e/harness/people';
import { drawLine } from '@/e2e/steps/games';
import { reopenByNotice, tapNotice } from '@/e2e/steps/notices';

const open = (phone: Page, gameId: string) => tapNotice(phone, { gameId });
async function pressAll(phone: Page, ...names: string[]) {
  for (const name of names) await press(phone, name);
}
/**
 * Goes through five cards: four steps forward, then the button that ends the last one.
 */
const fiveCards = ['Дальше', 'Дальше', 'Дальше', 'Дальше', 'Сделано'];
const paid = ({ pointHistory }: PairState) =>
  pointHistory.filter(({ label }) => label === 'Завершённый сценарий');

journey(
  'a drawing is made from its tile without a connection, and arrives and pays once',
  async ({ newPair }) => {
    const { anna, boris } = await newPair();
    const phone = await anna.openPhone();
    await anna.goOffline();
    await phone.getByRole('tab', { name: 'Игры' }).click();
    await press(phone, 'Любовь — это…');
    await sees(phone, 'Правила игры');
    await press(phone, 'Рисовать');
    const done = phone.getByRole('button', { name: 'Готово' });
    // Without a line there is nothing to send, so the button stays off until `drawLine`.
    assert(await done.isDisabled());
    await drawLine(phone);

    await phone.keyboard.press('Escape');
    // Escape asks before it leaves. The drawing has to survive this, since the click below waits
    // for a button that is enabled only with a line drawn.
    await press(phone, 'Остаться в игре');
    await done.click();
    await reads(phone, 'Отправится, когда появится связь.');
    // Five rubies for the game, and one for the day's first message.
    await reads(phone, '+6');

    // The restart comes before the connection, so the drawing has to be kept on the phone and sent
    // from there.
    await reopen(phone);
    await anna.goOnline();
    await anna.until((state) => state.completedGames.includes('draw'));
    const state = await boris.state();
    // Read from Boris's side: the drawing has arrived, and only once despite the restart.
    assert.equal(state.messages.filter(({ drawing }) => drawing).length, 1);
    assert.equal(paid(state).length, 1);
  },
);

journey('an evening with the games for one phone', async ({ newPair }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone();

  await open(phone, 'story');
  // «Назад» takes back the first choice, so the route below names the two later steps and leaves
  // out the train.
  await pressAll(
    phone,
    'Начать',
    'Бежать на электричку',
    'Назад',
    'Искать замок дома',
    'Завести шкатулку',
    'Сделано',
  );
  await reads(phone, 'Ваш маршрут в истории: Искать замок дома → Завести шкатулку.');
  await press(phone, 'Готово');

  await open(phone, 'guide');
  await pressAll(phone, 'Начать', 'Прослушать пояснение', ...fiveCards);
  await reads(phone, 'Пройдены все 5 шагов разговора');
  await press(phone, 'Готово');

  await open(phone, 'alive');
  await pressAll(phone, 'Начать', 'Запустить минуту');
  // The minute must have begun to run here. Otherwise the 1:00 on the next card wouldn't show that
  // its timer starts afresh.
  await phone.getByRole('timer').getByText(/^0:/).waitFor();
  await press(phone, 'Дальше');
  await reads(phone, '1:00');
  await press(phone, 'Дальше');
  // The spaces around the idea are there on purpose: both the confirmation and the saved wish have
  // to come without them.
  await write(phone, 'Наша новая идея', ' Ночной каток ');
  await press(phone, 'Сохранить желание');
  await reads(phone, 'В желаниях сохранена идея: «Ночной каток».');
  await press(phone, 'Готово');

  for (const game of ['flirt', 'dare']) {
    await open(phone, game);
    // The box has to be ticked before these two games can be started.
    await phone.getByRole('checkbox').click();
    await pressAll(phone, 'Начать', ...fiveCards);
    await reads(phone, 'Отмечено выполненными: 5 из 5.');
    await press(phone, 'Готово');
  }

  // `dare` is the last game played, so once it is in the list the earlier ones can be checked too,
  // in the order they were played.
  const state = await anna.until((now) => (now.completedGames.includes('dare') ? now : null));
  assert.equal(paid(state).length, 1, 'only the first game of a day pays');
  assert.deepEqual(state.completedGames, ['story', 'guide', 'alive', 'flirt', 'dare']);
  assert.deepEqual(
    state.wishes.map(({ title }) => title),
    ['Ночной каток'],
  );
});

journey('who opens a game of questions after the partner joins them in it', async ({ openPair }) => {
  const { anna, hers, his } = await openPair();
  await open(hers, 'question');
  await press(hers, 'Начать');
  await write(hers, 'Твой ответ', 'Лет семнадцать');
  await press(hers, 'Отправить ответ');
  // Her answer has to be stored before he opens the game, or he might begin one of his own instead
  // of joining hers.
  await anna.until(({ scenarioSessions }) => scenarioSessions[0]?.answers['card-0']);

  await reopenByNotice(his, { gameId: 'question' });
  await write(his, 'Твой ответ', 'Ровно девять');
  await press(his, 'Отправить ответ');
  // Each reads the other's answer, which is possible only if both are in the same session.
  await reads(his, 'Лет семнадцать');
  await reads(hers, 'Ровно девять');
});

journey('a minor is kept from adult games, and no id leads into a dead end', async ({ newPair }) => {
  const { anna } = await newPair({ minor: true });
  const phone = await anna.openPhone();
  // Closes the top layer and waits until the dialog is gone, so that the next one isn't mistaken
  // for it. Each case ends with this, which proves there is a way out.
  const leaves = async () => {
    await phone.getByRole('button', { name: 'Закрыть' }).last().click();
    await phone.getByRole('dialog').waitFor({ state: 'detached' });
  };

  for (const game of ['flirt', 'intimate']) {
    await open(phone, game);
    await reads(phone, 'Контент 18+ доступен с 18 лет.');
    await leaves();
  }
  // Three more ids that lead to no ordinary game: one whose activity isn't available, a session
  // that doesn't exist, and an unknown name, which still opens something that can be started and
  // closed.
  await open(phone, 'builder');
  await reads(phone, 'Активность недоступна');
  await leaves();
  await tapNotice(phone, { gameId: 'quiz', scenarioSessionId: 'gone' });
  await reads(phone, 'Эта сессия недоступна.');
  await leaves();
  await open(phone, 'never heard of');
  await press(phone, 'Начать');
  await leaves();
});
