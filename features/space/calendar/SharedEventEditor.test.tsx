import { act, fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { addDays, dayStamp, noonOfDay, timeOnDay } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import type { SharedEvent } from '@/domain/records/calendar';
import type { SpaceTarget } from '@/host/tabs/openRequests';
import { mountScreen } from '@/host/testing/mountScreen';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { pairState } from '@/store/testing/pairState';
import { MomentsSection } from './MomentsSection';
import { PairCalendarDates } from './PairCalendarDates';
import { SharedEventEditor } from './SharedEventEditor';

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const press = (name: string | RegExp) => act(async () => fireEvent.press(button(name)));
async function choose(field: RegExp, name: string) {
  await press(field);
  await act(async () => fireEvent.press(screen.getByRole('radio', { name })));
}
const reducedMotion = true;

test('a birthday on the last of February is saved without a year', async () => {
  const app = await mountScreen(<PairCalendarDates partnerConnected={false} />, { reducedMotion });
  expect(screen.queryByText('День рождения · Олег')).toBeNull();
  await press(/День рождения · Аня/);
  await choose(/^День:/, '31');
  await choose(/^Месяц:/, 'февраля');
  expect(button('Сохранить')).toBeDisabled();
  await choose(/^Год:/, 'Без года');
  await press('Сохранить');

  expect(app.state().sharedEvents).toMatchObject([{ isoDate: '', monthDay: '02-29', recurrence: 'yearly' }]);
  expect(app.state().calendarPreferences.me).toMatchObject({
    'pair-date:birthday:me': { leadMinutes: 1440 },
  });
  expect(app.toasts).toEqual(['Дата сохранена.']);
  expect(screen.getByText('29 февраля')).toBeOnTheScreen();
});

test("of the partner's birthday only the own reminder can be changed", async () => {
  const birthday = birthdayEvent([], 'partner', 'Олег', '1995-11-03');
  const state = pairState({ sharedEvents: [birthday] });
  const app = await mountScreen(<PairCalendarDates partnerConnected />, { state, reducedMotion });
  await press(/День рождения · Олег/);
  expect(button('Год: 1995')).toBeDisabled();
  expect(screen.queryByText('Удалить дату')).toBeNull();
  await choose(/^Напоминать за: В день события/, '5 дней');
  await press('Сохранить');
  expect(app.actions).toEqual([
    { type: 'CALENDAR_REMINDER', id: birthday.id, enabled: true, leadMinutes: 7200 },
  ]);

  await app.partner({ type: 'EVENT_DELETE', id: birthday.id });
  expect(screen.queryByText('День рождения · Олег')).toBeNull();
});

test('a form that was left half filled is there again as a whole, until it is saved', async () => {
  const onSave = jest.fn();
  const editor = (id: string, kind: SharedEvent['kind'], isoDate = '2031-03-01') => (
    <SharedEventEditor key={id} initial={{ id, kind, title: '', date: '', isoDate }} onSave={onSave} />
  );
  const app = await mountScreen(editor('first', 'plan'), { reducedMotion });
  fireEvent.changeText(screen.getByLabelText('Название'), 'Театр');
  fireEvent.changeText(screen.getByLabelText('Примечание'), 'Места в середине');
  await press(/^Дата:/);
  await press('5 март');
  await press('Время: не выбрано');
  await press('Готово');
  await choose(/^Когда повторять/, 'Каждую неделю');
  await choose(/^Напоминать за/, '2 дня');
  await act(async () => screen.rerender(editor('second', 'plan')));
  await press('Сохранить');
  expect(onSave.mock.lastCall[0]).toMatchObject({
    title: 'Театр',
    note: 'Места в середине',
    isoDate: '2031-03-05',
    time: '10:00',
    recurrence: 'weekly',
  });
  expect(app.actions).toMatchObject([{ type: 'CALENDAR_REMINDER', leadMinutes: 2880 }]);

  await act(async () => screen.rerender(editor('third', 'occasion', '')));
  expect(screen.getByLabelText('Название')).toHaveDisplayValue('');
  await choose(/^День:/, '31');
  await act(async () => screen.rerender(editor('fourth', 'occasion', '')));
  expect(button('День: 31')).toBeOnTheScreen();
});

test('a day that has gone by since it was chosen is not planned for again', async () => {
  const initial = { id: 'plan', title: 'Театр', date: '', isoDate: '2031-03-01' };
  const deviceValues = { 'draft:event:new:': '{"day":"2024-03-05","time":"18:30"}' };
  await mountScreen(<SharedEventEditor initial={initial} onSave={jest.fn()} />, {
    deviceValues,
    reducedMotion,
  });
  expect(button(/^Дата: .*1 марта 2031/)).toBeOnTheScreen();
  expect(button('Время: 18:30')).toBeOnTheScreen();
});

test('a plan that was not moved in the end stands on its own day', async () => {
  const initial = { id: 'plan', title: 'Театр', date: '', isoDate: '2031-03-01', time: '19:00' };
  const deviceValues = {
    'draft:event:plan': '{"day":"2031-03-05","time":"18:30","note":"Места в середине"}',
  };
  await mountScreen(<SharedEventEditor existing initial={initial} onSave={jest.fn()} />, {
    deviceValues,
    reducedMotion,
  });
  expect(button(/^Дата: .*1 марта 2031/)).toBeOnTheScreen();
  expect(button('Время: 19:00')).toBeOnTheScreen();
  expect(screen.getByLabelText('Примечание')).toHaveDisplayValue('Места в середине');
});

test('a plan that the partner moves under an open form is there on its new day, with the words of both', async () => {
  const now = noonOfDay('2031-03-01');
  jest.useFakeTimers({ now });
  const plan = { id: 'plan', title: 'Театр', date: '', isoDate: '2031-03-07', time: '19:00', note: 'Ряд 5' };
  const app = await mountScreen(
    <MomentsSection
      openTarget={{ kind: 'calendar', id: 'plan', serial: 1 }}
      onCloseTarget={() => {}}
      onLaunch={() => {}}
    />,
    { state: pairState({ sharedEvents: [plan] }), reducedMotion },
  );
  await press('Изменить');
  fireEvent.changeText(screen.getByLabelText('Примечание'), 'Ряд 5, места 1 и 2');
  await app.partner({ type: 'EVENT_SAVE', event: { ...plan, isoDate: '2031-03-09', note: 'Ряд 6' } });
  expect(button(/^Дата: .*9 марта/)).toBeOnTheScreen();
  await press('Сохранить');
  jest.useRealTimers();
  expect(app.state().sharedEvents).toMatchObject([
    { isoDate: '2031-03-09', note: 'Ряд 5, места 1 и 2\nРяд 6' },
  ]);
});

test('words that were left unsaved take away nothing that the partner has written since', async () => {
  const plan = { id: 'play', title: 'Театр', date: '', isoDate: '2031-03-07', note: 'Ряд 5' };
  const state = pairState({ sharedEvents: [plan] });
  const app = await mountScreen(<Calendar key="today" />, { state, reducedMotion });
  await press('Изменить');
  fireEvent.changeText(screen.getByLabelText('Название'), 'Театр с Олей');
  fireEvent.changeText(screen.getByLabelText('Примечание'), 'Ряд 5, места 1 и 2');
  await act(async () => screen.rerender(<Calendar key="tomorrow" />));
  await app.partner({ type: 'EVENT_SAVE', event: { ...plan, title: 'Опера', note: 'Ряд 5\nБилеты у меня' } });
  await press('Изменить');
  await press('Сохранить');
  expect(app.state().sharedEvents).toMatchObject([
    { title: 'Театр с Олей', note: 'Ряд 5, места 1 и 2\nБилеты у меня\nОпера' },
  ]);
});

test('a reminder is switched off without the plan, and saving the plan later leaves it off', async () => {
  const plan = { id: 'plan', title: 'Концерт', date: '', isoDate: '2031-03-07', time: '19:00' };
  const on = { enabled: true, leadMinutes: 120, from: 1 };
  const state = pairState({
    sharedEvents: [plan],
    calendarPreferences: { me: { plan: on }, partner: { plan: on } },
  });
  const section = (serial: number) => (
    <MomentsSection
      key={serial}
      openTarget={{ kind: 'calendar', id: 'plan', serial }}
      onCloseTarget={() => {}}
      onLaunch={() => {}}
    />
  );
  const app = await mountScreen(section(1), { state, reducedMotion });
  await press('Изменить');
  await choose(/^Напоминать за: 2 часа/, 'Не напоминать');
  await press('Сохранить');
  const { calendarPreferences, sharedEvents, messages } = app.state();
  expect(calendarPreferences).toMatchObject({ me: { plan: { enabled: false } }, partner: { plan: on } });
  expect([sharedEvents.length, messages]).toEqual([1, []]);

  await act(async () => screen.rerender(section(2)));
  await press('Изменить');
  fireEvent.changeText(screen.getByLabelText('Название'), 'Концерт в парке');
  await press('Сохранить');
  expect(app.state().sharedEvents).toMatchObject([{ title: 'Концерт в парке' }]);
  expect(app.state().calendarPreferences.me).toMatchObject({ plan: { enabled: false } });

  await act(async () => screen.rerender(section(3)));
  await press('Изменить');
  await press('Отменить план');
  expect(screen.getByRole('alert')).toHaveTextContent('Отменить план?');
  expect(screen.getByText('Он исчезнет у вас обоих.')).toBeOnTheScreen();
  await press('Отменить план');
  expect(app.state().sharedEvents).toEqual([]);
});

test('a plan that comes back after its deletion reminds as it did', async () => {
  const plan = { id: 'plan', title: 'Концерт', date: '', isoDate: '2031-03-07', time: '19:00' };
  const preference = { enabled: true, leadMinutes: 120, from: 1 };
  const state = pairState({
    sharedEvents: [plan],
    calendarPreferences: { me: { plan: preference }, partner: {} },
  });
  const app = await mountScreen(
    <MomentsSection
      openTarget={{ kind: 'calendar', id: 'plan', serial: 1 }}
      onCloseTarget={() => {}}
      onLaunch={() => {}}
    />,
    { state, reducedMotion },
  );
  await press('Изменить');
  fireEvent.changeText(screen.getByLabelText('Название'), 'Концерт в парке');
  app.partner({ type: 'EVENT_DELETE', id: 'plan' });
  await press('Сохранить');
  expect(app.state().calendarPreferences.me).toMatchObject({ plan: { enabled: true, leadMinutes: 120 } });
});

test('a plan still takes place on its coming day when it repeats more or less often', async () => {
  jest.useFakeTimers({ now: timeOnDay('2031-02-27', '12:00') });
  const onSave = jest.fn();
  const initial = {
    id: 'plan',
    title: 'Ужин',
    date: '',
    isoDate: '2030-12-31',
    time: '19:00',
    recurrence: 'monthly',
  } as const;
  await mountScreen(<SharedEventEditor existing initial={initial} onSave={onSave} />, { reducedMotion });
  const saved = async () => {
    await press('Сохранить');
    return onSave.mock.lastCall[0];
  };
  const today = 'Дата: чт, 27 февраля';
  const coming = 'Дата: пт, 28 февраля';
  await press(coming);
  await press('27 февраль');
  await press(today);
  await press('28 февраль');
  expect(await saved()).toMatchObject({ isoDate: '2030-12-31', recurrence: 'monthly' });
  for (const [title, recurrence, isoDate, shown] of [
    ['Не повторять', 'none', '2031-02-28', coming],
    ['Каждую неделю', 'weekly', '2031-02-28', coming],
    ['Каждый день', 'daily', '2030-12-31', today],
    ['Каждый месяц', 'monthly', '2030-12-31', coming],
  ] as const) {
    await choose(/^Когда повторять/, title);
    expect(button(shown)).toBeOnTheScreen();
    expect(await saved()).toMatchObject({ isoDate, recurrence });
  }
  jest.useRealTimers();
});

test('says that a reminder can no longer come', async () => {
  jest.useFakeTimers({ now: timeOnDay('2031-03-01', '12:00') });
  const initial = { id: 'plan', title: 'Театр', date: '', isoDate: '2031-03-01', time: '19:00' };
  await mountScreen(<SharedEventEditor initial={initial} onSave={jest.fn()} />, { reducedMotion });
  const over = () => screen.queryByText('Напоминание уже не придёт: его время прошло.') !== null;
  expect(over()).toBe(false);
  await choose(/^Напоминать за/, '24 часа');
  expect(over()).toBe(true);
  await choose(/^Когда повторять/, 'Каждую неделю');
  jest.useRealTimers();
  expect(over()).toBe(false);
});

test('says that no reminder comes while the profile has them switched off', async () => {
  const initial = { id: 'plan', title: 'Театр', date: '', isoDate: '2031-03-01' };
  const state = pairState({ reminders: { ...pairState().reminders, pushCalendar: false } });
  await mountScreen(<SharedEventEditor initial={initial} onSave={jest.fn()} />, { state, reducedMotion });
  const notice = 'Уведомление не придёт: «Даты и планы» выключены в профиле.';
  expect(screen.getByText(notice)).toBeOnTheScreen();
  await choose(/^Напоминать за/, 'Не напоминать');
  expect(screen.queryByText(notice)).toBeNull();
});

test('nobody has been together since a day that lies ahead', async () => {
  const day = addDays(dayStamp(), 1);
  const [year, month, date] = day.split('-').map(Number);
  await mountScreen(<PairCalendarDates partnerConnected />, {
    deviceValues: { 'draft:event:new:anniversary': JSON.stringify({ parts: { day: date, month, year } }) },
    reducedMotion,
  });
  await press(/Годовщина/);
  expect(button('Сохранить')).toBeDisabled();
  expect(screen.getByText('Этот день ещё не наступил.')).toBeOnTheScreen();
});

test('a date without its year says what is missing', async () => {
  await mountScreen(<PairCalendarDates partnerConnected />, {
    deviceValues: { 'draft:event:new:anniversary': '{"parts":{"day":17,"month":8}}' },
    reducedMotion,
  });
  await press(/Годовщина/);
  expect(button('Сохранить')).toBeDisabled();
  expect(screen.getByText('Осталось выбрать год.')).toBeOnTheScreen();
});

test('what is written in a date that the partner deletes stays as it is, and brings the date back', async () => {
  const anniversary = {
    id: 'a',
    title: 'Годовщина',
    date: '',
    isoDate: '2020-08-17',
    kind: 'occasion',
  } as const;
  const event = { ...anniversary, profileKey: 'anniversary', recurrence: 'yearly', reminder: false } as const;
  const app = await mountScreen(<PairCalendarDates partnerConnected />, {
    state: pairState({ sharedEvents: [event] }),
    deviceValues: { 'draft:event:new:anniversary': '{"title":"Начато раньше"}' },
    reducedMotion,
  });
  await press(/Годовщина/);
  app.partner({ type: 'EVENT_DELETE', id: 'a' });
  expect(screen.getByRole('alert')).toHaveTextContent(/больше нет в календаре/);
  await press('Сохранить');
  expect(app.toasts).toEqual(['Этой даты больше нет.']);
  expect(app.state().sharedEvents).toEqual([]);

  app.partner({ type: 'EVENT_SAVE', event });
  await press(/Годовщина/);
  fireEvent.changeText(screen.getByLabelText('Название'), 'Наш день');
  app.partner({ type: 'EVENT_DELETE', id: 'a' });
  expect(screen.getByLabelText('Название')).toHaveDisplayValue('Наш день');
  await press('Закрыть');
  await press('Не сохранять');
  expect(screen.queryByLabelText('Название')).toBeNull();
  expect(app.state().sharedEvents).toEqual([]);

  app.partner({ type: 'EVENT_SAVE', event });
  await press(/Годовщина/);
  fireEvent.changeText(screen.getByLabelText('Название'), 'Наш день');
  app.partner({ type: 'EVENT_DELETE', id: 'a' });
  await press('Закрыть');
  await act(async () =>
    fireEvent.press(screen.getAllByRole('button', { name: 'Сохранить' }).at(-1) as never),
  );
  expect(app.state().sharedEvents).toMatchObject([{ title: 'Наш день' }]);
});

test('a plan takes its title from the activity, and keeps what is chosen around it', async () => {
  const onSave = jest.fn();
  const initial = { id: 'plan', title: '', date: '', isoDate: '2031-03-01' };
  const app = await mountScreen(<SharedEventEditor initial={initial} onSave={onSave} />, { reducedMotion });
  await press(/^Дата:/);
  await press('5 март');
  await press('Время: не выбрано');
  await press('Готово');
  await choose(/^Когда повторять/, 'Каждую неделю');
  await press(/Связать активность/);
  await press('Игры');
  await press(/Крестики-нолики/);
  await press('Сохранить');

  expect(onSave.mock.lastCall[0]).toMatchObject({
    title: 'Крестики-нолики',
    activity: { kind: 'game', id: 'tic-tac-toe' },
    isoDate: '2031-03-05',
    date: 'ср, 5 марта 2031',
    time: '10:00',
    recurrence: 'weekly',
    reminder: true,
  });
  expect(app.actions).toMatchObject([{ type: 'CALENDAR_REMINDER', leadMinutes: 60 }]);
});

function Calendar() {
  const [target, setTarget] = useState<SpaceTarget | undefined>({ kind: 'calendar', id: 'play', serial: 1 });
  return (
    <MomentsSection openTarget={target} onCloseTarget={() => setTarget(undefined)} onLaunch={() => {}} />
  );
}

test('a plan that was being changed comes back after the dialogue as it was left, unless it is gone', async () => {
  const event = { id: 'play', title: 'Театр', date: '', isoDate: '2031-03-01' };
  const app = await mountScreen(<Calendar />, { state: pairState({ sharedEvents: [event] }), reducedMotion });
  await press('Изменить');
  await press(/^Дата:/);
  await press('5 март');
  await choose(/^Напоминать за/, '2 дня');
  const makeWay = () => act(async () => coveringWindows.putAway());
  const [comeBack] = await makeWay();
  await act(async () => comeBack?.());
  expect(button('Дата: ср, 5 марта 2031')).toBeOnTheScreen();
  expect(button('Напоминать за: 2 дня')).toBeOnTheScreen();

  const [comeInVain] = await makeWay();
  app.partner({ type: 'EVENT_DELETE', id: 'play' });
  await act(async () => comeInVain?.());
  expect(screen.queryByText('Добавить напоминание')).toBeNull();
});
