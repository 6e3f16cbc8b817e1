/*
 * Opens each overlay of the main screen the way a person would come to it: by a button, a
 * notification, a message from the partner or a return to the application. Where an overlay needs
 * data, the visit first sends it as Борис or Анна and then points the phone at it by the same id.
 * The stories can run one after the other for the same pair, so what one leaves behind is there
 * for the next. Those that switch to another tab return to the activities themselves.
 */
import { Linking } from 'react-native';
import { dateInterestId, dateInterestText } from '@/domain/activities/dateInterest';
import type { Story } from '@/e2e/android/walk';
import type { Overlay } from '@/shell/experience/mainScreen';
import { chatMessage } from '@/store/testing/pairState';
import { backToActivities } from './tabs';

/**
 * The texts of the interest message and the surprise's `materialId` come from this one date, so
 * the id and title have to belong together.
 */
const date = { id: 'activity-21-5', title: 'ГОСТ на поцелуй' };
const form = { 'content-type': 'application/x-www-form-urlencoded' };
const DAY = 24 * 60 * 60_000;

/**
 * What can open over the main screen, in the order of the visits. The first steps that the main screen offers a new
 * pair, such as choosing a mood, come last: once all are taken, the daily intro opens by itself.
 */
export const overlays: Record<Overlay, Story> = {
  async points(phone) {
    await phone.press(/^Общие рубины пары/);
    await phone.sees('Рубины и серия');
    await phone.press('Посмотреть состояния маскота');
  },

  async profile(phone) {
    // The button opens a page that stands in for the Telegram bot. The test sends at once what Анна would answer there.
    const answer = { method: 'POST', body: 'name=anna', headers: form };
    // Only the next call of `openURL` is replaced. It posts the form to the address that the
    // application wanted to open, so the link is made without a browser.
    jest.spyOn(Linking, 'openURL').mockImplementationOnce((bot) => fetch(bot, answer));
    await phone.press('Профиль и участники', 'Подключить Telegram');
    await phone.finds('button', { name: 'Отвязать Telegram' });
    await phone.press('Редактировать мои данные');
    await phone.sees('Мои данные');
  },

  async favorites(phone, { partnerSends }) {
    // Борис marks the date, so Анна's list of favourites has an entry to open.
    await partnerSends({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'date', id: 'date-2' } });
    await phone.press('Избранные активности', /^Экскурсия по чужому прошлому/, 'Показать фото 2');
  },

  async dateId(phone) {
    phone.tapNotice({ dateId: 'date-1' });
    await phone.reads('Ужин на ковре');
    await phone.press('Запланировать', 'Сохранить');
    await phone.reads('Свидание запланировано.');
  },

  async gameId(phone) {
    phone.tapNotice({ gameId: 'tic-tac-toe' });
    await phone.press('Играть с двух устройств', 'Играть без желания');
    await phone.reads(/^Действует ещё/);
  },

  async interestDate(phone, { partnerSends }) {
    // The id is built by `dateInterestId`, not made up, and the text by the matching helper, so
    // the message has the form of an expressed interest in a date. The button pressed below is
    // found by the title in it.
    const message = { id: dateInterestId(date.id, 'once'), text: dateInterestText(date.title) };
    await partnerSends({ type: 'MESSAGE', message: chatMessage({ ...message, from: 'partner' }) });
    await phone.tap('tab', /^Диалог/);
    await phone.press(new RegExp(date.title), 'Пригласить на свидание');
    await phone.write('Как подготовиться к свиданию', 'Захвати шарф');
    await backToActivities(phone);
  },

  async dateSurpriseId(phone, { partnerSends }) {
    // The surprise lies one day ahead, and its id `secret` returns in the notification's target,
    // `date-surprise:secret`. It has to be sent before the tap.
    await partnerSends({
      type: 'DATE_SURPRISE_CREATE',
      id: 'secret',
      materialId: date.id,
      scheduledAt: Date.now() + DAY,
      preparation: 'Тёплая куртка',
      leadMinutes: null,
      timezone: 'Europe/Moscow',
    });
    phone.tapNotice({ targetId: 'date-surprise:secret' });
    await phone.reads(/Тёплая куртка/);
    await phone.press('Добавить в календарь');
    await phone.finds('button', { name: /\.ics/ });
  },

  async awaited(phone) {
    // This visit creates no session called `gone`, so the tap leads to the notice that the session
    // is unavailable.
    phone.tapNotice({ gameId: 'quiz', scenarioSessionId: 'gone' });
    await phone.reads('Эта сессия недоступна.');
  },

  async adultNote(phone, { partnerSends, sheSends }) {
    // The choice is made before the question arrives, so the dialogue shows the hidden form, «18+
    // скрыто». The last line of the visit allows such content again, since later visits would
    // otherwise run with it blocked.
    await sheSends({ type: 'SPARK_ADULT', person: 'me', choice: 'blocked' });
    const cards = [{ id: 'q', prompt: 'Где?' }];
    const session = { id: 'closed', gameId: 'single-question:q', title: '', cards, index: 0, answers: {} };
    // `as const` keeps the two strings as literal types. Without it they would widen to `string`.
    const adult = { activityKind: 'question', questionCategory: 'sex', createdAt: Date.now() } as const;
    await partnerSends({ type: 'QUESTION_SEND', session: { ...session, ...adult } });
    await phone.tap('tab', /^Диалог/);
    await phone.press(/^18\+ скрыто/);
    await phone.reads('Включи «Показывать 18+» в профиле.');
    await phone.press('Закрыть');
    await backToActivities(phone);
    await sheSends({ type: 'SPARK_ADULT', person: 'me', choice: 'allowed' });
  },

  async spaceTarget(phone) {
    // No wish is sent here: one with the id `sea` has to be there before the visit begins.
    phone.tapNotice({ eventKind: 'wish', targetId: 'sea' });
    await phone.press('Изменить');
    await phone.write('Описание желания', 'В июне');
    await phone.press('Сохранить');
    await phone.reads('В июне');
    await phone.press('Это сбылось!');
    await phone.finds('button', { name: 'Сохранить момент' });
  },

  async share(phone, { partnerSends }) {
    // The memory gives the «Моменты» page a picture to open and share.
    const memory = { id: 'cabin', title: 'Наш домик', date: 'сегодня', imageKey: 'cabin' };
    await partnerSends({ type: 'MEMORY_ADD', memory });
    await phone.tap('tab', 'Наше');
    await phone.tap('tab', 'Моменты');
    await phone.press(/^Открыть изображение/, 'Поделиться', 'В наш диалог');
    // Sharing leads into the dialogue, so the way back goes through «Наше» before the activities
    // tab is chosen.
    await phone.press('Вернуться: Наше');
    await phone.tap('tab', 'Активности');
  },

  async updateNoticeOpen(phone) {
    // Only in a browser does the application look for a new version. So the test makes one up.
    const found = { start: jest.fn() };
    // The spy must be in place before `comeBack`, and it answers a single search. The module is
    // fetched with `require`, so the spy replaces the function on the module's own exports.
    jest.spyOn(require('@/platform/build/newVersion'), 'findNewVersion').mockResolvedValueOnce(found);
    phone.comeBack();
    await phone.sees('Kerno обновился');
    await phone.press('Открыть новую версию');
    expect(found.start).toHaveBeenCalled();
  },

  async browse(phone) {
    await phone.press(/^Как прошёл день/, 'Начать', 'Меню активности');
    await phone.finds('menuitem', { name: /./ });
  },

  async catalogueCategory(phone) {
    await phone.press('Все: Узнать друг друга лучше', 'Показать', 'Материалов: 3');
    await phone.finds('button', { name: 'Начать' });
  },

  async nuancesOpen(phone) {
    await phone.press(/^Заполни «Мои тонкости»/, 'Начать');
    // There are three questions, each with one choice and a confirming button. The pattern covers
    // both names of that button, so the loop needs no special case for the last round.
    for (const choice of ['Обнимешь', 'Непрошеные советы', 'Флиртовать']) {
      await phone.tap('checkbox', choice);
      await phone.press(/^(Подтвердить ответ|Сохранить ответы)/);
    }
    await phone.finds('button', { name: 'Выбрать настроение' });
  },

  async taskDay(phone, { assignTask, partnerSends }) {
    // `assignTask` returns the day of the task, which the notification's target `daily:${day}`
    // needs further down.
    const day = await assignTask('notice');
    // The task was assigned before this message is sent. So once the phone shows the message, it has the task, too.
    await partnerSends({
      type: 'MESSAGE',
      message: chatMessage({ id: 'task', from: 'partner', text: 'Ну?' }),
    });
    await phone.tap('tab', /^Диалог/);
    await phone.reads(/^Ну\?/);
    phone.tapNotice({ targetId: `daily:${day}` });
    await phone.press('Начать');
    await phone.write('Ответ на задание', 'Ты греешь мне тапки');
    await phone.press('Сделано');
    await phone.reads('Твой ответ сохранён. Ждём ответ партнёра.');
    await backToActivities(phone);
  },

  async sparkMoodOpen(phone) {
    await phone.press(/^Выбери настроение/);
    await phone.sees('Как ты сейчас?');
    // Any mood will do, so the pattern matches every label that isn't empty.
    await phone.tap('radio', /./);
    await phone.press('Готово');
  },

  async dailyIntroOpen(phone) {
    await phone.press(/^Открой подборку на сегодня/);
    await phone.leaves('5 минут в день для укрепления отношений');
    await phone.press('Хорошо');
  },
};
