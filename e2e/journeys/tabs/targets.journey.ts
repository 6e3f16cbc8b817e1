import type { Locator, Page } from 'playwright-core';
import { dateInterestId, dateInterestText } from '@/domain/activities/dateInterest';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import type { PairState } from '@/domain/records/pairState';
import { journey } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { albumPhotos, oldMoment } from '@/e2e/steps/album';
import { messages, openDialogue } from '@/e2e/steps/dialogue';
import { tapNotice } from '@/e2e/steps/notices';
import { wish } from '@/features/space/wishes/testing/wish';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { chatMessage } from '@/store/testing/pairState';

const date = { id: 'activity-21-5', title: catalogueMaterial('activity-21-5')?.title ?? '' };

function withOneOfEach(state: PairState): PairState {
  const answers = ['Чай', 'Советы', 'Гулять'].map((text) => ({ choices: [], text }));
  return {
    ...state,
    personalNuances: { me: { version: 1, revision: 'first', answers, updatedAt: Date.now() } },
    memories: albumPhotos(2),
    savedMoments: [oldMoment({ kind: 'wish', id: 'sea' }, 3, 'Солёный ветер')],
    wishes: [wish({ done: true })],
    notes: [{ id: 'shop', title: 'Продукты', text: 'Хлеб', color: '#403022' }],
    sharedEvents: [{ id: 'play', title: 'Театр', date: '', isoDate: '2031-03-01' }],
    messages: [
      chatMessage({
        id: dateInterestId(date.id, 'once'),
        from: 'partner',
        text: dateInterestText(date.title),
        createdAt: Date.now(),
      }),
    ],
  };
}

/** A target for each rule of the routing, and what shows that it has arrived. */
function targetsOn(phone: Page): [OpenTarget, Locator][] {
  const sheet = phone.getByRole('dialog');
  const says = (text: string) => sheet.getByText(text).filter({ visible: true }).first();
  const offers = (name: string) => sheet.getByRole('button', { name, exact: true });
  return [
    [{ gameId: 'my-nuances' }, offers('Посмотреть ответы')],
    [{ targetId: 'date-surprise:gone' }, says('Приглашение недоступно.')],
    [{ targetId: 'date-session:gone', gameId: date.id }, says(date.title)],
    [{ targetId: 'table-game:gone', gameId: 'tic-tac-toe' }, says('Эта партия недоступна')],
    [{ scenarioSessionId: 'gone', gameId: 'quiz' }, says('Эта сессия недоступна.')],
    [{ targetId: 'mood' }, says('Как ты сейчас?')],
    [{ targetId: 'daily:2020-01-01' }, sheet.getByTestId('activity-front-card').first()],
    [{ dateId: 'date-1', gameId: 'draw' }, says('Ужин на ковре')],
    [{ gameId: 'draw' }, offers('Рисовать')],
    [{ gameId: 'wish-cards-dark-2' }, offers('Показать')],
    [{ eventKind: 'wish', targetId: 'sea' }, says('Выходные у моря')],
    [{ eventKind: 'note', targetId: 'shop' }, offers('Удалить заметку')],
    [{ eventKind: 'memory', targetId: 'photo-1' }, says('2 / 2')],
    [{ eventKind: 'calendar', targetId: 'play' }, says('Театр')],
  ];
}

journey('every kind of target opens, and messages are still marked as read', async ({ newPair }) => {
  const { anna, boris } = await newPair({ state: withOneOfEach });
  const phone = await openDialogue(await anna.openPhone());
  const sheets = phone.getByRole('dialog');

  /** A target that was never closed would keep the dialogue covered, with nothing to see over it. */
  const stillReads = async (text: string) => {
    await sheets.first().waitFor({ state: 'detached' });
    await boris.say(text);
    await messages(phone, text).waitFor();
    await anna.until((state) => unreadChatCount(state) === 0 || null);
  };
  const leave = async (text: string) => {
    await phone.keyboard.press('Escape');
    await stillReads(text);
  };

  await messages(phone, date.title).getByText(date.title).first().click();
  await sheets.getByText(date.title).first().waitFor();
  await leave('Идём?');

  // A saved moment is a place in the space: the dialogue makes way for it.
  await tapNotice(phone, { eventKind: 'wish', targetId: 'sea' });
  await press(phone, 'Открыть сохранённый момент');
  await phone.getByTestId('story-highlight').waitFor();
  await phone.getByRole('tab', { name: 'Наше', selected: true }).waitFor();
  await tapNotice(phone, {});
  await stillReads('Помнишь?');

  for (const [index, [target, arrived]] of targetsOn(phone).entries()) {
    await tapNotice(phone, target);
    await arrived.waitFor();
    // The intro of its category lies over the deck.
    if (target.gameId === 'wish-cards-dark-2') await leaveIntro(arrived);
    await leave(`Ау ${index + 1}!`);
  }

  for (const eventKind of ['wish', 'note', 'memory', 'calendar']) {
    await tapNotice(phone, { eventKind, targetId: 'gone' });
    await stillReads(`Нет такого: ${eventKind}`);
  }
  // The one for the weekend speaks of the plans, and leads to the next.
  await tapNotice(phone, { eventKind: 'calendar' });
  await phone.getByRole('dialog', { name: 'Напоминание' }).waitFor();
  await leave('В пятницу свободна?');
});

async function leaveIntro(button: Locator) {
  await button.click();
  await button.waitFor({ state: 'detached' });
}
