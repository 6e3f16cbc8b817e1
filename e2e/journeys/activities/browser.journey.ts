/*
 * Opens collections of cards from the activities tab and checks which cards come up, in what order
 * and for whom. Most steps go through `turned`, which performs an action and gives back the text
 * of the card that follows, so the journeys can compare cards without knowing the order
 * beforehand. State that would take long to build by hand, such as a nearly finished collection,
 * is put in before the phones open. The last journey searches the page's whole markup, since a
 * card could be present without being visible.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { catalogueMaterials, collectionMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { journey } from '@/e2e/harness/journey';
import { press, reads, sees, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { frontCard, swipeCard, turned } from '@/e2e/steps/cards';
import { answeredSession } from '@/features/catalogue/browser/testing/answeredSession';

const tile = (phone: Page, title: string) => phone.getByRole('button', { name: title }).first().click();

const start = (phone: Page) => turned(phone, () => press(phone, 'Начать'));

/**
 * Returns once the button that opens the picker carries the new title. `includeHidden` lets it be
 * found even while it is hidden from the accessibility tree.
 */
async function switchTo(phone: Page, title: string) {
  await phone.getByRole('button', { name: 'Сменить подборку' }).click();
  await phone.getByTestId('activity-collection-picker').getByRole('button', { name: title }).click();
  await phone.getByRole('button', { name: `Сменить подборку: ${title}`, includeHidden: true }).waitFor();
}

journey('what is unanswered comes first, and the third answer earns the bonus', async ({ newPair }) => {
  const materials = collectionMaterials('daily-wants');
  // Takes three cards that a plain text answers. Prompts with braces are left out because their
  // wording depends on the reader and couldn't be compared below.
  const open = materials
    .filter(({ format, prompt, interaction }) => format === 'text' && !interaction && !prompt.includes('{'))
    .slice(0, 3);
  // Everything else in the collection is answered in advance, so these three are what must come
  // first.
  const answered = materials.filter((material) => !open.includes(material));
  const { anna } = await newPair({
    state: (state) => ({
      ...state,
      scenarioSessions: answered.map((each) => answeredSession(each, Date.now())),
    }),
  });
  const hers = await anna.openPhone();
  await tile(hers, 'Какой настрой?');
  await press(hers, 'Показать');
  await start(hers);
  await switchTo(hers, 'Хотелки');

  // A half-written answer is still there when she turns back to its card.
  const answer = hers.getByRole('textbox', { name: 'Твой ответ' });
  // `shown` collects the three cards: the one she starts on, the one after a swipe, and the one
  // that follows her second answer. The swipe back and the first answer only return to cards
  // already in it.
  const shown = [await start(hers)];
  await write(hers, 'Твой ответ', 'Море');
  shown.push(await turned(hers, () => swipeCard(hers)));
  await turned(hers, () => swipeCard(hers, 140));
  assert.equal(await answer.inputValue(), 'Море');

  // Every answer brings the next card.
  await turned(hers, () => press(hers, 'Отправить ответ'));
  await write(hers, 'Твой ответ', 'Горы');
  shown.push(await turned(hers, () => press(hers, 'Отправить ответ')));
  // A card's text can break lines where the prompt has a space, so runs of whitespace are made
  // equal on both sides.
  const spaced = (text: string) => text.replace(/\s+/g, ' ');
  for (const { prompt } of open)
    assert(
      shown.some((text) => spaced(text).includes(spaced(prompt))),
      prompt,
    );

  // The third answer reaches the server only when she has gone on to another collection.
  await anna.goOffline();
  await write(hers, 'Твой ответ', 'Сон');
  await turned(hers, () => press(hers, 'Отправить ответ'));
  await switchTo(hers, 'Драмкружок');
  // The third answer leaves the phone only now, while another collection is open, and the bonus
  // has to appear there.
  await anna.goOnline();
  await sees(hers, 'Бонус за сегодня!');
  await press(hers, 'Продолжить');
  await hers.keyboard.press('Escape');
  await hers.getByRole('tab', { name: 'Активности' }).waitFor();
});

journey(
  'her favourites open on his phone, and a date among them leads to the dialogue',
  async ({ openPair }) => {
    const { hers, his, anna } = await openPair({
      // The date is a favourite from the start, so his list holds it next to the card that she
      // adds from her phone.
      state: (state) => ({ ...state, favoriteActivities: [{ kind: 'date', id: 'date-2' }] }),
    });
    await tile(hers, 'Домашний уют');
    await press(hers, 'Показать');
    // The card's first line is taken as its title. His phone is then searched for it, which ties
    // the check to the card she really saw.
    const [title = ''] = (await start(hers)).split('\n');
    await press(hers, 'В избранное');

    await press(his, 'Избранные активности');
    await his.getByRole('button', { name: title }).first().click();
    await frontCard(his).getByText(title).waitFor();
    await his.keyboard.press('Escape');

    await his.getByRole('button', { name: 'Экскурсия по чужому прошлому' }).first().click();
    await press(his, 'Показать фото 2');
    await reads(his, '2 / 2');
    await press(his, 'Выбрать');
    await his.getByRole('button', { name: 'Вернуться: Активности' }).waitFor();
    // Choosing the date must also send an invitation. The message is looked for on the server,
    // because the open dialogue alone wouldn't prove it.
    await anna.until(({ messages }) => messages.find(({ invitation }) => invitation?.dateId === 'date-2'));
  },
);

journey('under 18, and with 18+ off, no adult card is anywhere on the page', async ({ openPair }) => {
  const { hers, his } = await openPair({
    boris: { minor: true },
    actions: [['anna', { type: 'SPARK_ADULT', person: 'me', choice: 'blocked' }]],
  });
  // The longest part of each adult prompt that reads the same for everybody. What stands in braces depends on the
  // reader.
  const adultWords = catalogueMaterials
    .filter(materialAdult)
    .map(({ prompt }) => prompt.split(/\{[^}]*\}/).sort((a, b) => b.length - a.length)[0] ?? prompt);

  // The same collection is closed to both, for different reasons: she has switched 18+ off and
  // could switch it on, while he is under age. Each has to read their own explanation.
  for (const [phone, reason] of [
    [hers, 'Включи «Показывать 18+» в профиле.'],
    [his, 'Контент 18+ доступен с 18 лет.'],
  ] as const) {
    await tile(phone, 'Какой настрой?');
    await press(phone, 'Показать');
    await switchTo(phone, 'Разогрев');
    await reads(phone, reason);
    const page = plainText(await phone.content());
    // Comparing the words found with an empty list, instead of a yes or no, makes a failure name
    // the prompts that leaked.
    assert.deepEqual(
      adultWords.filter((words) => page.includes(words)),
      [],
    );
    await press(phone, 'Закрыть');
    await phone.getByRole('tab', { name: 'Активности' }).waitFor();
  }
});
