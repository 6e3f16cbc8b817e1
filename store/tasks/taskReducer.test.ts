/*
 * Sends task actions through the root reducer and checks the pair state that comes out, from
 * handing out a day's task to answers, messages, wishes and rewards. Most cases start from
 * `withTask`, which puts an unanswered task on the fixed day, and `run` applies the actions one
 * after another at the fixed time. Refused actions are checked with `toBe`: the reducer has to
 * return the very same object, not an equal copy. The last case reads stored tasks back without
 * the reducer.
 */
import { taskForDay } from '@/domain/activities/dailyTasks';
import { withTimeZone } from '@/domain/base/localTime';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/rootReducer';
import { pairState } from '@/store/testing/pairState';
import { restoreDailyTasks } from './restoreTasks';
import { taskRewardAvailable } from './taskReducer';

const day = '2026-02-14';
const now = Date.UTC(2026, 1, 14, 10);
/**
 * `now` comes before the action's own fields, so an action with its own `now` overrides it, as the
 * late answer and the ticks do. The time zone is fixed because the day and the hour of ten depend
 * on it.
 */
const run = (state: PairState, ...actions: object[]) =>
  withTimeZone('UTC', () =>
    actions.reduce(
      (current: PairState, action) => reducer(current, { now, ...action } as StoreAction),
      state,
    ),
  );

const withTask = (taskId: string, fields: Partial<PairState> = {}) =>
  pairState({
    dailyTasks: { [day]: { day, taskId, createdAt: 1, completedBy: [], answers: {} } },
    ...fields,
  });
const complete = (fields: object) => ({ type: 'TASK_COMPLETE', day, ...fields });
const completedBy = (state: PairState) => state.dailyTasks[day]?.completedBy;
const rubies = { rewardCounts: { [RUBY_VERSION]: 1 } };

describe('a day gets its task', () => {
  const tick = (time?: number) => ({ type: 'DAILY_TASK_TICK', now: time });
  const state = pairState({ reminders: { dailyTasks: true } });

  test('from ten in the morning, or all day with rubies, unless nobody wants to be reminded', () => {
    // One millisecond before ten nothing is given out; at ten exactly the task is there.
    expect(run(state, tick(now - 1))).toBe(state);
    expect(run(state, tick(now)).dailyTasks).toEqual({
      [day]: { day, taskId: taskForDay(day)?.id, createdAt: now, completedBy: [], answers: {} },
    });
    // Three hours east it is the next day already.
    const east: PairState = { ...state, rewardCounts: { [RUBY_VERSION]: 1, 'ruby:offset': 180 } };
    // 21:00 UTC plus 180 minutes is midnight, the first moment of the 14th. A pair with rubies
    // gets the task then, without waiting for ten.
    expect(Object.keys(run(east, tick(Date.UTC(2026, 1, 13, 21))).dailyTasks)).toEqual([day]);
    const off = pairState({ reminders: { dailyTasks: false }, ...rubies });
    expect(run(off, tick(now))).toBe(off);
  });

  test('only on that day, and keeps it', () => {
    const ensure = (of?: string) => ({ type: 'TASK_ENSURE', day: of });
    // The day before, the day after and a missing day all differ from the current day, so none of
    // them starts a task.
    expect(run(state, ensure('2026-02-13'), ensure('2026-02-15'), ensure())).toBe(state);
    const given = withTask('notice');
    expect(run(given, ensure(day))).toBe(given);
  });
});

test('both answer a written task, in one message', () => {
  const state = withTask('notice');
  // Trimmed, ' да ' has two characters, one fewer than `SHORTEST_ANSWER`. A number counts as no
  // text, and a game id can't stand in for a written answer.
  expect(
    run(state, complete({ answer: ' да ' }), complete({ answer: 5 }), complete({ gameId: 'notice' })),
  ).toBe(state);
  const first = run(state, complete({ answer: ' Ты поёшь ' }));
  expect(first.dailyTasks[day]).toMatchObject({ completedBy: ['me'], answers: { me: 'Ты поёшь' } });
  expect(first.messages).toMatchObject([
    { text: 'Аня: ответ на задание сохранён. Теперь твой ответ.', notificationFor: 'partner' },
  ]);
  expect(run(first, complete({ answer: 'Ещё раз' }))).toBe(first);

  // Switching `activePerson` plays the partner's part. Both announcements share the key
  // `daily-answer:` plus the day, so the second replaces the first and the list still has one
  // message.
  const both = run({ ...first, activePerson: 'partner' }, complete({ answer: 'Ты смеёшься' }));
  expect(both.messages).toMatchObject([
    {
      id: `daily-answer:${day}`,
      text: 'Оба ответили на задание — открыть ответы.',
      targetId: `daily:${day}`,
      systemEvent: { kind: 'result', status: 'completed' },
    },
  ]);
  // Exactly 24 hours later it is the 15th, and the task of the 14th can no longer be done.
  const late = { ...complete({ answer: 'Ты поёшь' }), now: now + 86_400_000 };
  expect(run(state, late)).toBe(state);
});

test('what a person wants goes on the list of wishes, without another reward', () => {
  const { wishes, pointHistory } = run(withTask('want'), complete({ answer: 'На море' }));
  expect(wishes).toMatchObject([{ id: `task-wish:${day}:me`, title: 'На море', category: 'Места' }]);
  // The wish is saved through `reduceWish` with its reward switched off, so the single entry is
  // the one for the task.
  expect(pointHistory.map(({ label }) => label)).toEqual(['Задание дня · В расписании будет «хочу»']);
});

test('a task that is played takes its own game, and a series all of its questions', () => {
  const state = withTask('choice');
  // A game that isn't among the task's materials is refused, even if a good answer comes with it.
  expect(run(state, complete({ gameId: 'quiz', answer: 'Ответ' }))).toBe(state);
  expect(completedBy(run(state, complete({ gameId: 'match' })))).toEqual(['me']);

  const materials = ['content-daily-wants-16', 'content-daily-wants-07'];
  const answered = materials.map(
    (gameId): ScenarioSession => ({
      id: gameId,
      gameId,
      title: '',
      createdAt: now,
      cards: [{ id: 'card', prompt: '?' }],
      index: 0,
      answers: { card: { me: 'Да' } },
      taskDay: day,
    }),
  );
  const series = (scenarioSessions: ScenarioSession[]) =>
    completedBy(
      run(
        withTask('daily-series:daily-wants-series-now', { scenarioSessions }),
        complete({ gameId: materials[0] }),
      ),
    );
  // The game id belongs to the series, but only one of its two materials has been answered, so the
  // task stays open.
  expect(series(answered.slice(0, 1))).toEqual([]);
  expect(series(answered)).toEqual(['me']);
});

test('pays rubies in two parts, or points to each', () => {
  const paid = (state: PairState) => {
    const first = run(state, complete({ answer: 'Ты поёшь' }));
    const both = run({ ...first, activePerson: 'partner' }, complete({ answer: 'Ты смеёшься' }));
    return both.pointHistory.map(({ person, amount }) => `${person} ${amount}`);
  };
  // The newest entry comes first: 2 rubies for the first answer, then 8 for the one that completes
  // the pair. With points each person gets the full 10.
  expect(paid(withTask('notice', rubies))).toEqual(['partner 8', 'me 2']);
  expect(paid(withTask('notice'))).toEqual(['partner 10', 'me 10']);

  // A count above zero under this key means that the person has been paid for the day. Their
  // answer is still accepted, but adds no points.
  const already = withTask('notice', { rewardCounts: { [`me:${day}:daily-task`]: 1 } });
  expect(paid(already)).toEqual(['partner 10']);
  expect([taskRewardAvailable(already, day), taskRewardAvailable(already, day, 'partner')]).toEqual([
    false,
    true,
  ]);
});

test('stored tasks are kept as far as they are sound', () => {
  const task = { day, taskId: 'notice', createdAt: 1, completedBy: ['me'], answers: { me: 'Да' } };
  const broken = { taskId: 'want', completedBy: ['me', 'me', 7], answers: { me: 5, partner: 'Да' } };
  // The day is taken from the key, so `broken` needs none of its own. 'someday' is no valid date
  // and null is no record, so both are left out.
  expect(restoreDailyTasks({ [day]: task, '2026-02-13': broken, someday: task, '2026-02-12': null })).toEqual(
    {
      [day]: task,
      '2026-02-13': {
        day: '2026-02-13',
        taskId: 'want',
        createdAt: 0,
        completedBy: ['me'],
        answers: { partner: 'Да' },
      },
    },
  );
  expect(restoreDailyTasks([task])).toEqual({});
});
