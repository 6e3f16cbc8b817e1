/*
 * Checks that a game which is called off is gone for both partners and leaves no needless
 * notifications. The first journey starts and drops two games offline, then sends a message, which
 * must be the only thing Boris is told. In the second, deleting the invitation's card ends the
 * game, first by the invited partner and then by the one who invited.
 */
import { strict as assert } from 'node:assert';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees } from '@/e2e/harness/people';
import { actOn, messages, openDialogue, write } from '@/e2e/steps/dialogue';
import { chooseCollection, openTile } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';

journey('a game that was called off in a tunnel calls nobody', async ({ newPair, pushedNotices }) => {
  const { anna, boris } = await newPair();
  const hers = await anna.openPhone();
  await boris.openPhone();
  await anna.goOffline();
  await openTile(hers, 'Крестики-нолики');
  await press(hers, 'Играть с двух устройств');
  await press(hers, 'Играть без желания');
  await sees(hers, 'Приглашение готово');
  await press(hers, 'Отозвать приглашение');
  await hers.keyboard.press('Escape');
  await chooseCollection(hers, 'Играть с двух устройств');
  await press(hers, 'Играть без желания');
  await reads(hers, 'Загружаем вопросы…');
  // Three layers lie on top of each other, listed from the top down. Each must be hidden before
  // the next Escape, or two key presses could hit the same layer.
  for (const left of ['Загружаем вопросы…', 'Выбери категорию вопросов', 'Правила игры']) {
    await hers.keyboard.press('Escape');
    await hers.getByText(left, { exact: true }).waitFor({ state: 'hidden' });
  }
  // Written after both games were dropped, so its arrival shows that her phone is sending again.
  await write(await openDialogue(hers), 'Я еду');
  await anna.goOnline();
  await anna.until(({ messages }) => messages.some(({ text }) => text === 'Я еду'));
  await eventually(async () => {
    const told = (await pushedNotices()).map(({ body }) => body);
    // The whole list is compared, so a notice about either game would fail here, even beside the
    // right one.
    assert.deepEqual(told, ['Я еду']);
  });
});

journey('whoever deletes the card of an invitation calls the game off for both', async (story) => {
  const { openPair, pushedNotices } = story;
  const { hers, his } = await openPair();
  const remove = ['Удалить', 'Удалить сообщение'];
  // Called twice. The second time shows that an invitation which was withdrawn doesn't stand in
  // the way of a new one.
  const invite = async () => {
    await tapNotice(hers, { gameId: 'tic-tac-toe' });
    await press(hers, 'Играть с двух устройств');
    await press(hers, 'Рандомное желание');
    await press(hers, 'Начать игру');
    await sees(hers, 'Приглашение отправлено');
  };
  await openDialogue(his);
  await chooseCollection(hers, 'Играть с двух устройств');
  await press(hers, 'Играть без желания');
  // When he deletes the card, she reads that the invitation was declined. When she deletes it
  // further down, he reads that it was withdrawn.
  await actOn(messages(his, 'Анна приглашает сыграть'), ...remove);
  await reads(hers, 'Приглашение отклонено.');

  await invite();
  // He opens the invitation before she deletes its card, so the change has to reach a screen that
  // is already showing it.
  await messages(his, 'Анна приглашает в игру').click();
  await sees(his, 'Анна приглашает играть');
  await press(hers, 'Свернуть');
  await hers.keyboard.press('Escape');
  await actOn(messages(await openDialogue(hers)), ...remove);
  await reads(his, 'Приглашение отозвано');

  await invite();
  await press(his, 'Готово');
  await messages(his, 'Анна приглашает в игру').waitFor();
  // One notification for each of the three invitations. Declining and withdrawing send none.
  assert.equal((await pushedNotices()).length, 3);
});
