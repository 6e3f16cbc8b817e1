/*
 * Feeds `hydrate` stored states that are old, damaged or complete, and checks what it makes of
 * each beside the current state. The clock is frozen at `now`, because a restored heart is
 * expected to carry that time in `seenAt`.
 */
import { hydrate } from './hydrate';
import { livedInState } from './testing/livedInState';
import { pairState } from './testing/pairState';

/**
 * Months count from 0, so this is noon on 10 May, the day used as a key in `dailyTasks` below.
 */
const now = new Date(2026, 4, 10, 12).getTime();
beforeAll(() => {
  jest.useFakeTimers({ now });
});
afterAll(() => {
  jest.useRealTimers();
});

const current = pairState();

test('the balance of every version', () => {
  const heart = { basis: 20, at: now, seenAt: now - 5 };
  const rewardCounts = { 'ruby:v1': 1 };
  const balance = (stored: object) => {
    const { activityPoints, heart: restored } = hydrate(current, stored);
    return [activityPoints, restored.basis];
  };
  // Without a version the points of both are added up: 10 + 5. Where `activityPoints` is stored,
  // as in the next case, it wins over `points`.
  expect(balance({ points: { me: 10, partner: 5 } })).toEqual([15, 15]);
  expect(balance({ schemaVersion: 4, points: { me: 10 }, activityPoints: 7 })).toEqual([7, 7]);
  // The same data under two versions: 7 takes the heart's basis from the balance, 8 keeps the
  // stored 20.
  expect(balance({ schemaVersion: 7, activityPoints: 30, heart, rewardCounts })).toEqual([30, 30]);
  expect(balance({ schemaVersion: 8, activityPoints: 30, heart, rewardCounts })).toEqual([30, 20]);
  expect(balance({ schemaVersion: 13, activityPoints: -5, heart: { basis: -5 } })).toEqual([0, 0]);
});

test('what is missing or of another kind comes from the current state, or begins anew', () => {
  const state = {
    ...current,
    notes: [{ id: 'n', title: 'Вечер', color: '', text: '' }],
    dailyTasks: { '2026-05-10': {} as never },
    chatPage: { revision: 5 } as never,
    checkinReminderAt: 5,
  };
  const stored = {
    schemaVersion: 13,
    notes: 'много',
    dailyTasks: [],
    chatPage: { revision: 9 },
    activePerson: 'somebody',
    moods: { me: { value: 'Норм', at: 5, care: 'much', need: 'talk' }, partner: { value: 'Весело', at: 5 } },
    completedGames: ['draw'],
    aliasWords: Array.from({ length: 101 }, (_, index) => `слово ${index}`),
    checkinFrequency: 'daily',
    reminders: { mood: false, date: 'yes' },
  };
  // A bad value doesn't spoil its neighbours: the mood of "me" loses only `care`, and `reminders`
  // only `date`. The list of 101 words is dropped whole, not shortened.
  expect(hydrate(state, stored)).toMatchObject({
    notes: state.notes,
    dailyTasks: {},
    chatPage: { revision: 5 },
    checkinReminderAt: undefined,
    activePerson: 'me',
    mood: null,
    moods: { me: { value: 'Норм', at: 5, need: 'talk' }, partner: null },
    completedBy: { me: ['draw'], partner: [] },
    aliasWords: [],
    checkinFrequency: 'monthly',
    reminders: { mood: false, date: true },
  });
  // With nothing stored, the current state itself comes back, not a copy.
  expect(hydrate(state, undefined)).toBe(state);
});

test('a state that the application made comes back as it was', () => {
  // Two who write at the same moment may have more words than each may save.
  const aliasWords = Array.from({ length: 60 }, (_, index) => `слово ${index}`);
  const state = { ...livedInState(now), aliasWords };
  const restored = hydrate(current, JSON.parse(JSON.stringify(state)));
  const { mood, heart, favoriteActivities } = state;
  // These three are put back from `state` to leave them out of this comparison. Below, the
  // favourites may come in any order, and the heart may differ in `seenAt` alone.
  expect({ ...restored, mood, heart, favoriteActivities }).toEqual(state);
  expect(restored.favoriteActivities).toEqual(expect.arrayContaining(favoriteActivities));
  expect(restored.heart).toEqual({ ...heart, seenAt: now });
});
