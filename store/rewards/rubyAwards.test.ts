import { withTimeZone } from '@/domain/base/localTime';
import type { TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { initialState } from '@/store/initialState';
import { awardMoodRubies, moodRewardKey } from './moodAward';
import {
  awardDailyQuest,
  awardedSince,
  awardRubies,
  awardRubySession,
  rubySessionRewardAvailable,
  visitRubies,
} from './rubyAwards';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/** Noon in UTC. */
const noon = Date.UTC(2026, 2, 10, 12);

const beforeRubies: PairState = { ...initialState, activityPoints: 100 };
const withRubies = visitRubies(beforeRubies, noon);

/** What was paid since the pair got its rubies, newest first. */
const payments = (state: PairState) => state.pointHistory.map(({ amount, label }) => [amount, label]);
const session = (state: PairState, key: string, at = noon, category?: string) =>
  awardRubySession(state, key, key, at, category);

describe('visits', () => {
  test('the first one gives the pair its rubies and fixes its day', () => {
    const state = visitRubies(beforeRubies, noon, 13 * 60);
    expect(state.heart).toEqual({ basis: 100, at: noon, seenAt: noon });
    expect(state.rewardCounts).toEqual({
      'ruby:v1': noon,
      'ruby:offset': 780,
      'ruby:settled': Date.UTC(2026, 2, 10) / DAY,
      'ruby:entry:me:2026-03-11': 1,
      'ruby:entry:v2': 1,
      'ruby:visit:2026-03-11': 1,
    });
    expect(state.pointHistory).toEqual([]);
    expect(visitRubies(state, noon + HOUR, 13 * 60)).toBe(state);
    // Somebody is on a journey.
    expect(visitRubies(state, noon + HOUR, -60).rewardCounts['ruby:offset']).toBe(780);

    const both = visitRubies({ ...state, activePerson: 'partner' }, noon + HOUR);
    expect(both.rewardCounts).toEqual({ ...state.rewardCounts, 'ruby:entry:partner:2026-03-11': 1 });

    const later = visitRubies(both, noon + 5 * DAY);
    expect(later.rewardCounts['ruby:settled']).toBe(Date.UTC(2026, 2, 15) / DAY);
    expect(visitRubies(later, noon + 2 * DAY).rewardCounts['ruby:settled']).toBe(Date.UTC(2026, 2, 15) / DAY);
  });

  test.each([
    [0, 0],
    [Number.NaN, 0],
    [noon, 841],
    [noon, 1.5],
  ])('one at %d with the offset %d is none', (at, offset) => {
    expect(visitRubies(beforeRubies, at, offset)).toBe(beforeRubies);
  });
});

test('an award is paid once, and only to pairs with rubies', () => {
  const paid = awardRubies(withRubies, 'key', 3, 'Награда', noon);
  expect(paid.activityPoints).toBe(103);
  expect(awardRubies(paid, 'key', 3, 'Награда', noon + DAY)).toBe(paid);
  expect(awardRubies(withRubies, 'key', 0, 'Награда', noon)).toBe(withRubies);
  expect(awardRubies(beforeRubies, 'key', 3, 'Награда', noon)).toBe(beforeRubies);
});

describe('sessions', () => {
  test('of each type one a day is paid', () => {
    const keys = [
      'date:1',
      'date:2',
      'guess:1',
      'table:1:1',
      'practice:calm',
      'scenario:1',
      'legacy:me:game:quiz:1',
      'legacy:me:game:draw:1',
    ];
    const state = keys.reduce((current, key) => session(current, key), withRubies);
    expect(payments(state).reverse()).toEqual([
      [5, 'date:1'],
      [5, 'guess:1'],
      [5, 'practice:calm'],
      [5, 'scenario:1'],
    ]);
    expect(rubySessionRewardAvailable(state, 'date:3', noon)).toBe(false);
    expect(rubySessionRewardAvailable(state, 'date:3', noon + DAY)).toBe(true);

    const nextDay = session(session(state, 'date:2', noon + DAY), 'date:3', noon + DAY);
    expect(awardedSince(state.pointHistory, nextDay.pointHistory)).toEqual({ me: 5, partner: 0 });
    expect(payments(nextDay)[0]).toEqual([5, 'date:3']);
  });

  test('count for the limit also when they were paid before there was one', () => {
    const dateSessions = [
      { id: '1', materialId: '', title: '', startedBy: 'me' as const, createdAt: noon, endedAt: noon - HOUR },
    ];
    const older = {
      ...withRubies,
      dateSessions,
      rewardCounts: { ...withRubies.rewardCounts, 'ruby:session:date:1': 1 },
    };
    expect(payments(session(older, 'date:2'))).toEqual([]);
    expect(payments(session(older, 'guess:1'))).toEqual([[5, 'guess:1']]);
    expect(payments(session(older, 'date:2', noon + DAY))).toEqual([[5, 'date:2']]);

    const ticHistory = [{ round: 0, at: noon - HOUR }];
    const played = {
      ...withRubies,
      tableGames: [{ id: 't', status: 'playing', updatedAt: noon, ticHistory }] as unknown as TableGame[],
      rewardCounts: { ...withRubies.rewardCounts, 'ruby:session:table:t:0': 1 },
    };
    expect(payments(session(played, 'guess:1'))).toEqual([]);
  });

  test('of three categories in one day earn a bonus', () => {
    const two = session(session(withRubies, 'date:1', noon, 'dates'), 'date:2', noon, 'dates');
    const unknown = session(session(two, 'table:1', noon, 'games'), 'practice:1', noon, 'knitting');
    expect(payments(unknown)).toHaveLength(3);
    const three = session(unknown, 'scenario:1', noon, 'scenarios');
    expect(payments(three).slice(0, 2)).toEqual([
      [5, 'Разнообразие вдвоём'],
      [5, 'scenario:1'],
    ]);
    expect(payments(session(three, 'guess:1', noon, 'attention'))).toHaveLength(5);
  });
});

test('the task of the day pays a part for the first and the rest when both have done it', () => {
  const day = '2026-03-10';
  const done = (state: PairState, completedBy: ('me' | 'partner')[]): PairState => ({
    ...state,
    dailyTasks: { [day]: { day, taskId: 'task', createdAt: noon, completedBy, answers: {} } },
  });
  expect(awardDailyQuest(done(withRubies, []), day, noon).pointHistory).toEqual([]);

  const one = awardDailyQuest(done(withRubies, ['partner']), day, noon, 'Обнять');
  const both = awardDailyQuest(done(one, ['partner', 'me']), day, noon + HOUR, 'Обнять');
  expect(payments(both)).toEqual([
    [8, 'Шаг к близости · выполнено вдвоём · Обнять'],
    [2, 'Шаг к близости · первая часть · Обнять'],
  ]);
  expect(awardDailyQuest(both, day, noon + HOUR)).toBe(both);

  const paidInPoints = done(withRubies, ['me', 'partner']);
  paidInPoints.rewardCounts = { ...paidInPoints.rewardCounts, [`me:${day}:daily-task`]: 1 };
  expect(awardDailyQuest(paidInPoints, day, noon).pointHistory).toEqual([]);
});

test('a mood earns more from the fourth day in a row', () =>
  withTimeZone('UTC', () => {
    const amounts: number[] = [];
    let state = withRubies;
    for (const day of [0, 1, 2, 3, 4, 6]) {
      const next = awardMoodRubies(state, noon + day * DAY);
      amounts.push(next.activityPoints - state.activityPoints);
      // Until six in the morning it is still the same day.
      expect(awardMoodRubies(next, noon + day * DAY + 12 * HOUR)).toBe(next);
      state = next;
    }
    expect(amounts).toEqual([1, 1, 1, 2, 2, 1]);
    expect(state.rewardCounts[moodRewardKey('me', '2026-03-14')]).toBe(4);
    const partners = awardMoodRubies({ ...state, activePerson: 'partner' }, noon + 4 * DAY);
    expect(partners.activityPoints - state.activityPoints).toBe(1);
    expect(awardMoodRubies(beforeRubies, noon)).toBe(beforeRubies);
  }));
