/*
 * Plays ten rounds of «Кто из нас», first on one shared phone without a connection, then on two
 * phones at once. In each round one partner answers and the other guesses, and the roles change
 * from round to round. The picks are fixed, so the final scores can be worked out in advance. The
 * second journey also checks that a pick stays hidden until both have chosen, and that one
 * partner's leaving ends the game for both.
 */
import { strict as assert } from 'node:assert';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, sees, write } from '@/e2e/harness/people';
import { frontCard, swipeCard } from '@/e2e/steps/cards';
import { chooseCollection, pick } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';

journey('«Кто из нас» on one phone, without a connection and across a restart', async ({ newPair }) => {
  const { anna } = await newPair();
  const phone = await anna.openPhone();
  await anna.goOffline();
  await chooseCollection(phone, 'Играть на одном устройстве');
  await write(phone, 'Что выполнит проигравший?', 'Завтрак в постель');
  await press(phone, 'Начать игру');

  for (let round = 1; round <= 10; round += 1) {
    // Anna answers first in odd rounds and Boris in even ones; the other one guesses.
    await reads(phone, `${round % 2 ? 'Анна' : 'Борис'}, твой ход. Партнёру лучше не смотреть на экран.`);
    await press(phone, 'Показать');
    await pick(phone, 0);
    // The restart falls between her answer and his guess. The game must go on with his guess, and
    // not ask her again.
    if (round === 3) {
      await reopen(phone);
      await chooseCollection(phone, 'Играть на одном устройстве');
      await reads(phone, 'Борис, твой ход. Угадай');
    }
    await press(phone, 'Показать');
    // Round 8 holds the only mismatch. It is even, so Anna is the one who guesses wrong: she ends
    // with 4 points and Boris with 5 from the odd rounds. That is why she owes the wish below.
    await pick(phone, round === 8 ? 1 : 0);
    await phone.getByTestId('guess-round-answers').waitFor();
    // Swipes back to an earlier situation and returns by the button. The game must still stand
    // where it was.
    if (round === 4) {
      await swipeCard(phone, 140);
      await press(phone, 'К текущей ситуации');
    }
    await press(phone, round < 10 ? 'Следующая ситуация' : 'Посмотреть результаты');
  }
  await phone.getByLabel('Борис – счёт: 5').waitFor();
  await reads(phone, 'Анна выполняет желание:');
  await press(phone, 'Посмотреть несовпадения');
  await frontCard(phone).getByText('Ответы не совпали').waitFor();
  await press(phone, 'К результатам');
  await press(phone, 'Готово');
  await sees(phone, 'Выбери категорию вопросов');

  await anna.goOnline();
  await anna.until(({ guessGames }) => guessGames.length === 1 && guessGames[0]?.stage === 'complete');
  const { pointHistory } = await anna.state();
  // The game was finished offline, yet it must be paid exactly once after the connection is back.
  assert.equal(pointHistory.filter(({ label }) => label === 'Игра · Милый бардак').length, 1);
});

journey('«Кто из нас» on two phones, where a pick stays on its own', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  // `count` is the number of the game, starting at 1. The second call waits for index 1, so the
  // finished first game isn't mistaken for the new one.
  const invite = async (count: number) => {
    await press(hers, 'Играть без желания');
    await sees(hers, 'Приглашение отправлено');
    const { id } = await boris.until(({ guessGames }) => guessGames[count - 1]);
    await tapNotice(his, { gameId: `guess-session:${id}` });
    await sees(his, 'Анна приглашает сыграть');
    await press(his, 'Присоединиться');
  };
  await chooseCollection(hers, 'Играть с двух устройств');
  await invite(1);

  await pick(hers, 1);
  await sees(hers, 'Выбор сохранён');
  const heard = await boris.until(({ guessGames }) =>
    guessGames[0]?.rounds.find((each) => each.submitted?.length),
  );
  // Boris's copy of the round may tell who has chosen but not what. The strict comparison fails if
  // the pick itself is in there.
  assert.deepEqual(heard, { submitted: [anna.person] });
  assert.equal(await his.getByTestId('guess-round-answers').count(), 0);
  await pick(his, 1);
  await hers.getByLabel('Борис – счёт: 1').waitFor();
  // She goes on by a swipe and he by the button, so both ways lead to the next round.
  await swipeCard(hers);
  await sees(hers, 'Ждём партнёра');
  await press(his, 'Следующая ситуация');

  // From the second round on, both answer at the same time.
  for (let round = 2; round <= 10; round += 1) {
    // Neither phone waits for the other within a round, so the picks may arrive in either order.
    await Promise.all(
      [hers, his].map(async (phone) => {
        await pick(phone, 0);
        await press(phone, round < 10 ? 'Следующая ситуация' : 'Посмотреть результаты');
      }),
    );
  }
  for (const phone of [hers, his]) {
    await reads(phone, 'Угаданные ответы партнёра');
    // Every pick matches here, so each partner gets 5 points from the five rounds in which they
    // guess.
    await phone.getByLabel('Анна – счёт: 5').waitFor();
    await press(phone, 'Готово');
  }

  await hers.getByRole('button', { name: 'Милый бардак' }).click();
  await invite(2);
  await pick(his, 0);
  await sees(his, 'Выбор сохранён');
  // Several buttons may carry this name when layers lie on each other; the last one belongs to the
  // top layer.
  await his.getByRole('button', { name: 'Закрыть', exact: true }).last().click();
  await press(his, 'Выйти из игры');
  await reads(hers, 'Игра закончена.');
  await hers.keyboard.press('Escape');
  await sees(hers, 'Выбери категорию вопросов');
});
