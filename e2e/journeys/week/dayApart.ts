/*
 * Plays a day on which he has no connection while she adds a wish, then checks that both phones
 * agree. `heIsOnATrain` and `sheMakesAWish` create what `hisDayArrives` looks for. None of them
 * restores his line, so the caller must do that before the last one.
 */
import { strict as assert } from 'node:assert';
import { press, reads, reopen, write } from '@/e2e/harness/people';
import { messages, openDialogue, write as say } from '@/e2e/steps/dialogue';
import { drawLine, openTile } from '@/e2e/steps/games';
import { beginNote, closeEditor, openShelf, tool } from '@/e2e/steps/space';
import { type Couple, leaveDialogue, sheetsGone, tap } from './couple';

export async function heIsOnATrain({ his, hisLine }: Couple) {
  hisLine.drop();
  // Tells the page's listeners about the loss; dispatching the event doesn't change
  // `navigator.onLine`.
  await his.evaluate(`dispatchEvent(new Event('offline'))`);
  await openDialogue(his);
  await say(his, 'Еду, связи нет. Скучаю');
  await leaveDialogue(his);

  await openShelf(his, 'Заметки');
  await beginNote(his, 'На море\n');
  await tool(his, 'Чек-лист');
  await his.keyboard.type('Зонт\nКнига');
  await closeEditor(his);

  // Restarting while still offline means that the message and the note must survive in what his
  // phone itself keeps.
  await reopen(his);
  await openTile(his, 'Любовь — это…');
  await press(his, 'Рисовать');
  await drawLine(his);
  await press(his, 'Готово');
  await reads(his, 'Отправится, когда появится связь.');
  await press(his, 'Готово');
  await sheetsGone(his);
}

/** Adds a wish, which doesn't count for the pair's days in a row: `week.journey.ts` then checks their number. */
export async function sheMakesAWish({ hers }: Couple) {
  await openShelf(hers, 'Желания');
  await tap(hers, 'Добавить желание');
  await write(hers, 'Название желания', 'Пикник у реки');
  await press(hers, 'Сохранить');
  await sheetsGone(hers);
  await hers.getByRole('button', { name: 'Пикник у реки' }).waitFor();
}

export async function hisDayArrives({ hers, his, both }: Couple) {
  await both(async (phone) => {
    await openDialogue(phone);
    await messages(phone, 'Пикник у реки').waitFor();
    await messages(phone).getByRole('button', { name: 'Рисунок' }).waitFor();
    // Exactly one: a message sent again after the reconnection must not appear twice. `count()`
    // doesn't wait, so the waits above come first.
    assert.equal(await messages(phone, 'Еду, связи нет. Скучаю').count(), 1);
    await leaveDialogue(phone);
  });

  await both((phone) => openShelf(phone, 'Заметки'));
  await hers.getByRole('checkbox', { name: 'Зонт' }).click();
  await his.getByRole('checkbox', { name: 'Зонт', checked: true }).waitFor();
}
