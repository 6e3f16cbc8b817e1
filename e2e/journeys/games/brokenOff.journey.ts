/*
 * Plays one match of noughts and crosses with a break of two weeks in it. Both leave the board
 * after a move each, time is moved on, and Anna's next move has to call Boris back through a
 * notification and the dialogue. He then returns through the card in the dialogue, and the match
 * is finished from where it stood.
 */
import { strict as assert } from 'node:assert';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees } from '@/e2e/harness/people';
import { openDialogue } from '@/e2e/steps/dialogue';
import { cell, openTile, take } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';

const DAY = 24 * 60 * 60_000;

journey('a match goes on after two weeks, and whoever isn’t at the board is called to it', async (story) => {
  const { openPair, passTime, pushedNotices } = story;
  const { anna, boris, hers, his } = await openPair();
  // Picks out the calls to move by how they end, so notices about the invitation and the message
  // don't count.
  const turns = async () => (await pushedNotices()).filter(({ body }) => body.endsWith('твой ход.'));
  await openTile(hers, 'Крестики-нолики');
  await press(hers, 'Играть с двух устройств');
  await press(hers, 'Играть без желания');
  const { id } = await anna.until((state) => state.tableGames[0]);
  await tapNotice(his, { gameId: 'tic-tac-toe', targetId: `table-game:${id}` });
  await take([hers, his], [5, 1]);
  // Both leave the board, so that her next move finds him somewhere else.
  for (const phone of [hers, his]) await phone.keyboard.press('Escape');
  await boris.say('Потом доиграем');

  await passTime(14 * DAY);
  await openTile(hers, 'Крестики-нолики');
  await press(hers, 'Играть с двух устройств');
  await sees(hers, 'Твой ход');
  await cell(hers, 2).click();
  await press(his, 'Хорошо');
  await his.getByRole('tab', { name: 'Диалог, непрочитанных: 1' }).waitFor();
  // One call for each move so far: 5 and 1 before the break, 2 after it. Notices may lag behind
  // the move, hence the repeated check.
  await eventually(async () => assert.equal((await turns()).length, 3));
  await openDialogue(his);
  await his.getByRole('button', { name: 'Крестики-нолики. Твой ход' }).click();
  // He takes 3, she takes 8. With 5 and 2 from before, she has a full column, which proves that
  // the moves from before the break still count.
  await take([his, hers], [3, 8]);
  await reads(his, 'Победа – Анна');
});
