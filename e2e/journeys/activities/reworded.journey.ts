import { strict as assert } from 'node:assert';
import { collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press, write } from '@/e2e/harness/people';
import { swipeCard, turned } from '@/e2e/steps/cards';
import { noteWhatIsSaid } from '@/e2e/steps/notices';
import { answeredSession } from '@/features/catalogue/browser/testing/answeredSession';

journey('a deck that has moved on says of a reworded answer what has become of it', async ({ newPair }) => {
  const isPlain = ({ format, interaction }: IndexedMaterial) => format === 'text' && !interaction;
  const materials = collectionMaterials('daily-wants');
  const open = materials.filter(isPlain).slice(0, 2);
  const answered = materials.filter((material) => !open.includes(material));
  const { anna } = await newPair({
    state: (state) => ({
      ...state,
      scenarioSessions: answered.map((each) => answeredSession(each, Date.now())),
    }),
  });
  const hers = await anna.openPhone();
  await hers.getByRole('button', { name: 'Хотелки' }).first().click();
  await press(hers, 'Показать');
  await turned(hers, () => press(hers, 'Начать'));
  const said = await noteWhatIsSaid(hers);
  const send = async (words: string, times: number) => {
    await write(hers, 'Твой ответ', words);
    await turned(hers, () => press(hers, 'Отправить ответ'));
    await eventually(async () =>
      assert.deepEqual(await said(), Array(times).fill(['Сохраняем ответ…', 'Ответ сохранён']).flat()),
    );
  };
  await send('Море', 1);
  await turned(hers, () => swipeCard(hers, 140));
  await press(hers, 'Изменить ответ');
  anna.line.slowDown();
  await send('Горы', 2);
});
