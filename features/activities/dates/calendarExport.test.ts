import ICAL from 'ical.js';
import { calendarFile, googleCalendarLink, outlookCalendarLink } from './calendarExport';

const surprise = {
  id: 'a/b',
  createdAt: Date.UTC(2025, 1, 10, 9, 0, 5, 999),
  scheduledAt: Date.UTC(2025, 1, 14, 23, 30),
  preparation: 'a & b',
  timezone: 'Europe/Moscow',
};

test('the links carry an hour from the meeting, and the preparation', () => {
  const title = new URLSearchParams({ t: 'Тайное свидание' }).toString().slice(2);
  expect(googleCalendarLink(surprise)).toBe(
    `https://calendar.google.com/calendar/render?action=TEMPLATE&text=${title}&dates=20250214T233000Z%2F20250215T003000Z&details=a+%26+b&ctz=Europe%2FMoscow`,
  );
  expect(Object.fromEntries(new URL(outlookCalendarLink(surprise)).searchParams)).toMatchObject({
    subject: 'Тайное свидание',
    startdt: '2025-02-14T23:30:00.000Z',
    enddt: '2025-02-15T00:30:00.000Z',
    body: 'a & b',
  });
});

test.each([
  ['', ''],
  ['шарф; чай, C:\\new\r\nи плед', 'шарф; чай, C:\\new\nи плед'],
  ['\rEND:VEVENT\nBEGIN:VEVENT', '\nEND:VEVENT\nBEGIN:VEVENT'],
])('a calendar reads one event with the preparation %j', (preparation, read) => {
  const { name, text } = calendarFile({ ...surprise, preparation });
  const events = ICAL.Component.fromString(text).getAllSubcomponents('vevent');
  const fields = ['uid', 'dtstamp', 'dtstart', 'dtend', 'description'];
  expect(events.map((event) => fields.map((field) => String(event.getFirstPropertyValue(field))))).toEqual([
    ['a%2Fb@tovka', '2025-02-10T09:00:05Z', '2025-02-14T23:30:00Z', '2025-02-15T00:30:00Z', read],
  ]);
  expect(name).toBe('date-a%2Fb.ics');
});
