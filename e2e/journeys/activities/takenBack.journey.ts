import { strict as assert } from 'node:assert';
import type { Page } from 'playwright-core';
import type { PairState } from '@/domain/records/pairState';
import { chooseFiles, samplePicture } from '@/e2e/harness/files';
import { journey } from '@/e2e/harness/journey';
import { press, reads, write } from '@/e2e/harness/people';
import { plainText } from '@/e2e/harness/plainText';
import { actOn, messages, openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';

const gameId = 'content-check-in-come-here-02';
const another = 'content-check-in-come-here-03';

async function answer(phone: Page, text: string, id = gameId) {
  await tapNotice(phone, { gameId: id });
  await write(phone, 'Твой ответ', text);
  await press(phone, 'Отправить ответ');
}

journey(
  'an answer that is taken back is read by nobody, and takes none of the partner with it',
  async (story) => {
    const { anna, boris, hers, his } = await story.openPair({ viewport: { width: 360, height: 640 } });
    const remove = ['Удалить', 'Удалить сообщение'];
    const card = (phone: Page) => messages(phone).last();

    // He has seen the message about her answer. She deletes it and answers again, and the new message is unread.
    await answer(hers, 'Первое');
    await anna.until(({ messages: all }) => all.length > 0);
    await openDialogue(his);
    await card(his).waitFor();
    await boris.until(({ chatRead }) => Object.keys(chatRead.partner).length > 0);
    await press(his, 'Вернуться: Активности');
    await press(hers, 'Открыть диалог');
    await actOn(card(hers), ...remove);
    await anna.until(({ messages: all }) => all.length === 0);
    await answer(hers, 'Второе');
    await his.getByRole('tab', { name: 'Диалог, непрочитанных: 1' }).waitFor();
    await story.shot(hers, 'taken-back-hers');

    // In a tunnel she deletes her answer, gives another one and deletes that too. He answers once she is out.
    await press(hers, 'Открыть диалог');
    await anna.goOffline();
    await actOn(card(hers), ...remove);
    await answer(hers, 'Третье');
    await press(hers, 'Открыть диалог');
    await actOn(card(hers), ...remove);
    await anna.goOnline();
    await anna.until(({ messages: all }) => all.length === 0);
    await answer(his, 'Моё');
    await card(hers).waitFor();
    await story.shot(hers, 'taken-back-waiting');
    assert(!/Первое|Второе|Третье|Моё/.test(plainText(await hers.content())));

    // He is about to delete his card when she answers.
    await press(his, 'Открыть диалог');
    await actOn(card(his));
    await press(his, 'Удалить');
    await answer(hers, 'Четвёртое');
    await messages(his, 'Четвёртое').waitFor({ state: 'attached' });
    await press(his, 'Удалить сообщение');
    await his.getByText('Ответы уже открылись, и сообщение осталось.').waitFor();
    await messages(his, 'Четвёртое').waitFor();
    await story.shot(his, 'taken-back-his');
  },
);

journey(
  'an answer that is deleted in a tunnel never opens, though the partner has waited for it',
  async (story) => {
    const { anna, hers, his } = await story.openPair({ viewport: { width: 360, height: 640 } });
    const answersTo = (id: string) => (state: PairState) =>
      state.scenarioSessions.find(({ cards }) => cards[0]?.id === id)?.answers[id];
    const regret = async (question: string) => {
      await press(hers, 'Открыть диалог');
      await actOn(messages(hers, question));
      await press(hers, 'Удалить');
      await reads(hers, 'и твой ответ вместе с ним');
      await press(hers, 'Удалить сообщение');
      await reads(hers, 'Удалится, когда появится связь');
    };
    await answer(his, 'Моё');
    await answer(his, 'Твоё', another);
    await hers.getByRole('tab', { name: 'Диалог, непрочитанных: 2' }).waitFor();

    // Her answer reaches the server, but the server's reply doesn't reach her phone.
    anna.line.fail();
    await answer(hers, 'Первое', another);
    await anna.until((state) => answersTo(another)(state)?.me);
    await regret('Диван на пятерых');
    await anna.goOnline();
    await reads(hers, 'Ответы уже открылись, и сообщение осталось.');
    await messages(hers, 'Твоё').waitFor();

    await anna.goOffline();
    await answer(hers, 'Второе');
    await regret('Сколько сейчас');
    await anna.goOnline();
    // Her deletion removes the message about his answer. The answer itself stays, hidden until she gives hers.
    const left = await anna.until((state) => state.messages.length === 1 && answersTo(gameId)(state));
    assert.deepEqual(left, { partner: 'Моё' });
    await messages(hers, 'Сколько сейчас').waitFor({ state: 'detached' });
  },
);

journey(
  'an answer in «Мои тонкости» that is deleted in a tunnel never opens, and the two others do',
  async ({ openPair }) => {
    const { anna, boris, hers } = await openPair({ viewport: { width: 360, height: 640 } });
    await anna.goOffline();
    const his = ['Объятия', 'Тишина', 'Гулять'].map((text) => ({ choices: [], text }));
    await boris.send({ type: 'MY_NUANCES_SAVE', person: 'partner', revision: 'his', answers: his });

    await tapNotice(hers, { gameId: 'my-nuances' });
    await press(hers, 'Начать');
    for (const [text, next] of [
      ['Чай', 'Подтвердить ответ и продолжить'],
      ['Шум', 'Подтвердить ответ и продолжить'],
      ['Спать', 'Сохранить ответы'],
    ] as const) {
      await write(hers, 'Свой ответ', text);
      await press(hers, next);
    }
    await reads(hers, 'Ответы ожидают отправки.');
    await hers.keyboard.press('Escape');
    await openDialogue(hers);
    await actOn(messages(hers, 'А что обычно только мешает'));
    await press(hers, 'Удалить');
    await reads(hers, 'и твой ответ вместе с ним');
    await press(hers, 'Удалить сообщение');
    await reads(hers, 'Удалится, когда появится связь');

    await anna.goOnline();
    await reads(hers, 'Сообщение удалено.');
    await messages(hers, 'Борис дал ответ, напиши свой').waitFor();
    const { scenarioSessions } = await anna.until((state) => state);
    assert.deepEqual(Object.assign({}, ...scenarioSessions.map(({ answers }) => answers)), {
      support: { me: 'Чай', partner: 'Объятия' },
      avoid: { partner: 'Тишина' },
      together: { me: 'Спать', partner: 'Гулять' },
    });
  },
);

journey(
  'a photo that turned out badly is deleted in the dialogue, and the card takes another',
  async (story) => {
    const { anna, hers, his } = await story.openPair({ viewport: { width: 360, height: 640 } });
    const photo = { gameId: 'content-daily-wants-10' };
    const send = async () => {
      await chooseFiles(hers, () => press(hers, 'Галерея'), samplePicture());
      await press(hers, 'Отправить фото');
      return anna.until((state) => state.messages[0]?.imageUri);
    };

    await tapNotice(hers, photo);
    const first = await send();
    await press(hers, 'Готово');
    await openDialogue(his);
    await messages(his).last().waitFor();
    await openDialogue(hers);
    await actOn(messages(hers).last(), 'Удалить', 'Удалить сообщение');
    const left = JSON.stringify(await anna.until((state) => !state.messages.length && state));
    assert(!left.includes(first));
    await messages(his).waitFor({ state: 'detached' });
    await press(his, 'Вернуться: Активности');

    await tapNotice(hers, photo);
    await story.shot(hers, 'taken-back-photo');
    assert.notEqual(await send(), first);
    await his.getByRole('tab', { name: 'Диалог, непрочитанных: 1' }).waitFor();
  },
);
