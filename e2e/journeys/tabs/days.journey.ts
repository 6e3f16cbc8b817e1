/*
 * Checks what depends on the passing of time: the series of days, the reminders planned on a
 * phone, and the offer of a new version to a page left open. Time, zone and visibility are changed
 * through the harness, after which the journey waits for the page to catch up. Changes to messages
 * and events are sent directly as actions, so the pages only have to react to them.
 */
import { strict as assert } from 'node:assert';
import { setTimeout as pause } from 'node:timers/promises';
import { addDays, dayStamp, timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { comesTrue } from '@/e2e/harness/eventually';
import { journey } from '@/e2e/harness/journey';
import { press, reads, reopen, sees } from '@/e2e/harness/people';
import { setVisibility, traveller, ZONE } from '@/e2e/harness/phone';
import { plannedReminders, tapNotice } from '@/e2e/steps/notices';
import type { NoticeRequest } from '@/platform/notifications/notificationTypes';

const DAY = 86_400_000;

journey('the series grows from day to day, and breaks when one is missed', async ({ newPair, passTime }) => {
  // As a newcomer she gets no daily intro, which would cover the screen each morning.
  const { anna } = await newPair({ deviceValues: { 'activities-onboarding:v1': null } });
  const phone = await anna.openPhone();
  const pass = async (days: number) => {
    // The clock moves first, so that the reopened page starts on the new day.
    await passTime(days * DAY);
    await reopen(phone);
  };
  const shows = async (series: string, mascot: string) => {
    await phone.getByRole('button', { name: 'Общие рубины пары' }).click();
    await phone.getByLabel(series, { exact: true }).waitFor();
    await phone.getByTestId(`activity-series-mascot-${mascot}`).last().waitFor();
    // The sheet must be closed again, or the next call couldn't press the button beneath it.
    await phone.keyboard.press('Escape');
  };

  for (const series of ['1 день', '2 дня', '3 дня']) {
    const message = { id: series, from: anna.person, text: 'Доброе утро', time: '09:00' };
    await anna.send({ type: 'MESSAGE', message, now: Date.now() });
    await shows(series, 'normal');
    await pass(1);
  }
  // The loop has already ended on the day after the last message. This second step leaves that day
  // empty: messages on days 1 to 3, none on day 4, and now it is day 5.
  await pass(1);
  await reads(phone, 'Начни новую серию...');
  await shows('0 дней', 'cold');
});

journey('the planned reminders follow the calendar, and the phone to another zone', async ({ newPair }) => {
  const day = withTimeZone(ZONE, () => addDays(dayStamp(), 3));
  const event = { id: 'play', title: 'Театр', date: day, isoDate: day, time: '19:00', reminder: true };
  const { anna, boris } = await newPair({ actions: [['anna', { type: 'NOTIFICATIONS', enabled: true }]] });
  // As a newcomer she gets no daily intro, which would cover the screen if the flight lands on another day.
  const phone = await anna.openPhone({
    timezoneId: undefined,
    deviceValues: { 'activities-onboarding:v1': null },
  });
  const flyTo = await traveller(phone);
  await flyTo(ZONE);
  const planned = (count: number) =>
    comesTrue(phone, `systemNotices.planned().filter(({ title }) => title === 'Театр').length === ${count}`);

  await anna.send({ type: 'EVENT_SAVE', event });
  await planned(1);
  for (const zone of [ZONE, 'Asia/Vladivostok']) {
    await flyTo(zone);
    // The event keeps its time of day, so the instant changes with the zone. In Vladivostok, at
    // UTC+10, 19:00 is 09:00 UTC.
    const timestamp = withTimeZone(zone, () => timeOnDay(day, event.time));
    const isThere = ({ title, trigger }: NoticeRequest) =>
      title === event.title && trigger.kind === 'date' && trigger.timestamp === timestamp;
    while (!(await plannedReminders(phone)).some(isThere)) await pause(100);
    while ((await anna.call('bootstrap')).profile.timezone !== zone) await pause(100);
  }
  // A reminder that comes a day early names the time of the event, also after Борис has changed that time.
  await anna.send({ type: 'CALENDAR_REMINDER', id: event.id, enabled: true, leadMinutes: 24 * 60 });
  // The first round keeps 19:00 and shows that the earlier reminder names it. The second moves the
  // event to 20:30, and the text must follow.
  for (const time of [event.time, '20:30']) {
    await boris.send({ type: 'EVENT_SAVE', event: { ...event, time } });
    await comesTrue(phone, `systemNotices.planned().some(({ body }) => body.endsWith(' в ${time}.'))`);
  }
  await boris.send({ type: 'EVENT_DELETE', id: event.id });
  await planned(0);

  await phone.getByRole('button', { name: 'Общие рубины пары' }).click();
  await tapNotice(phone, {});
  // The notice names no record and leads to the dialogue, whose button back is awaited here.
  // `count` below doesn't wait, so it would otherwise run while the sheet was still closing.
  await phone.getByRole('button', { name: 'Вернуться: Активности' }).waitFor();
  assert.equal(await phone.getByText('Рубины и серия').count(), 0);
});

journey('a page that has stayed open is offered the new version', async ({ newPair }) => {
  const phone = await (await newPair()).anna.openPhone();
  const newer = { contentType: 'text/html', body: '<script src="/js/index-newer.js"></script>' };
  // Only the next request for the start page gets the newer script. After that the route is used
  // up, so the reload at the end receives the real page.
  await phone.route(
    ({ pathname }) => pathname === '/',
    (route) => route.fulfill(newer),
    { times: 1 },
  );
  await setVisibility(phone, 'hidden', 'visible');
  await sees(phone, 'Kerno обновился');
  // The wait for the load starts before the press, since a quick reload could otherwise be missed.
  await Promise.all([phone.waitForEvent('load'), press(phone, 'Открыть новую версию')]);
});
