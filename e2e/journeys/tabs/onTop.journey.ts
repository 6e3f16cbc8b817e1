/*
 * Opens something over the tabs on Anna's phone, has Boris write to her, taps the notice and
 * checks that the message can be pressed and becomes read. The first journey does this for each
 * entry of `places`. The second does it while she types, records or edits, and expects her
 * unfinished work back after the dialogue, unless she has deleted it meanwhile. Each journey keeps
 * one phone throughout, so a round begins with whatever the last one left open. `call` is the step
 * they share: the place must be open before it, and no message is unread after it.
 */
import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import { eventually } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import type { Member } from '@/e2e/harness/pair';
import { press, write } from '@/e2e/harness/people';
import { swipeCard, turned } from '@/e2e/steps/cards';
import { actOn, messages, openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { fromSecond } from '@/e2e/steps/sound';
import { beginNote, editor, openShelf } from '@/e2e/steps/space';
import { date, withOneOfEach } from '@/e2e/steps/targets';
import { unreadChatCount } from '@/store/dialogue/readMarks';

const leaveDialogue = (phone: Page) => phone.getByRole('button', { name: /^Вернуться: / }).click();

/** Places that open over the tabs, and over each other. */
const places: Record<string, (phone: Page) => Promise<unknown>> = {
  async 'A photo'(phone) {
    await openShelf(phone, 'Моменты');
    await press(phone, 'Открыть изображение 1 из 2');
  },
  async 'A new moment'(phone) {
    await openShelf(phone, 'Моменты');
    await press(phone, 'Запечатлеть момент');
  },
  async 'The deletion of a wish'(phone) {
    await openShelf(phone, 'Желания');
    await phone.getByRole('button', { name: /Выходные у моря/ }).click();
    await press(phone, 'Удалить');
  },
  async 'A form in the profile'(phone) {
    await press(phone, 'Профиль и участники');
    await press(phone, 'Редактировать мои данные');
  },
  async 'The rules of a category'(phone) {
    await phone.getByRole('tab', { name: 'Активности' }).click();
    await press(phone, 'Все: Узнать друг друга лучше');
  },
  async 'A sheet of the dialogue'(phone) {
    await openDialogue(phone);
    await press(phone, 'Прикрепить к сообщению');
  },
  async 'The actions of a message'(phone) {
    await openDialogue(phone);
    // Earlier rounds have written messages that begin with the same words, so `first()` keeps to
    // one should several match.
    await actOn(messages(phone, 'Ты где?').first());
  },
};

/** He writes a message, and she taps the notification about it. */
async function call({ anna, boris }: { anna: Member; boris: Member }, phone: Page, text: string) {
  await boris.say(text);
  await anna.until((state) => unreadChatCount(state) > 0 || null);
  // `attached` is enough here: the place on top may still hide the dialogue, and waiting for a
  // visible message could then never end well.
  await messages(phone, text).waitFor({ state: 'attached' });
  // The state is read again once the message is in the page, because a phone that marks covered
  // messages as read would do so only after receiving them.
  assert(unreadChatCount(await anna.state()) > 0, 'A message that nobody has seen counts as read.');
  await tapNotice(phone, {});
  // If the message were hidden behind something, it couldn't be pressed.
  await messages(phone, text).click({ trial: true });
  await anna.until((state) => unreadChatCount(state) === 0 || null);
}

journey('the notice of a message shows the message, whatever lies over it', async ({ newPair }) => {
  const pair = await newPair({ state: withOneOfEach });
  const phone = await pair.anna.openPhone();
  for (const [name, open] of Object.entries(places)) {
    await open(phone);
    // Without this wait the notice could be tapped before anything lies over the tabs, and the
    // round would prove nothing. `last()` takes the topmost sheet where one was opened from
    // another.
    await phone.getByRole('dialog').last().waitFor();
    await call(pair, phone, `Ты где? ${name} лежит сверху`);
    await leaveDialogue(phone);
  }
});

/** The name of each field in which people write, and how to get there. */
const writings: [string, (phone: Page) => Promise<unknown>][] = [
  [
    'Твой ответ',
    async (phone) => {
      await phone.getByRole('button', { name: 'О чём поговорить' }).click();
      await press(phone, 'Показать');
      // The loop below swipes before it looks, so this first card is passed whatever it asks for.
      // `isVisible` answers at once instead of waiting, so the loop relies on `turned` to return
      // only when the next card is there.
      await turned(phone, () => press(phone, 'Начать'));
      // Goes on to a later card, until one is answered in words and not by a photo or a voice.
      do await turned(phone, () => swipeCard(phone));
      while (!(await phone.getByRole('textbox', { name: 'Твой ответ' }).isVisible()));
    },
  ],
  [
    'Подпись к рисунку',
    async (phone) => {
      await openDialogue(phone);
      await press(phone, 'Прикрепить к сообщению');
      await press(phone, 'Рисунок');
    },
  ],
];

journey('what somebody was writing comes back after the dialogue', async ({ newPair }) => {
  const pair = await newPair({ state: withOneOfEach });
  const phone = await pair.anna.openPhone();
  for (const [name, open] of writings) {
    await open(phone);
    await write(phone, name, 'Синее море');
    await call(pair, phone, `Пишешь «${name}»?`);
    await leaveDialogue(phone);
    const field = phone.getByRole('textbox', { name });
    await eventually(async () => assert.equal(await field.inputValue(), 'Синее море'));
    // The number of sheets left differs between the two fields, so Escape is pressed until the
    // tabs show and the next `open` can begin there.
    while (!(await phone.getByRole('tab', { name: 'Наше' }).isVisible()))
      await phone.keyboard.press('Escape');
  }

  const cards = [{ id: 'voice', prompt: 'Скажи моё имя', answerFormat: 'voice' as const }];
  const session = { id: 's1', gameId: date.id, title: date.title, cards, index: 0, answers: {} };
  await pair.anna.send({
    type: 'SCENARIO_START',
    session: { ...session, createdAt: Date.now(), organizer: 'me' },
  });
  await tapNotice(phone, { gameId: date.id, scenarioSessionId: 's1' });
  await press(phone, 'Записать голос');
  // The notice has to arrive in the middle of a recording that already holds something. Nobody
  // presses a stop button: what was recorded until then must be offered for listening after the
  // dialogue.
  await phone.getByText(fromSecond(1)).waitFor();
  await call(pair, phone, 'Не слышу тебя');
  await leaveDialogue(phone);
  await phone.getByRole('button', { name: 'Прослушать запись' }).waitFor();
  await phone.keyboard.press('Escape');

  await openShelf(phone, 'Желания');
  await press(phone, 'Добавить желание');
  await write(phone, 'Название желания', 'Домик у озера');
  await call(pair, phone, 'Ужин стынет');
  await leaveDialogue(phone);
  await phone
    .getByRole('textbox', { name: 'Название желания' })
    .and(phone.locator('[value="Домик у озера"]'))
    .waitFor();
  // A notification opens another wish, and the form must not cover that.
  await tapNotice(phone, { eventKind: 'wish', targetId: 'sea' });
  await press(phone, 'Вернуть в желания');
  // Closes only the wish. The form still lies beneath it with its text, so it can be saved next,
  // and Boris receiving the wish proves that the text survived.
  await phone.keyboard.press('Escape');
  await press(phone, 'Сохранить');
  await pair.boris.until(({ wishes }) => wishes.find(({ title }) => title === 'Домик у озера'));

  await openShelf(phone, 'Заметки');
  await beginNote(phone, 'Купить хлеб');
  await call(pair, phone, 'И молоко');
  await leaveDialogue(phone);
  await editor(phone).getByText('Купить хлеб').waitFor();

  // She deletes the note on another phone while this one shows the dialogue, and the editor doesn't bring it back.
  await call(pair, phone, 'Хлеб уже есть');
  const { id } = await pair.anna.until(({ notes }) => notes.find(({ title }) => title === 'Купить хлеб'));
  await pair.anna.send({ type: 'NOTE_DELETE', id });
  await leaveDialogue(phone);
  await phone.getByRole('button', { name: 'Открыть запись Купить хлеб' }).waitFor({ state: 'detached' });
  // The deleted note would also be absent if no list were shown at all. This trial click, which
  // checks that the button can be pressed but doesn't press it, shows that the list is there and
  // that no editor covers it.
  await phone.getByRole('button', { name: 'Открыть запись Продукты' }).click({ trial: true });
});
