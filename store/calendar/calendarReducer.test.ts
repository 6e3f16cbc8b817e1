/*
 * Drives the root reducer with calendar actions and compares the entries, preferences, notices and
 * dialogue messages that result. `run` applies the actions one after another in UTC, at the fixed
 * `now` unless an action brings its own time, which makes the ids and days in the messages
 * predictable. `plan` and `save` share their defaults, so a test names just what differs. Where an
 * action must have no effect, `toBe` demands the very same state object, not merely an equal one.
 */
import { withTimeZone } from '@/domain/base/localTime';
import type { ReminderPreference, SharedEvent } from '@/domain/records/calendar';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/rootReducer';
import { pairState } from '@/store/testing/pairState';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/**
 * Noon on a Sunday, 1 March 2026. The tests below rely on the hour and the weekday, for example
 * for what is already over today and for when a weekly plan comes next.
 */
const now = Date.UTC(2026, 2, 1, 12);

/**
 * The spread comes after `now`, so an action can replace the time, even with `undefined`.
 */
const run = (state: PairState, ...actions: object[]) =>
  withTimeZone('UTC', () =>
    actions.reduce(
      (current: PairState, action) => reducer(current, { now, ...action } as StoreAction),
      state,
    ),
  );

const plan = (fields: Partial<SharedEvent> = {}): SharedEvent => ({
  id: 'plan',
  title: 'Кино',
  date: '',
  isoDate: '2026-03-10',
  time: '19:00',
  recurrence: 'none',
  kind: 'plan',
  reminder: false,
  reminderFrom: 0,
  ...fields,
});
/**
 * `fields` is typed loosely on purpose of the tests: they also have to send values that
 * `SharedEvent` would forbid, such as an unknown recurrence.
 */
const save = (fields: object = {}) => ({ type: 'EVENT_SAVE', event: { ...plan(), ...fields } });
const partnersSecret = plan({ id: 'secret', visibility: 'private', owner: 'partner' });

describe('saving an entry', () => {
  const state = pairState({ sharedEvents: [plan(), partnersSecret] });

  test('that the partner has changed meanwhile leaves their changes', () => {
    // `edit` names `note` as the one field that was changed. The saved event still carries the old
    // 10 March and 19:00, and without `edit` these would undo the move to 12 March at 20:00.
    const edit = { fields: ['note'], words: { note: '' } };
    const moved = run(state, save({ isoDate: '2026-03-12', time: '20:00' }));
    expect(run(moved, { ...save({ note: 'Места в середине' }), edit }).sharedEvents[0]).toMatchObject({
      isoDate: '2026-03-12',
      time: '20:00',
      note: 'Места в середине',
    });
  });

  // The first case also shows what is evened out before comparing: spaces around the title are cut
  // off, and an undefined `reminder`, `kind` or `recurrence` counts as the default. The entry
  // `gone` is not in the state, so a save that changed no field must not bring it back.
  test.each([
    ['as it was', save({ title: ' Кино ', reminder: undefined, kind: undefined, recurrence: undefined })],
    ['without a title', save({ title: ' ' })],
    ['on a day that does not exist', save({ isoDate: '2026-02-30' })],
    ['on a day without a year that comes every month', save({ monthDay: '03-10', recurrence: 'monthly' })],
    ['at a time that does not exist', save({ time: '24:00' })],
    ['as often as never heard of', save({ recurrence: 'hourly' })],
    ['over what is private to the partner', save({ id: 'secret' })],
    [
      'unchanged, while the partner deletes it,',
      { ...save({ id: 'gone' }), edit: { fields: [], words: {} } },
    ],
    ['of nothing', { type: 'EVENT_SAVE' }],
  ])('%s changes nothing', (_, action) => {
    expect(run(state, action)).toBe(state);
  });

  test('keeps its place, and what the saver wishes about reminders apart', () => {
    // The wish for a reminder goes into the preferences of the active person, while the shared
    // entry keeps `reminder: false`. A new note moves `reminderFrom` to `now`, but is no reason to
    // tell the partner.
    const { sharedEvents, calendarPreferences, messages } = run(state, save({ note: '18+', reminder: true }));
    expect(sharedEvents).toEqual([plan({ note: '18+', reminderFrom: now }), partnersSecret]);
    expect(calendarPreferences).toEqual({ me: { plan: { enabled: true, from: now } }, partner: {} });
    expect(messages).toEqual([]);

    // When the wish is all that differs, even the array of entries must stay the same object.
    const reminded = run(state, save({ reminder: true }));
    expect(reminded.sharedEvents).toBe(state.sharedEvents);
    expect(reminded.calendarPreferences.me.plan?.enabled).toBe(true);
  });

  test('the dates of the profile are there once each', () => {
    const birthday = { id: 'other', profileKey: 'birthday:me', kind: 'occasion', recurrence: 'yearly' };
    const anniversary = { id: 'together', profileKey: 'anniversary', recurrence: 'yearly' };
    // Entry `b` already holds `birthday:me`, so `other` ends up without a key. The anniversary
    // sets `togetherSince` to its full date. Saved again with a day but no year, it leaves that
    // date alone, and deleting it clears the date.
    const next = run(
      pairState({ sharedEvents: [plan({ id: 'b', profileKey: 'birthday:me' }), plan({ id: 'other' })] }),
      save(birthday),
      save(anniversary),
      save({ ...anniversary, isoDate: '', monthDay: '05-01' }),
    );
    expect(next.sharedEvents.map(({ id, profileKey }) => [id, profileKey])).toEqual([
      ['b', 'birthday:me'],
      ['other', undefined],
      ['together', 'anniversary'],
    ]);
    expect(next.togetherSince).toBe('2026-03-10');
    expect(run(next, { type: 'EVENT_DELETE', id: 'together' }).togetherSince).toBe('');
  });
});

test('the partner learns when a plan for both is moved or cancelled', () => {
  const occasion = plan({ id: 'occasion', kind: 'occasion' });
  const mine = plan({ id: 'mine', visibility: 'private', owner: 'me' });
  const state = pairState({ sharedEvents: [plan(), occasion, mine] });
  // The title and the hour change at the same `now`, so both changes share the id
  // `plan-change:plan:${now}` and end as one message with the later state. One millisecond later
  // the id is a new one, and so is the message. A plan that is new, an occasion and a private plan
  // tell the partner nothing.
  const { messages } = run(
    state,
    save({ id: 'new' }),
    save({ title: 'Театр' }),
    save({ title: 'Театр', time: '20:00' }),
    { ...save({ title: 'Театр', time: '21:00' }), now: now + 1 },
    save({ id: 'occasion', kind: 'occasion', time: '20:00' }),
    save({ id: 'mine', visibility: 'private', time: '20:00' }),
    { type: 'EVENT_DELETE', id: 'occasion' },
    { type: 'EVENT_DELETE', id: 'mine' },
    { type: 'EVENT_DELETE', id: 'plan' },
  );
  expect(messages.map(({ id, text }) => [id, text])).toEqual([
    [`plan-change:plan:${now}`, 'Аня: план «Театр» перенесён. 10 марта · 20:00.'],
    [`plan-change:plan:${now + 1}`, 'Аня: план «Театр» перенесён. 10 марта · 21:00.'],
    ['plan-cancel:plan', 'Аня: встреча «Театр» отменена.'],
  ]);
  expect(messages[2]).toMatchObject({
    eventKind: 'calendar',
    targetId: 'plan',
    actor: 'me',
    notificationFor: 'partner',
    systemEvent: { kind: 'plan', status: 'cancelled' },
  });
});

test('a plan that repeats is told of by its coming day, and as changed when it comes more or less often', () => {
  // 15 February was a Sunday, so the coming day of this plan is 1 March at 19:00, seven hours
  // after `now`.
  const weekly = plan({ recurrence: 'weekly', isoDate: '2026-02-15' });
  const told = (change: object, before = weekly) =>
    run(pairState({ sharedEvents: [before] }), save({ ...before, ...change })).messages.map(
      ({ text }) => text,
    );
  // A changed recurrence is told as a change, even if day and hour move along with it. With the
  // recurrence kept, another day or hour is told as a move. Monthly from 15 February next comes on
  // 15 March. The last case starts the weekly series on 1 March, which leaves the coming day and
  // hour as they were, so there is nothing to tell.
  expect([
    told({ recurrence: 'weekly' }, plan()),
    told({ time: '20:00' }),
    told({ recurrence: 'none', isoDate: '2026-03-01' }),
    told({ recurrence: 'none', isoDate: '2026-03-02', time: '20:00' }),
    told({ recurrence: 'monthly' }),
    told({ isoDate: '2026-03-03' }),
    told({ isoDate: '2026-03-01' }),
  ]).toEqual([
    ['Аня: план «Кино» изменён. Каждую неделю · 10 марта · 19:00.'],
    ['Аня: план «Кино» перенесён. Каждую неделю · 1 марта · 20:00.'],
    ['Аня: план «Кино» изменён. Один раз · 1 марта · 19:00.'],
    ['Аня: план «Кино» изменён. Один раз · 2 марта · 20:00.'],
    ['Аня: план «Кино» изменён. Каждый месяц · 15 марта · 19:00.'],
    ['Аня: план «Кино» перенесён. Каждую неделю · 3 марта · 19:00.'],
    [],
  ]);
});

test.each([
  ['last Tuesday', { isoDate: '2026-02-24' }, '24 февраля · 19:00'],
  ['this morning', { isoDate: '2026-03-01', time: '08:00' }, '1 марта · 08:00'],
])('a coming plan that is moved to %s by mistake is told of', (_, change, when) => {
  // The new time is already over, but the partner still expects the plan on 10 March, so what
  // counts is that it was to come before the change.
  const { messages } = run(pairState({ sharedEvents: [plan()] }), save(change));
  expect(messages.map(({ text }) => text)).toEqual([`Аня: план «Кино» перенесён. ${when}.`]);
});

test('what the partner has not heard of a plan when it becomes a secret they never hear', () => {
  const hide = save({ title: 'Кольцо', visibility: 'private' });
  // Moving the plan leaves a message that the partner has not read. `seen` is the same state after
  // the partner has opened the dialogue.
  const shared = run(pairState({ sharedEvents: [plan({ owner: 'me' })] }), save({ time: '20:00' }));
  const read = [
    { type: 'PERSON', person: 'partner' },
    { type: 'CHAT_READ', person: 'partner' },
  ];
  const seen = run(shared, ...read, { type: 'PERSON', person: 'me' });
  // This holds also after the private plan is deleted, when nothing tells any more that its messages are hidden.
  const told = [shared, seen].map((state) => run(state, hide, { type: 'EVENT_DELETE', id: 'plan' }).messages);
  // The unread message disappears once the plan is private, and the one that was read stays.
  // Neither hiding nor deleting the plan adds another, since that would give the secret away.
  expect(told.map(({ length }) => length)).toEqual([0, 1]);
});

test('who tidies up after the cinema cancels nothing', () => {
  const gone = plan({ isoDate: '2026-02-27' });
  // At noon the plan of 08:30 began three and a half hours ago and is over, while the one of
  // 09:30, begun two and a half hours ago, still counts as cancelled when it is deleted.
  const today = (time: string) => plan({ id: time, isoDate: '2026-03-01', time });
  // It began on 27 February too, but it comes again every week, so deleting it does cancel
  // something.
  const weekly = { ...gone, id: 'weekly', recurrence: 'weekly' } as const;
  const state = pairState({ sharedEvents: [gone, weekly, today('08:30'), today('09:30')] });
  const { messages } = run(
    state,
    save({ ...gone, time: '18:30' }),
    { type: 'EVENT_DELETE', id: 'plan' },
    { type: 'EVENT_DELETE', id: 'weekly' },
    { type: 'EVENT_DELETE', id: '08:30' },
    { type: 'EVENT_DELETE', id: '09:30' },
  );
  expect(messages.map(({ id }) => id)).toEqual(['plan-cancel:weekly', 'plan-cancel:09:30']);
});

test('a plan that is made and cancelled once more is told of last', () => {
  const cancel = { type: 'EVENT_DELETE', id: 'plan' };
  // The first save of a plan tells nothing, but a save after its cancellation does, since the
  // partner has read that it is off. Both cancellations have the id `plan-cancel:plan`. The second
  // must not stay in the place of the first, or it would stand before `plan-cancel:other` and
  // before the message that the plan is on again.
  const { messages } = run(
    pairState(),
    save(),
    cancel,
    save({ id: 'other' }),
    { ...cancel, id: 'other' },
    save(),
    cancel,
  );
  expect(messages.map(({ id }) => id)).toEqual([
    'plan-cancel:other',
    `plan-change:plan:${now}`,
    'plan-cancel:plan',
  ]);
});

test.each([
  ['isoDate', { isoDate: '2026-03-12' }, 'Аня: план «Кино» перенесён. 12 марта · 19:00.'],
  ['title', { title: 'Театр' }, 'Аня: план «Театр» изменён. 10 марта · 19:00.'],
])(
  'a plan whose %s one changes while the other cancels it stands, and both read so',
  (field, change, told) => {
    // A changed field brings a deleted plan back, in contrast to the save of `gone` above, whose
    // list of fields is empty.
    const edit = { fields: [field], words: {} };
    const cancelled = run(pairState({ activePerson: 'partner', sharedEvents: [plan()] }), {
      type: 'EVENT_DELETE',
      id: 'plan',
    });
    // The cancellation stays in the dialogue and the change follows it, so the last message agrees
    // with the calendar.
    const { messages, sharedEvents } = run({ ...cancelled, activePerson: 'me' }, { ...save(change), edit });
    expect(sharedEvents).toMatchObject([change]);
    expect(messages.map(({ text }) => text)).toEqual(['Олег: встреча «Кино» отменена.', told]);
  },
);

test('a deleted entry leaves nothing behind, and what is private to the partner stays', () => {
  const preference: ReminderPreference = { enabled: true, from: 0 };
  // Notices are stored under the bare id as well as under the person and the id. All three forms
  // for `plan` have to go, along with the preferences of both partners, while those for `secret`
  // remain.
  const state = pairState({
    sharedEvents: [plan(), partnersSecret],
    calendarPreferences: { me: { plan: preference }, partner: { plan: preference, secret: preference } },
    calendarNotices: { plan: 1, 'me:plan': 1, 'partner:plan': 1, 'partner:secret': 1 },
  });
  expect(run(state, { type: 'EVENT_DELETE', id: 'plan' })).toMatchObject({
    sharedEvents: [partnersSecret],
    calendarPreferences: { me: {}, partner: { secret: preference } },
    calendarNotices: { 'partner:secret': 1 },
  });
  // The active person can't read `secret`, so its id alone must not let them delete it, preview it
  // or set a reminder for it. `enabled` matters just for the last of the three types.
  for (const type of ['EVENT_DELETE', 'EVENT_PREVIEW', 'CALENDAR_REMINDER']) {
    expect(run(state, { type, id: 'secret', enabled: true })).toBe(state);
  }
});

test('who deletes a birthday deletes all that they can read of it, and nothing else', () => {
  const birthday = { kind: 'occasion', profileKey: 'birthday:partner' } as const;
  // Two entries for one birthday: the partner's own, which is private, and the one that "me" has
  // noted.
  const own = plan({ ...birthday, id: 'own', visibility: 'private', owner: 'partner' });
  const guess = plan({ ...birthday, id: 'guess', owner: 'me' });
  const preference: ReminderPreference = { enabled: true, from: 0 };
  const left = (activePerson: 'me' | 'partner', id: string) => {
    const { sharedEvents, calendarPreferences } = run(
      pairState({
        activePerson,
        sharedEvents: [own, guess],
        calendarPreferences: { me: { guess: preference }, partner: { own: preference } },
      }),
      { type: 'EVENT_DELETE', id },
    );
    return [sharedEvents, calendarPreferences];
  };
  // "me" can't read `own`, so it survives together with its preference. The partner can read both,
  // so deleting one removes the two of them, and the birthday does not reappear through the other
  // entry.
  expect(left('me', 'guess')).toEqual([[own], { me: {}, partner: { own: preference } }]);
  expect(left('partner', 'own')).toEqual([[], { me: {}, partner: {} }]);
});

describe('a reminder', () => {
  const stored: ReminderPreference = { enabled: true, time: '08:00', from: 5 };
  const state = pairState({
    sharedEvents: [plan()],
    calendarPreferences: { me: { plan: stored }, partner: {} },
  });
  const set = (fields: object) => ({ type: 'CALENDAR_REMINDER', id: 'plan', enabled: true, ...fields });

  // A time that is left out keeps the stored one, whereas an empty time removes it, so that the
  // time of the entry applies. A lead takes the place of a fixed time, even if both are given. A
  // real change sets `from` to `now`, but the same values again, or invalid ones, leave it at 5.
  test.each([
    [
      'keeps its time when it is turned off',
      { enabled: false },
      { enabled: false, time: '08:00', from: now },
    ],
    ['comes ahead', { time: '09:00', leadMinutes: 60 }, { enabled: true, leadMinutes: 60, from: now }],
    ['comes at the time of the entry', { time: '' }, { enabled: true, from: now }],
    ['stays as it is', { time: '08:00' }, stored],
    ['never comes at an impossible time', { time: '8:00' }, stored],
    ['never comes more than a week ahead', { leadMinutes: 10_081 }, stored],
    ['is on or off', { enabled: 'yes' }, stored],
  ])('%s', (_, fields, expected) => {
    expect(run(state, set(fields)).calendarPreferences.me.plan).toEqual(expected);
  });
});

describe('reminders that are due', () => {
  // 18:00 is one hour before the plans at 19:00, so the reminders with a lead of 60 minutes and
  // the one with the fixed time 18:00 fall due together.
  const due = Date.UTC(2026, 2, 10, 18);
  const tick = (time: number) => ({ type: 'CALENDAR_TICK', now: time });
  const hourAhead = { enabled: true, leadMinutes: 60, from: 0 };
  const state = pairState({
    sharedEvents: [
      plan(),
      plan({ id: 'occasion', kind: 'occasion' }),
      plan({ id: 'mine', visibility: 'private', owner: 'me' }),
      plan({ id: 'gone', activity: { kind: 'checkin', id: 'c1' } }),
      plan({ id: 'at once', activity: { kind: 'date', id: 'd' } }),
      partnersSecret,
    ],
    calendarPreferences: {
      me: {
        plan: hourAhead,
        occasion: hourAhead,
        mine: hourAhead,
        gone: hourAhead,
        'at once': { enabled: true, time: '18:00', from: 0 },
        secret: hourAhead,
      },
      partner: {},
    },
  });

  test('come once each, and into the dialogue only for plans of both', () => {
    expect(run(state, tick(due - 1))).toBe(state);
    const reminded = run(state, tick(due));
    // `scheduledFor` is the moment that the reminder is about: 19:00 for the plan with a lead, but
    // 18:00 itself for a fixed time. The occasion and the private plan get a notice without a
    // message, and the check-in and the partner's secret get neither.
    expect(reminded.messages).toMatchObject([
      { id: `calendar:me:plan:${due}`, text: 'Запланировано: «Кино».', scheduledFor: due + HOUR },
      { id: `calendar:me:at once:${due}`, time: '18:00', notificationFor: 'me', scheduledFor: due },
    ]);
    expect(reminded.calendarNotices).toEqual({
      'me:plan': due,
      'me:occasion': due,
      'me:mine': due,
      'me:at once': due,
    });
    // The notices stop a second reminder, both at the same moment and a day later.
    expect(run(reminded, tick(due), tick(due + DAY))).toBe(reminded);
    expect(run(state, { type: 'CALENDAR_TICK', now: undefined })).toBe(state);
  });

  test('that wait for the morning are still for the hour from which they count', () => {
    // Without a time the plan counts from 10:00, and six hours ahead of that is 04:00. The
    // reminder comes with the tick at 08:00, yet `scheduledFor` has to remain 10:00.
    const [day, morning] = [plan({ time: undefined }), Date.UTC(2026, 2, 10, 8)];
    const preferences = { me: { plan: { ...hourAhead, leadMinutes: 360 } }, partner: {} };
    const { messages } = run(
      pairState({ sharedEvents: [day], calendarPreferences: preferences }),
      tick(morning),
    );
    expect(messages).toMatchObject([{ scheduledFor: Date.UTC(2026, 2, 10, 10) }]);
  });

  test.each([
    ['on time within an hour', HOUR, /^Ваше время/],
    ['late after it', HOUR + 1, /^План ждёт вас/],
    ['late for a week', 7 * DAY, /^План ждёт вас/],
  ])('are %s', (_, delay, text) => {
    // The second message belongs to `at once`, whose moment is `due` itself, so `delay` is exactly
    // how late it comes. A full hour is still on time, and a full week still gets a message.
    expect(run(state, tick(due + delay)).messages[1]?.text).toMatch(text);
  });

  test('do not come after a week, nor when they fell due while they were off', () => {
    expect(run(state, tick(due + 7 * DAY + 1))).toBe(state);
    // `turn` brings no time of its own, so the clock is set to one millisecond after `due`. The
    // reminders fell due before they were switched on again, and the tick at `due + 2` must not
    // make up for them. Switching on what is already on changes nothing either.
    jest.spyOn(Date, 'now').mockReturnValue(due + 1);
    const turn = (enabled: boolean) => ({ type: 'CALENDAR_REMINDERS', enabled });
    const back = run(state, turn(false), turn(true));
    expect(run(back, turn(true), tick(due + 2))).toBe(back);
    jest.restoreAllMocks();
  });
});

test('a preview shows in the dialogue how a reminder will read, once however often it is replayed', () => {
  const preview = { type: 'EVENT_PREVIEW', id: 'plan' };
  // The id contains the time of the action, so a replay at the same `now` meets its own message,
  // while a preview one millisecond later is a new one.
  const { messages } = run(pairState({ sharedEvents: [plan()] }), preview, preview, {
    ...preview,
    now: now + 1,
  });
  expect(messages.map(({ id }) => id)).toEqual([
    `calendar-preview:plan:${now}`,
    `calendar-preview:plan:${now + 1}`,
  ]);
  expect(messages[0]).toMatchObject({ reminderPreview: true, notificationFor: 'me' });
});

test('thousands of reminders that are due at once take no longer for each than a few', () => {
  const after = (count: number) => {
    // Evening plans of the day before are 17 hours late at `now`, well within the week, so each of
    // them yields a notice and a message.
    const sharedEvents = Array.from({ length: count }, (_, id) =>
      plan({ id: `${id}`, isoDate: '2026-02-28' }),
    );
    const preferences = Object.fromEntries(sharedEvents.map(({ id }) => [id, { enabled: true, from: 0 }]));
    const state = pairState({ sharedEvents, calendarPreferences: { me: preferences, partner: {} } });
    const begin = performance.now();
    const { calendarNotices, messages } = run(state, { type: 'CALENDAR_TICK', now });
    expect([Object.keys(calendarNotices).length, messages.length]).toEqual([count, count]);
    return performance.now() - begin;
  };
  // This run warms up the code, so that compiling does not distort the measurements.
  after(1000);
  // Ten times as many entries may take up to 40 times as long. Work that grows with the square of
  // the count would take about 100 times as long. The floor of 50 ms allows at least two seconds,
  // so a very quick small run does not make the limit too tight.
  expect(after(10_000)).toBeLessThan(40 * Math.max(50, after(1000)));
});
