/*
 * Follows what Anna does without a connection until Boris has it, and checks what her phone says
 * in the meantime. The first journey deletes a message and sends a photo, each time comparing the
 * state before and after she is back online. The second deletes two photos offline, one that is
 * also a message and one that is only a moment, and then compares both phones with the stored
 * state.
 */
import { strict as assert } from 'node:assert';
import { eventually } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees } from '@/e2e/harness/people';
import { actOn, messages, openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { openShelf } from '@/e2e/steps/space';

journey('what is done in a tunnel is said to be done once the partner has it', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  await boris.say('Первое');
  await Promise.all([openDialogue(hers), openDialogue(his)]);
  // The message has to be on her phone before the connection goes, or there would be nothing to
  // delete.
  await messages(hers, 'Первое').waitFor();
  await anna.goOffline();

  await actOn(messages(hers, 'Первое'), 'Удалить', 'Удалить сообщение');
  await reads(hers, 'Удалится, когда появится связь');
  // His copy must still be there. The notice promises a deletion for later, and it may not happen
  // before she is online.
  await messages(his, 'Первое').waitFor();
  await anna.goOnline();
  await messages(his, 'Первое').waitFor({ state: 'detached' });

  // Anna sends a photo for a card that only she answers. In the dialogue it is an ordinary message.
  await anna.goOffline();
  await press(hers, 'Вернуться: Активности');
  await tapNotice(hers, { gameId: 'content-daily-wants-10' });
  await chooseFiles(hers, () => press(hers, 'Галерея'), samplePicture());
  await press(hers, 'Отправить фото');
  await press(hers, 'Готово');
  await openDialogue(hers);
  // The clock belongs to the newest message. It has to show while she is offline and go once the
  // photo is sent, so both states are awaited around `goOnline`.
  const clock = messages(hers).last().getByLabel('Отправится, когда появится связь');
  await clock.waitFor();
  await anna.goOnline();
  await clock.waitFor({ state: 'detached' });
  await messages(his).waitFor();
});

journey('a photo that is deleted in a tunnel goes only where she has sent it', async ({ openPair }) => {
  const { anna, hers, his } = await openPair();
  await openDialogue(hers);
  await anna.goOffline();
  await press(hers, 'Прикрепить к сообщению');
  await chooseFiles(hers, () => press(hers, 'Галерея'), samplePicture());
  await messages(hers).waitFor();
  await press(hers, 'Вернуться: Активности');
  await openShelf(hers, 'Моменты');
  // The label counts the photos, so this works only while the shelf holds exactly one. The first
  // has to be deleted before the second is saved.
  const remove = async () => {
    await press(hers, 'Открыть изображение 1 из 1');
    await press(hers, 'Удалить момент');
  };
  await remove();
  await reads(hers, 'Фото останется в диалоге.');
  await press(hers, 'Удалить');

  // The next photo she only saves as a moment, so it isn't in the dialogue.
  await press(hers, 'Сохранить момент');
  // Another hue makes this picture differ from the first, so the two can't be taken for the same
  // photo.
  await chooseFiles(hers, () => press(hers, 'Выбрать из галереи'), samplePicture({ hue: 200 }));
  await press(hers, 'Сохранить');
  await remove();
  await sees(hers, 'Удалить фото?');
  // The question is already on the screen here, so a count of zero means that the hint is left
  // out, not that it is late.
  assert.equal(await hers.getByText('останется в диалоге').count(), 0);
  await press(hers, 'Удалить');

  await anna.goOnline();
  await Promise.all([hers, his].map(openDialogue));
  // The expected end is one message, from the first photo, and no moments: the photo sent to the
  // dialogue outlives the deletion of its moment.
  await anna.until(({ messages: all, memories }) => all.length === 1 && memories.length === 0);
  for (const phone of [hers, his]) {
    await eventually(async () => assert.equal(await messages(phone).count(), 1));
  }
});
