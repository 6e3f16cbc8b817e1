import type { DateSurprise } from '@/domain/records/dates';

// A secret date in the forms that other calendars understand: its time and how to prepare, but never which date it is.

export type Invitation = Pick<DateSurprise, 'id' | 'createdAt' | 'scheduledAt' | 'preparation' | 'timezone'>;

const TITLE = 'Тайное свидание';
const LENGTH = 3_600_000;

const isoTime = (time: number) => new Date(time).toISOString();
/** Such as 20250214T163000Z. */
const utcStamp = (time: number) => isoTime(time).replace(/[-:]|\.\d+/g, '');

export function googleCalendarLink({ scheduledAt, preparation, timezone }: Invitation): string {
  const query = new URLSearchParams({
    action: 'TEMPLATE',
    text: TITLE,
    dates: `${utcStamp(scheduledAt)}/${utcStamp(scheduledAt + LENGTH)}`,
    details: preparation,
    ctz: timezone,
  });
  return `https://calendar.google.com/calendar/render?${query}`;
}

export function outlookCalendarLink({ scheduledAt, preparation }: Invitation): string {
  const query = new URLSearchParams({
    path: '/calendar/action/compose',
    rru: 'addevent',
    subject: TITLE,
    startdt: isoTime(scheduledAt),
    enddt: isoTime(scheduledAt + LENGTH),
    body: preparation,
  });
  return `https://outlook.live.com/calendar/0/deeplink/compose?${query}`;
}

const escaped = (text: string) => text.replace(/[\\,;]/g, '\\$&').replace(/\r\n?|\n/g, '\\n');

/** An iCalendar file. It is the same at every export, so that no calendar adds the date twice. */
export function calendarFile({ id, createdAt, scheduledAt, preparation }: Invitation) {
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Kerno//Dates//RU',
    'BEGIN:VEVENT',
    `UID:${encodeURIComponent(id)}@tovka`,
    `DTSTAMP:${utcStamp(createdAt)}`,
    `DTSTART:${utcStamp(scheduledAt)}`,
    `DTEND:${utcStamp(scheduledAt + LENGTH)}`,
    `SUMMARY:${TITLE}`,
    `DESCRIPTION:${escaped(preparation)}`,
    'END:VEVENT',
    'END:VCALENDAR',
  ];
  return { name: `date-${encodeURIComponent(id)}.ics`, text: `${lines.join('\r\n')}\r\n` };
}
