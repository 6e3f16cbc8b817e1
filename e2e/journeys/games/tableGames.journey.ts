/*
 * Plays the table games on phones driven by a browser, and checks both what the players read and
 * what the pair state holds. Most steps are presses on one screen followed by a wait for a text on
 * the same or the other screen, so their order is the order of play. A journey ends with or passes
 * through `anna.state()` or `anna.until(...)`, which shows that a finished game was also recorded.
 * Games that were started by an action, or that must be opened again, are reached by their id
 * through a notice.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import type { PairState } from '@/domain/records/pairState';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, sees, write } from '@/e2e/harness/people';
import { openDialogue } from '@/e2e/steps/dialogue';
import { cell, openTile, playTemptation, take } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';
import type { StoreAction } from '@/store/actions';

const MINUTE = 60_000;

/**
 * The target of a notice is the id of the game with `table-game:` before it, so the game `late` is
 * opened by `table-game:late`.
 */
const openStored = (phone: Page, gameId: string, id: string) =>
  tapNotice(phone, { gameId, targetId: `table-game:${id}` });

/**
 * Entries for games are told from the rest of the history by the start of their label alone. A
 * changed label would make the counts below 0.
 */
const paidForGames = ({ pointHistory }: PairState) =>
  pointHistory.filter(({ label }) => label.startsWith('Игра ·'));

/**
 * The id is fixed, so a journey can open this game with `openStored` without first looking it up
 * in the state.
 */
const startCards = (gameId: 'wish-cards-dark-1' | 'wish-cards-dark-2'): StoreAction => ({
  type: 'TABLE_GAME_START',
  id: 'cards',
  gameId,
  mode: 'one-device',
  adultConsent: true,
  localConsent: true,
});

journey('tic-tac-toe on two phones: a wager, a rematch, and then he has had enough', async (story) => {
  const { openPair, pushedNotices } = story;
  const { anna, hers, his } = await openPair();
  await openTile(hers, 'Крестики-нолики');
  await press(hers, 'Играть с двух устройств');
  await write(hers, 'Что выполнит проигравший?', 'Сварить какао');
  await press(hers, 'Начать игру');
  await reads(hers, 'Действует ещё');

  // The id exists only once the game has reached Anna's state, and his phone needs it to open the
  // same game.
  const { id } = await anna.until((state) => state.tableGames[0]);
  await openStored(his, 'tic-tac-toe', id);
  await reads(his, 'На желание: Сварить какао');
  await press(his, 'Присоединиться');
  await sees(his, 'Ходит Анна');
  // It is Anna's turn, so this press must do nothing. `force` skips the browser driver's own wait
  // for a control that can be pressed. Had the press counted, Anna couldn't take 5 as her second
  // move below.
  await cell(his, 5).click({ force: true });
  // The phones move in turn: Anna takes 1, 5 and 9, a diagonal, and Boris 2 and 3.
  await take([hers, his], [1, 2, 5, 3, 9]);
  for (const phone of [hers, his]) {
    await reads(phone, 'Победа – Анна');
    await reads(phone, 'Борис выполняет желание:');
  }
  // Two phones showed the end of the game, yet it may be paid for only once.
  assert.equal(paidForGames(await anna.state()).length, 1);

  await press(hers, 'Ещё партию');
  await hers.getByRole('button', { name: 'Ждём ответа', disabled: true }).waitFor();
  await reads(his, 'Анна хочет ещё партию.');
  // A notice that he taps closes what is open, and that alone doesn't end the game.
  const call = (await pushedNotices()).findLast(({ body }) => body.endsWith('партнёр хочет ещё партию.'));
  await tapNotice(his, call?.data ?? {});
  await press(his, 'Ещё партию');
  // This time Boris begins. He gets 1, 3, 4, 8 and 9, Anna 2, 5, 6 and 7: the board is full and
  // nobody has three in a row.
  await take([his, hers], [1, 2, 3, 5, 4, 6, 8, 7, 9]);
  await reads(hers, 'Ничья – никто не выполняет желание.');

  await press(hers, 'Ещё партию');
  await reads(his, 'Анна хочет ещё партию.');
  // After a restart nothing is open on his phone, so he has to find her request in the dialogue.
  await reopen(his);
  await openDialogue(his);
  await press(his, 'Крестики-нолики. Анна хочет ещё партию');
  await press(his, 'Закончить игру');
  // Her button waits for his answer. It must go when he ends the game, or she would wait for a
  // match that never comes.
  await hers.getByRole('button', { name: 'Ждём ответа' }).waitFor({ state: 'detached' });
  await press(hers, 'Закончить игру');
  // Her own invitation in the dialogue doesn't count as unread.
  await hers.getByRole('tab', { name: 'Диалог', exact: true }).waitFor();
});

journey('both invite at once, and both ask for the next match at once', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  // While he is offline his phone can't learn of her invitation, so both really do start a game of
  // their own.
  await boris.goOffline();
  for (const phone of [hers, his]) {
    await tapNotice(phone, { gameId: 'tic-tac-toe' });
    await press(phone, 'Играть с двух устройств');
    await press(phone, 'Играть без желания');
  }
  await sees(hers, 'Приглашение отправлено');
  await sees(his, 'Приглашение готово');
  await boris.goOnline();
  // Anna moves first on the shared board and wins with 1, 2 and 3. Moves that arrive on both
  // phones show that the two invitations have become one game.
  await take([hers, his], [1, 4, 2, 5, 3]);
  assert.equal((await anna.state()).tableGames.length, 1);

  await reads(his, 'Победа – Анна');
  await boris.goOffline();
  await press(his, 'Ещё партию');
  // The board beneath shows the same text, so the last one is meant.
  await his.getByText('Нет связи. Игра продолжится, когда она появится.').last().waitFor();
  await press(hers, 'Ещё партию');
  // Her request has to be in the state before he is back online. Otherwise his could arrive first,
  // and the case of an outdated copy wouldn't be tested.
  await anna.until((state) => state.tableGames[0]?.rematchBy.length);
  await boris.goOnline();
  // His request was made on an older copy of the game, and his phone repeats it by itself.
  await sees(hers, 'Ходит Борис');
});

journey('an invitation runs out, is sent again and taken back', async ({ newPair, passTime }) => {
  const invite = { type: 'TABLE_GAME_START', gameId: 'tic-tac-toe', mode: 'two-devices' } as const;
  const { anna } = await newPair({ actions: [['anna', { ...invite, id: 'late', wager: 'Массаж' }]] });
  const phone = await anna.openPhone();
  // An id that belongs to no game must lead to an explanation.
  await openStored(phone, 'tic-tac-toe', 'no-such-game');
  await reads(phone, 'Эта партия недоступна на этом устройстве.');
  await press(phone, 'Закрыть');

  await openStored(phone, 'tic-tac-toe', 'late');
  await reads(phone, 'Действует ещё');
  // 10 × 60,000 ms is 600,000 ms, enough for the invitation to run out while its sheet is open.
  await passTime(10 * MINUTE);
  await sees(phone, 'Приглашение больше не действует');
  await press(phone, 'Пригласить снова');
  await press(phone, 'Начать игру');
  await sees(phone, 'Приглашение отправлено');
  await press(phone, 'Отозвать приглашение');
  // The second game is the new invitation, and `again` is undefined until it is there. Nobody
  // typed the wish anew, so `Массаж` must have come over from the first one.
  await anna.until(({ tableGames: [, again] }) => again?.status === 'closed' && again.wager === 'Массаж');
});

journey('tic-tac-toe on one phone needs no connection, and outlives the application', async ({ newPair }) => {
  const { anna } = await newPair();
  // The whole board fits into the low window of a laptop too.
  const phone = await anna.openPhone({ viewport: { width: 1280, height: 593 } });
  await anna.goOffline();
  await openTile(phone, 'Крестики-нолики');
  await press(phone, 'Играть на одном устройстве');
  await press(phone, 'Играть без желания');
  // The second click falls on a cell that is already taken. It must neither count as Boris's move
  // nor undo Anna's.
  await cell(phone, 1).dblclick();
  await sees(phone, 'Борис, твой ход');
  await take([phone], [4, 2]);
  // Leaving in the middle of a match brings up a question first, and the match must go on after
  // «Остаться в игре».
  await phone.keyboard.press('Escape');
  await press(phone, 'Остаться в игре');

  await reopen(phone);
  await openTile(phone, 'Крестики-нолики');
  await press(phone, 'Играть на одном устройстве');
  // Anna's second cross was made offline just before the restart. Seeing it proves that the board
  // was kept on the phone, and no question about a wish comes before it.
  await cell(phone, 2, 'X').waitFor();
  // Boris already has 4. He takes 5, Anna 9, and he completes the middle row with 6.
  await take([phone], [5, 9, 6]);
  await reads(phone, 'Победа – Борис');
  await phone.keyboard.press('Escape');
  await phone.getByText('Победа – Борис').waitFor({ state: 'detached' });

  await anna.goOnline();
  // The whole match was played offline, so its result can reach the state only after the
  // connection is back.
  await anna.until(({ tableGames: [game] }) => game?.status === 'closed' && game.tic?.result === 'O');
  assert.equal(paidForGames(await anna.state()).length, 1);
});

journey('«Искушение» is played for a wish, and looked up a month later', async ({ newPair, passTime }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone();
  await openTile(phone, 'Искушение');
  await press(phone, 'Играть');
  await write(phone, 'Что выполнит проигравший?', 'Завтрак в постель');
  await press(phone, 'Начать игру');
  await playTemptation(phone, 3);
  await press(phone, 'Закончить игру');
  await press(phone, 'Выйти из игры');
  await reads(phone, 'Победа – Анна');
  // The wish is kept here because the state itself will have lost it by the time the number of
  // completed cards is compared.
  const { id, wish } = await anna.until((state) =>
    state.tableGames.find(({ status }) => status === 'closed'),
  );
  assert.equal(paidForGames(await anna.state()).length, 1);

  await passTime(31 * 24 * 60 * MINUTE);
  // After 31 days the game is still listed, but without its wish and marked `detailsPending`. Only
  // then does opening it show that the details can still be looked up.
  await anna.until(({ tableGames: [game] }) => game?.detailsPending && !game.wish);
  const later = await anna.openPhone();
  await openStored(later, 'wish-cards-dark-1', id);
  await reads(later, `Выполнено карт: ${wish?.completed}`);
  await reads(later, 'Борис выполняет желание:');
});

journey('«Табу»: a scene is bought, and the next one drawn after a restart', async ({ newPair }) => {
  const { anna } = await newPair({ actions: [['anna', startCards('wish-cards-dark-2')]] });
  const phone = await anna.openPhone();
  await openStored(phone, 'wish-cards-dark-2', 'cards');
  await press(phone, 'Баллы игры');
  await write(phone, 'Новый игровой счёт', '19');
  await press(phone, 'Сохранить счёт');
  // 19 + 3 makes 22, just enough for a scene at 20, and the 2 left over are what the last line of
  // this journey expects.
  await press(phone, '+3');
  await press(phone, 'Готово');
  await press(phone, 'Выбрать желание · 20 баллов');
  await phone.getByRole('radio', { name: 'Д♥' }).click();
  await press(phone, 'Предложить · 20 баллов');
  await sees(phone, 'Борис, твоя карта');

  // The restart comes between the offer and the answer, so the chosen scene and its price must
  // both be kept.
  await reopen(phone);
  await openStored(phone, 'wish-cards-dark-2', 'cards');
  await reads(phone, 'Выбрано за 20 игровых баллов.');
  await press(phone, 'Выбираем этот сценарий');
  await press(phone, 'Выполнено');
  await press(phone, 'Вытянуть карту');
  await press(phone, 'Пропустить');
  await reads(phone, '3 / 53');
  await press(phone, 'Закончить игру');
  await press(phone, 'Выйти из игры');
  // One scene was done and one card skipped, and a skipped card doesn't count.
  await reads(phone, 'Выполнено карт: 1');
  await phone.getByLabel('Анна – счёт: 2').waitFor();
});
