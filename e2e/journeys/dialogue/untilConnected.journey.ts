import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads } from '@/e2e/harness/people';
import { actOn, messages, openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';

journey('what is done in a tunnel is said to be done once the partner has it', async ({ openPair }) => {
  const { anna, boris, hers, his } = await openPair();
  await boris.say('Первое');
  await Promise.all([openDialogue(hers), openDialogue(his)]);
  await messages(hers, 'Первое').waitFor();
  await anna.goOffline();

  await actOn(messages(hers, 'Первое'), 'Удалить', 'Удалить сообщение');
  await reads(hers, 'Удалится, когда появится связь');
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
  const clock = messages(hers).last().getByLabel('Отправится, когда появится связь');
  await clock.waitFor();
  await anna.goOnline();
  await clock.waitFor({ state: 'detached' });
  await messages(his).waitFor();
});
