/*
 * Checks the series of days on which a pair did something together. The days are kept as keys in
 * `rewardCounts`, and `recordPairActivity` adds one by looking at an action and the states before
 * and after it. The tests first count series from given days, then try which actions make a day
 * count, and at last look up days from before there was a series. All times are relative to one
 * noon on the clock of the pair.
 */
import { skippedAnswer } from '@/domain/activities/answers';
import { withTimeZone } from '@/domain/base/localTime';
import { myNuancesSessionId } from '@/domain/questionnaire/questionnaire';
import type { DateSurprise } from '@/domain/records/dates';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { TableGame, WishCardRating } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { StoreAction } from '@/store/actions';
import { newAliasGame } from '@/store/games/aliasGame';
import { initialState } from '@/store/initialState';
import {
  initialisePairActivitySeries,
  nextPairActivityDay,
  pairActivityEventTime,
  pairActivitySeries,
  recordPairActivity,
} from './activitySeries';
import { visitRubies } from './rubyAwards';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/** Noon for a pair three hours east. */
const noon = Date.UTC(2026, 2, 10, 9);

/**
 * The visit comes first because it brings the offset of 180 minutes, by which 09:00 UTC is noon
 * for the pair. The state is then marked as having its series, so earlier days are not looked up
 * again.
 */
const started = initialisePairActivitySeries(
  visitRubies({ ...initialState, messages: [], heart: { basis: 0, at: 0, seenAt: 0 } }, noon, 180),
  noon,
);

const daysIn = (state: PairState) =>
  Object.entries(state.rewardCounts).filter(([key]) => key.startsWith('pair:activity-day:'));

/**
 * Writes the days straight into the counts, without any action. The value 1 stands where a real
 * record has its time, since the series goes by the keys.
 */
const withDays = (...days: string[]): PairState => ({
  ...started,
  rewardCounts: {
    ...started.rewardCounts,
    ...Object.fromEntries(days.map((day) => [`pair:activity-day:${day}`, 1])),
  },
});

describe('the series', () => {
  // Counts back from a day in March: `days(2)` gives 10 and 9 March, and `days(1, 8)` only 8
  // March. `days(21)` runs on into February, because `Date.UTC` carries day numbers below 1 over
  // to the month before.
  const days = (count: number, last = 10) =>
    Array.from({ length: count }, (_, index) =>
      new Date(Date.UTC(2026, 2, last - index)).toISOString().slice(0, 10),
    );

  // A series that ends yesterday still stands, with today open. If the last day is the one before
  // yesterday, it is broken and the count falls to 0. Properties that a row leaves out are not
  // checked.
  test.each([
    [[], { count: 0, todayDone: false, broken: false, mascot: 'normal', label: 'Начало серии' }],
    [days(1), { count: 1, todayDone: true, mascot: 'normal', label: '1 день подряд' }],
    [days(2), { count: 2, todayDone: true, mascot: 'normal', label: '2 дня подряд' }],
    [days(1, 9), { count: 1, todayDone: false, broken: false, label: '1 день подряд' }],
    [days(1, 8), { count: 0, broken: true, mascot: 'cold', label: 'Серия прервалась' }],
    [days(7), { count: 7, mascot: 'warm', caption: 'Продолжай серию!', label: '7 дней подряд' }],
    [days(21), { count: 21, label: '21 день подряд' }],
    // Days that don't exist, or are yet to come.
    [['2026-02-30', '2026-3-10', '2026-03-12', ...days(2)], { count: 2, todayDone: true }],
  ])('of %j', (active, series) => {
    expect(pairActivitySeries(withDays(...active), noon)).toMatchObject(series);
  });

  test('has days that begin at six on the clock of the pair', () => {
    // 03:00 UTC is six o'clock at an offset of three hours. A millisecond earlier still belongs to
    // 9 March.
    const six = Date.UTC(2026, 2, 10, 3);
    expect(pairActivitySeries(started, six - 1).today).toBe('2026-03-09');
    expect(pairActivitySeries(started, six).today).toBe('2026-03-10');
    expect(nextPairActivityDay(started, six)).toBe(six + DAY);
    // This state has had no visit that brings an offset, so the zone of the device decides. In
    // Tokyo it is 18:00, and the next six o'clock is 21:00 UTC on the same date.
    withTimeZone('Asia/Tokyo', () => {
      expect(nextPairActivityDay(initialState, noon)).toBe(Date.UTC(2026, 2, 10, 21));
    });
  });
});

describe('a day counts', () => {
  const message = (fields: Partial<ChatMessage>): ChatMessage => ({
    id: 'm1',
    from: 'me',
    text: '',
    time: '12:00',
    ...fields,
  });
  // The message has to be in the later state as well as in the action, as after a real reduction.
  const send = (state: PairState, sent: ChatMessage, now = noon) =>
    recordPairActivity(
      state,
      { ...state, messages: [...state.messages, sent] },
      { type: 'MESSAGE', message: sent, now },
    );

  test('by its first message', () => {
    const first = send(started, message({ text: 'Привет' }));
    // The value is the time of the first activity of the day.
    expect(daysIn(first)).toEqual([['pair:activity-day:2026-03-10', noon]]);
    const second = send(first, message({ id: 'm2', text: 'Ты где?' }), noon + HOUR);
    // A second message on the same day must not replace the counts or the time in them.
    expect(second.rewardCounts).toBe(first.rewardCounts);
    // 18 hours after noon it is exactly six in the morning, so a new day has begun.
    expect(daysIn(send(second, message({ id: 'm3', text: 'Спишь?' }), noon + 18 * HOUR))).toHaveLength(2);
  });

  // Blank text counts only together with a picture. Neither a message from the partner nor one
  // that announces the start of an activity makes a day count here.
  test.each([
    [{ text: '  ' }, 0],
    [{ text: '  ', imageUri: 'file:1' }, 1],
    [{ text: 'Привет', from: 'partner' as const }, 0],
    [{ text: 'Играем', activityStart: true }, 0],
  ])('with a message %j: %d', (fields, count) => {
    expect(daysIn(send(started, message(fields)))).toHaveLength(count);
  });

  test('by an answer, not by a skipped question', () => {
    const session = { id: 's1', gameId: 'g1', title: '', createdAt: noon, cards: [], index: 0, answers: {} };
    const before: PairState = { ...started, scenarioSessions: [session] };
    const answer = (text: string, id = 's1') =>
      recordPairActivity(
        before,
        { ...before, scenarioSessions: [{ ...session, answers: { c1: { me: text } } }] },
        { type: 'SCENARIO_ANSWER', id, cardId: 'c1', person: 'me', answer: text, now: noon },
      );
    expect(daysIn(answer('Да'))).toHaveLength(1);
    // The id in the action fits no session in the state, yet the answer counts. Finding the
    // session by that id would lose it.
    expect(daysIn(answer('Да', 'as an older phone calls it'))).toHaveLength(1);
    expect(daysIn(answer(skippedAnswer))).toHaveLength(0);
  });

  const table: TableGame = {
    id: 't',
    gameId: 'alias',
    title: '',
    mode: 'one-device',
    owner: 'me',
    participants: ['me', 'partner'],
    status: 'playing',
    round: 0,
    revision: 0,
    createdAt: noon,
    updatedAt: noon,
    rematchBy: [],
  };
  const move = { id: 't', round: 0, revision: 0, now: noon } as const;
  const card = { cardId: 'c', by: 'me', skipped: true, at: noon } as const;
  // Only the history of the wish cards is filled in, hence the cast. The card is marked as skipped
  // in both rows that use it, so the ratings alone make the difference.
  const afterCard = (ratings: WishCardRating[]) =>
    ({ ...table, wish: { history: [{ ...card, ratings }] } }) as unknown as TableGame;
  const secretDate = { type: 'DATE_SURPRISE_CREATE', id: 'd', now: noon } as StoreAction;
  const surprise = { id: 'd' } as DateSurprise;
  // The rows give the action, what it changed in the state, and the number of days that should
  // count. A secret date counts only once it has `notifiedAt`, though the action is the same in
  // both rows.
  test.each<[string, StoreAction, Partial<PairState>, number]>([
    [
      'a word that is explained',
      { type: 'TABLE_GAME_ALIAS', ...move, move: 'start' },
      { tableGames: [{ ...table, alias: newAliasGame('t', 'me') }] },
      1,
    ],
    [
      'the questions of a card whose task is left out',
      { type: 'TABLE_GAME_WISH', ...move, move: 'finish', skip: true },
      { tableGames: [afterCard([4, 0])] },
      1,
    ],
    [
      'a card that is left out',
      { type: 'TABLE_GAME_WISH', ...move, move: 'finish', skip: true },
      { tableGames: [afterCard([null, null])] },
      0,
    ],
    ['an invitation to a secret date', secretDate, { dateSurprises: [{ ...surprise, notifiedAt: noon }] }, 1],
    ['a secret date of which nobody knows yet', secretDate, { dateSurprises: [surprise] }, 0],
  ])('or not: %s', (_, action, changes, count) => {
    const before: PairState = { ...started, tableGames: [table] };
    expect(daysIn(recordPairActivity(before, { ...before, ...changes }, action))).toHaveLength(count);
  });

  test('by a practice whose reward was paid before, and by nothing else without effect', () => {
    const practice: StoreAction = { type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict', now: noon };
    // The same state stands for before and after, so there is no change to find. A practice counts
    // nevertheless, while the mood at the end gives back the same object.
    expect(daysIn(recordPairActivity(started, started, practice))).toHaveLength(1);
    // Done on the evening before, sent today.
    expect(daysIn(recordPairActivity(started, started, practice, noon - DAY))).toEqual([
      ['pair:activity-day:2026-03-09', noon - DAY],
    ]);
    expect(recordPairActivity(started, started, { type: 'MOOD', mood: 'Норм', now: noon })).toBe(started);
  });
});

test('the days from before the series are looked up once', () => {
  // Without this mark the state looks like one from before there was a series.
  const { 'pair:activity-series:v1': _, ...rewardCounts } = started.rewardCounts;
  // Both had told this while they were alone.
  const told = { id: myNuancesSessionId('support'), answers: { support: { me: 'Чай', partner: 'Тишина' } } };
  const older: PairState = {
    ...started,
    rewardCounts,
    messages: [
      { id: 'm1', from: 'partner', text: 'Доброе утро', time: '09:00', createdAt: noon - DAY },
      { id: 'm2', from: 'system', text: 'Новое желание', time: '09:00', createdAt: noon - 2 * DAY },
    ],
    moods: { me: { value: 'Норм', at: noon - 3 * DAY }, partner: { value: 'Норм', at: noon + DAY } },
    scenarioSessions: [{ ...told, endedAt: noon } as unknown as ScenarioSession],
  };
  // Yesterday's message already counts before anything has been written to the state.
  expect(pairActivitySeries(older, noon).count).toBe(1);
  const restored = recordPairActivity(older, older, { type: 'RUBY_VISIT', utcOffsetMinutes: 180, now: noon });
  // 9 March comes from the partner's message and 7 March from the mood. The system message, the
  // mood that lies in the future and the answers about themselves add no day.
  expect(daysIn(restored).map(([key]) => key.slice(-10))).toEqual(['2026-03-09', '2026-03-07']);
  // The lookup has set the mark again, so a second one returns the same state.
  expect(initialisePairActivitySeries(restored, noon)).toBe(restored);
});

// A time counts only if it is a positive number that is not later than now. Even one millisecond
// ahead is replaced by now.
test.each([noon + 1, 0, -5, undefined, '5'])('nothing happened at %s, so it happened now', (time) => {
  expect(pairActivityEventTime(time, noon)).toBe(noon);
});
