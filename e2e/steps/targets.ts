/*
 * Pairs the data of notifications with the element that proves where a tap on each has led.
 * `withOneOfEach` fills a state with the items that some of these targets name, so the identifiers
 * in both must agree: `sea`, `shop` and `play` are set in the one and looked up in the other.
 * Targets that end in `gone` match nothing there, and mostly expect a message that the item is
 * unavailable.
 */
import type { Locator, Page } from 'playwright-core';
import { dateInterestId, dateInterestText } from '@/domain/activities/dateInterest';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import type { PairState } from '@/domain/records/pairState';
import { wish } from '@/features/space/wishes/testing/wish';
import { chatMessage } from '@/store/testing/pairState';
import { albumPhotos, oldMoment } from './album';

/**
 * The title comes from the catalogue, so the invitation in the state and the text expected on
 * screen can't drift apart.
 */
export const date = { id: 'activity-21-5', title: catalogueMaterial('activity-21-5')?.title ?? '' };

/**
 * `state` is spread first, so the collections listed here replace its own, and its other fields
 * stay.
 */
export function withOneOfEach(state: PairState): PairState {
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

/**
 * The data of a notification for each rule in `shell/experience/routing.ts`, and what shows once a tap on it has opened
 * the right place.
 */
export function targetsOn(phone: Page): [OpenTarget, Locator][] {
  // A locator searches only when it is used, so the list can be built before any dialog is open.
  const sheet = phone.getByRole('dialog');
  const says = (text: string) => sheet.getByText(text).filter({ visible: true }).first();
  // Without `exact`, a name also matches as a part of a longer one and in any case: «Рисовать»
  // would accept «Начать рисовать» too.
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
