/*
 * Checks which notices are pushed to the partner, and when. In the first journey she does many
 * things offline that each leave a message, deletes those messages, and only then reconnects. In
 * the second, a planned date comes due after the test clock is moved on. Both compare the bodies
 * of the pushed notices and retry, since a notice may come some time after its cause.
 */
import { strict as assert } from 'node:assert';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { eventually } from '@/e2e/harness/eventually';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads, write } from '@/e2e/harness/people';
import { actOn, messages, openDialogue, write as say } from '@/e2e/steps/dialogue';
import { openTile } from '@/e2e/steps/games';
import { tapNotice } from '@/e2e/steps/notices';
import { beginNote, closeEditor, openShelf } from '@/e2e/steps/space';

journey('what she has deleted in a tunnel is told to nobody', async ({ newPair, pushedNotices }) => {
  const { anna, boris } = await newPair();
  const hers = await anna.openPhone();
  // His page is never used here, but a phone of his has to be open, or the server would have
  // nowhere to send notices and the check would prove little.
  await boris.openPhone();
  await anna.goOffline();

  await tapNotice(hers, { targetId: 'mood' });
  await hers.getByRole('radio', { name: 'На подъёме' }).click();
  await press(hers, 'Готово');
  await press(hers, 'Вернуться: Активности');
  await openShelf(hers, 'Желания');
  await hers.getByRole('button', { name: 'Добавить желание' }).first().click();
  await write(hers, 'Название желания', 'Пикник у реки');
  await press(hers, 'Сохранить');
  await hers.getByRole('button', { name: 'Пикник у реки' }).waitFor();
  await openShelf(hers, 'Заметки');
  await beginNote(hers, 'Список на море');
  await closeEditor(hers);
  await tapNotice(hers, { gameId: 'content-daily-wants-10' });
  await chooseFiles(hers, () => press(hers, 'Галерея'), samplePicture());
  await press(hers, 'Отправить фото');
  await press(hers, 'Готово');
  await openTile(hers, 'Крестики-нолики');
  await press(hers, 'Играть с двух устройств');
  await press(hers, 'Играть без желания');
  await reads(hers, 'Приглашение готово');
  await hers.keyboard.press('Escape');

  await openDialogue(hers);
  // Deletes from the end, one message a round. Each round waits for the count to drop, from 5 to 4
  // for example, so that the next one doesn't act on a row that is just going away.
  for (let left = await messages(hers).count(); left > 0; left -= 1) {
    await actOn(messages(hers).last(), 'Удалить', 'Удалить сообщение');
    await eventually(async () => assert.equal(await messages(hers).count(), left - 1));
  }
  await say(hers, 'Я еду');
  await anna.goOnline();
  await anna.until((state) => state.messages.some(({ text }) => text === 'Я еду'));
  await eventually(async () => {
    const told = (await pushedNotices()).map(({ body }) => body);
    // The whole list is compared, so a single notice about a deleted message would fail the check.
    assert.deepEqual(told, ['Я еду']);
  });
  const { moods, wishes, notes } = await boris.state();
  // Only the messages were deleted. The mood, the wish and the note themselves must still reach
  // him.
  assert.deepEqual([moods.me?.value, wishes.length, notes.length], ['На подъёме', 1, 1]);
});

journey('an invitation that is due with the date itself arrives', async (story) => {
  const { anna, boris } = await story.newPair();
  const his = await boris.openPhone();
  // A message to Борис is announced once his phone has told the server where to send notices.
  const told = async () => (await story.pushedNotices()).map(({ body }) => body);
  // Each attempt sends the greeting again, so several may arrive. The later check therefore looks
  // only at the last notice.
  await eventually(async () => {
    await anna.say('Привет');
    assert.match((await told()).join(), /Привет/);
  });
  const scheduledAt = Date.now() + 3_600_000;
  // The reminder falls on the very moment of the date, one hour from now, with no lead time.
  await anna.send({
    type: 'DATE_SURPRISE_CREATE',
    id: 'secret',
    materialId: catalogueMaterials.find((material) => material.date && !materialAdult(material))?.id ?? '',
    scheduledAt,
    remindAt: scheduledAt,
    leadMinutes: null,
    preparation: 'Тёплые носки',
    timezone: 'Europe/Moscow',
  });
  // Goes 30 seconds past the hour, so that the moment has surely passed when the notices are read.
  await story.passTime(3_600_000 + 30_000);
  await eventually(async () => assert.match((await told()).at(-1) ?? '', /Тёплые носки/));
  await openDialogue(his);
  await messages(his, 'Тёплые носки').waitFor();
});
