import { deviceTime } from '@/domain/base/clocks';
import { withTimeZone } from '@/domain/base/localTime';
import type { ChatMessage } from '@/domain/records/dialogue';
import { memoryNotifications } from '@/platform/notifications/memoryNotifications';
import type { SystemNotice } from '@/platform/notifications/notificationTypes';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { CloudCall } from '@/store/functionContract';
import { createPushOpens } from './pushOpens';
import { createReminders, type Reminder } from './reminders';
import { createSystemNotices } from './systemNotices';

const settled = () => new Promise((resolve) => setImmediate(resolve));

describe('reminders', () => {
  const reminder = (id: string, target: Reminder['target'], title = id): Reminder => ({
    id,
    title,
    body: '',
    target,
    trigger: { kind: 'daily', hour: 20 },
  });
  const plan = [
    reminder('ritual', { gameId: 'question' }),
    reminder('date', { eventKind: 'calendar' }),
    reminder('mood:1', { targetId: 'mood' }),
  ];

  /** A system that tells what it was asked to do. */
  function phone() {
    const system = memoryNotifications('phone');
    const asked: string[] = [];
    const { schedule, cancel } = system.notifications;
    const notifications = {
      ...system.notifications,
      schedule: async (request: Parameters<typeof schedule>[0]) => {
        asked.push(`+${request.identifier}`);
        if (request.title === 'broken') throw new Error('No');
        await schedule(request);
      },
      cancel: async (identifier: string) => {
        asked.push(`-${identifier}`);
        await cancel(identifier);
      },
    };
    const takeAsked = () => asked.splice(0).join(' ').replaceAll('brenta-ritual-', '');
    return { system, notifications, takeAsked };
  }

  test('go to their channels, and only those that differ are planned anew', async () => {
    const { system, notifications, takeAsked } = phone();
    const { scheduleRitualReminders } = createReminders(notifications);
    await scheduleRitualReminders(true, plan);
    expect(system.planned().map(({ channel, thread }) => [channel, thread])).toEqual([
      ['routine', 'kernomo:local:routine'],
      ['couple', 'kernomo:local:dialogue'],
      ['mood', 'kernomo:local:mood'],
    ]);
    takeAsked();
    await scheduleRitualReminders(true, plan);
    expect(takeAsked()).toBe('');

    // The system goes on by the clock at which it was told.
    await withTimeZone('Asia/Tokyo', () => scheduleRitualReminders(true, plan));
    expect(takeAsked()).toBe('+ritual +date +mood:1');

    // After a start only the system knows what is planned, also by earlier versions.
    const earlier = {
      title: '',
      body: '',
      data: {},
      channel: '',
      trigger: { kind: 'daily', hour: 9 },
    } as const;
    await system.notifications.schedule({ ...earlier, identifier: 'brenta-ritual-earlier' });
    const changed = [plan[0] as Reminder, reminder('date', { eventKind: 'calendar' }, 'Ужин')];
    await createReminders(notifications).scheduleRitualReminders(true, changed);
    // The list outlives the alarms, so what is on it is planned once more.
    expect(takeAsked()).toBe('-date -mood:1 -earlier +ritual +date');
  });

  test('go when they are switched off or the person leaves, and come back after that', async () => {
    const { system, notifications, takeAsked } = phone();
    await notifications.schedule({ ...plan[0], identifier: 'other', data: {}, channel: '' } as never);
    const { scheduleRitualReminders, clearAccountNotifications } = createReminders(notifications);
    const steps = [
      scheduleRitualReminders(true, plan.slice(0, 1)),
      scheduleRitualReminders(false, plan),
      scheduleRitualReminders(true, plan.slice(0, 1)),
      clearAccountNotifications(),
    ];
    await Promise.all(steps);
    expect(system.planned().map(({ identifier }) => identifier)).toEqual(['other']);
    takeAsked();
    await scheduleRitualReminders(true, plan.slice(0, 1));
    expect(takeAsked()).toBe('+ritual');
  });

  test('that could not be planned are tried again with the next plan', async () => {
    const { notifications, takeAsked } = phone();
    const { scheduleRitualReminders } = createReminders(notifications);
    const broken = [plan[0] as Reminder, reminder('broken', {})];
    await expect(scheduleRitualReminders(true, broken)).rejects.toThrow('No');
    takeAsked();
    await expect(scheduleRitualReminders(true, broken)).rejects.toThrow('No');
    expect(takeAsked()).toBe('+ritual +broken');
  });
});

describe('a tap', () => {
  test('opens what the notice is about, once, also when it started the application', async () => {
    const system = memoryNotifications('phone');
    const delivered: unknown[] = [];
    const { subscribeToNotifications } = createSystemNotices(system.notifications, memoryStorage(), (id) =>
      delivered.push(id),
    );
    await settled();
    const opened: object[] = [];
    system.tap({ gameId: 7, targetId: 'mood', ritualPlan: '{}', deliveryId: 'a' });
    const stop = subscribeToNotifications((target) => opened.push(target));
    subscribeToNotifications((target) => opened.push(target))();
    system.tap({ eventKind: 'calendar', calendarDay: '2026-05-01' });
    for (const retired of [{ eventKind: 'pet' }, { targetId: 'checkin' }, { checkinSessionId: 'x' }]) {
      system.tap(retired);
    }
    stop();
    system.tap({ targetId: 'late' });
    expect(opened).toEqual([{ targetId: 'mood' }, { eventKind: 'calendar', calendarDay: '2026-05-01' }]);
    expect(delivered).toEqual(['a', undefined]);
  });

  test('that was answered means nothing when the system brings it again with a later start', async () => {
    const { notifications, tap } = memoryNotifications('phone');
    const storage = memoryStorage();
    const opened: object[] = [];
    const start = async (lastTapped: SystemNotice | undefined) => {
      const system = { ...notifications, lastTapped: () => lastTapped };
      const { subscribeToNotifications } = createSystemNotices(system, storage, () => {});
      const stop = subscribeToNotifications((target) => opened.push(target));
      await settled();
      return stop;
    };
    const tapped = (targetId: string) => {
      tap({ targetId });
      return notifications.lastTapped();
    };
    const [first, second] = [tapped('first'), tapped('second')];
    for (const notice of [first, second, first, second]) (await start(notice))();
    expect(opened).toEqual([{ targetId: 'first' }, { targetId: 'second' }]);
  });

  test('on a notice of the server is reported, offline as well, for a week', async () => {
    const ids = [1, 2, 3].map((digit) => `${digit}b4e28ba-2fa1-11d2-883f-0016d3cca427`);
    const reported: string[] = [];
    let online = false;
    const call = (async (_operation: string, { deliveryId }: { deliveryId: string }) => {
      if (!online) throw new Error('NETWORK_UNAVAILABLE');
      reported.push(deliveryId);
    }) as unknown as CloudCall;
    let now = 1_800_000_000_000;
    const storage = memoryStorage();
    const { recordPushOpen, flushPushOpens } = createPushOpens(call, storage, () => deviceTime(now));
    for (const value of ['not an id', 5, undefined]) recordPushOpen(value);
    recordPushOpen(ids[0]);
    await settled();
    now += 604_800_000;
    recordPushOpen(ids[1]);
    await settled();
    expect([await storage.keys(), reported]).toEqual([[`kerno-push-open:${ids[1]}`], []]);
    await expect(flushPushOpens()).rejects.toThrow('NETWORK_UNAVAILABLE');
    online = true;
    const both = [flushPushOpens(), flushPushOpens()];
    recordPushOpen(ids[2]);
    await Promise.all(both);
    await settled();
    expect([await storage.keys(), reported]).toEqual([[], ids.slice(1)]);
  });
});

test('a mood goes to the channel of its own, and what has been read goes from the shade', async () => {
  const { notifications } = memoryNotifications('phone');
  const schedule = jest.spyOn(notifications, 'schedule');
  const { sendEventNotification, clearMessageNotices } = createSystemNotices(
    notifications,
    memoryStorage(),
    () => {},
  );
  const message = { id: 'm', from: 'partner', text: 'Скучаю', time: '12:00', createdAt: 1 } as const;
  await sendEventNotification(message);
  await sendEventNotification({ ...message, id: 'mood', moodMessage: true } as unknown as ChatMessage);
  expect(schedule.mock.calls.map(([{ channel }]) => channel)).toEqual(['couple', 'mood']);

  const now = { kind: 'now' } as const;
  const reminder = {
    identifier: 'brenta-ritual-date',
    title: '',
    body: '',
    data: {},
    channel: '',
    trigger: now,
  };
  await notifications.schedule(reminder);
  await clearMessageNotices();
  expect((await notifications.shown()).map(({ identifier }) => identifier)).toEqual(['brenta-ritual-date']);
});

test('permission is asked for only when it is missing, and retired notices go away', async () => {
  const system = memoryNotifications('phone');
  const { enableNotifications, clearRetiredNotifications } = createSystemNotices(
    system.notifications,
    memoryStorage(),
    () => {},
  );
  expect(await enableNotifications()).toBe('granted');
  expect([...system.channels.keys()]).toEqual(['couple', 'mood', 'routine']);
  system.setAllowed(false);
  expect(await enableNotifications()).toBe('denied');

  const notice = { title: '', body: '', data: {}, channel: 'couple' };
  const daily = { kind: 'daily', hour: 9 } as const;
  await system.notifications.schedule({ ...notice, identifier: 'brenta-pet-care', trigger: daily });
  await system.notifications.schedule({ ...notice, identifier: 'brenta-ritual-date', trigger: daily });
  await system.notifications.schedule({
    ...notice,
    identifier: 'message',
    data: { eventKind: 'pet' },
    trigger: { kind: 'now' },
  });
  await clearRetiredNotifications();
  expect(system.planned().map(({ identifier }) => identifier)).toEqual(['brenta-ritual-date']);
  expect(await system.notifications.shown()).toEqual([]);
});
