import { strict as assert } from 'node:assert';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees } from '@/e2e/harness/people';
import { openDialogue, write } from '@/e2e/steps/dialogue';
import { chooseCollection, openTile } from '@/e2e/steps/games';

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
  for (const left of ['Загружаем вопросы…', 'Выбери категорию вопросов', 'Правила игры']) {
    await hers.keyboard.press('Escape');
    await hers.getByText(left, { exact: true }).waitFor({ state: 'hidden' });
  }
  await write(await openDialogue(hers), 'Я еду');
  await anna.goOnline();
  await anna.until(({ messages }) => messages.some(({ text }) => text === 'Я еду'));
  await eventually(async () => {
    const told = (await pushedNotices()).map(({ body }) => body);
    assert.deepEqual(told, ['Я еду']);
  });
});
