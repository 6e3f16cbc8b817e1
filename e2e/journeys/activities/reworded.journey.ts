import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press, reads, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { swipeCard, turned } from '@/e2e/steps/cards';
import { actOn, messages } from '@/e2e/steps/dialogue';
import { noteWhatIsSaid, tapNotice } from '@/e2e/steps/notices';
import { answeredSession } from '@/features/catalogue/browser/testing/answeredSession';
import { KEPT_ANSWER } from '@/store/sessions/arrivedAnswer';

const isPlain = ({ format, interaction }: IndexedMaterial) => format === 'text' && !interaction;

journey('a deck that has moved on says of a reworded answer what has become of it', async ({ newPair }) => {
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
  const send = async (words: string, times: number, onTurned = () => {}) => {
    await write(hers, 'Твой ответ', words);
    await turned(hers, () => press(hers, 'Отправить ответ'));
    onTurned();
    await eventually(async () =>
      assert.deepEqual(await said(), Array(times).fill(['Сохраняем ответ…', 'Ответ сохранён']).flat()),
    );
  };
  await send('Море', 1);
  // Wait until the notice is gone: the same text again would only make it stay longer.
  await hers.getByTestId('app-notice-host').getByText('Ответ сохранён').waitFor({ state: 'hidden' });
  await turned(hers, () => swipeCard(hers, 140));
  await press(hers, 'Изменить ответ');
  // The server answers when the deck has just turned to the next card, and «Сохраняем ответ…» still shows.
  let answerNow = () => {};
  const mayAnswer = new Promise<void>((resolve) => {
    answerNow = resolve;
  });
  await hers.route('**/functions/v1/brenta', (route) => mayAnswer.then(() => route.fallback()));
  await send('Горы', 2, answerNow);
});

const [reworded = '', deleted = '', typed = ''] = collectionMaterials('check-in-come-here')
  .filter(isPlain)
  .map(({ id }) => id);

async function answer(phone: Page, text: string, gameId = reworded) {
  await tapNotice(phone, { gameId });
  await write(phone, 'Твой ответ', text);
  await press(phone, 'Отправить ответ');
}

journey('what was reworded too late is told wherever she is, and the words are kept', async (story) => {
  const { anna, hers, his } = await story.openPair({ viewport: { width: 360, height: 740 } });
  const kept = (words: string) =>
    anna.until(({ notes }) =>
      notes.find((note) => note.visibility === 'private' && JSON.stringify(note).includes(words)),
    );
  await answer(hers, 'Первое');
  await anna.until(({ messages: all }) => all.length > 0);

  // She rewords her answer in a tunnel, and is on another page once she is out of it.
  await anna.goOffline();
  await press(hers, 'Изменить ответ');
  await write(hers, 'Твой ответ', 'Второе');
  await press(hers, 'Отправить ответ');
  // Only on the card: on a slow phone, a notice may still say the same of the first wording.
  await hers.getByTestId('activity-options').getByText('Отправится, когда появится связь').waitFor();
  await press(hers, 'Закрыть');
  await hers.getByRole('tab', { name: 'Наше' }).click();
  await answer(his, 'Моё');
  await reads(his, 'Первое');
  const said = await noteWhatIsSaid(hers);
  await anna.goOnline();
  await kept('Второе');
  const hears = (...last: string[]) =>
    eventually(async () => assert.deepEqual((await said()).slice(-last.length), last));
  await hears(KEPT_ANSWER);

  await answer(hers, 'Третье', deleted);
  await anna.until(({ messages: all }) => all.length > 1);
  await press(hers, 'Открыть диалог');
  await anna.goOffline();
  await actOn(messages(hers).last(), 'Удалить', 'Удалить сообщение');
  await press(hers, 'Вернуться: Наше');
  await press(his, 'Дальше');
  await answer(his, 'Моё', deleted);
  await reads(his, 'Третье');
  await anna.goOnline();
  await hears('Ответы уже открылись, и сообщение осталось.');

  // She is still writing her new answer when his arrives.
  await answer(hers, 'Четвёртое', typed);
  await press(hers, 'Продолжить');
  await press(hers, 'Изменить ответ');
  await write(hers, 'Твой ответ', 'Пятое');
  await press(his, 'Дальше');
  await answer(his, 'Моё', typed);
  await hears(KEPT_ANSWER);
  await kept('Пятое');
  // Each of her two late answers («Второе», «Пятое») has brought one sentence at the edge of the screen and one note.
  const late = (await said()).filter((text) => /не изменить|остался прежним/.test(text));
  assert.deepEqual(late, [KEPT_ANSWER, KEPT_ANSWER]);
  await anna.until(({ notes }) => notes.length === 2);
  await story.shot(hers, 'reworded-late');
});

journey(
  'the first answer opens once the second has arrived, and not by one that is refused',
  async (story) => {
    story.expectError(/status of 400/);
    const { anna, hers, his } = await story.openPair({ viewport: { width: 360, height: 740 } });
    await answer(his, 'Секрет');
    await anna.until(({ messages: all }) => all.length > 0);
    let full = true;
    await hers.route('**/functions/v1/brenta', (route) =>
      full && route.request().postData()?.includes('SCENARIO_ANSWER')
        ? route.fulfill({ status: 400, json: { code: 'PAIR_FULL' } })
        : route.fallback(),
    );
    await answer(hers, 'Море');
    await reads(hers, 'Не удалось сохранить ответ. Место в вашей паре закончилось');
    await story.shot(hers, 'refused-second');
    assert(!plainText(await hers.content()).includes('Секрет'));
    full = false;
    await press(hers, 'Повторить');
    await reads(hers, 'Секрет');
  },
);
