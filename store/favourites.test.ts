/*
 * Checks how favourites, seen suggestions and the choice about adult content change in the state,
 * and what survives when stored data is damaged. Actions run one after another from
 * `initialState`, which already has `date-1` as a saved and favourite date. Where an action must
 * change nothing, `toBe` demands the very same state object, not merely an equal one.
 */
import type { PairState } from '@/domain/records/pairState';
import {
  activityRecentLimit,
  isActivityFavorite,
  recordSparkView,
  restoreActivityFavorites,
  restoreActivitySpark,
} from './favourites';
import { initialState } from './initialState';
import { run } from './testing/run';

const toggle = (kind: string, id: string) => ({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind, id } });
const date = (id: string) => ({ kind: 'date', id }) as const;

describe('favourites', () => {
  test('saved dates and favourite dates are the same', () => {
    const more = run(initialState, toggle('game', 'quiz'), toggle('date', 'date-2'));
    expect(more.savedDates).toEqual(['date-1', 'date-2']);
    // The date that was there from the start has no `by`; what an action adds names the person.
    expect(more.favoriteActivities).toEqual([
      date('date-1'),
      { kind: 'game', id: 'quiz', by: 'me' },
      { ...date('date-2'), by: 'me' },
    ]);
    expect(isActivityFavorite(more, date('date-2'))).toBe(true);

    // Either action can take a date away: `date-2` was added as a favourite and leaves through
    // `DATE_SAVE`. Both lists have to follow.
    const back = run(
      more,
      toggle('date', 'date-1'),
      { type: 'DATE_SAVE', id: 'date-2' },
      toggle('game', 'quiz'),
    );
    expect([back.savedDates, back.favoriteActivities]).toEqual([[], []]);
    const again = run(back, { type: 'DATE_SAVE', id: 'date-1' });
    expect([again.savedDates, again.favoriteActivities]).toEqual([
      ['date-1'],
      [{ ...date('date-1'), by: 'me' }],
    ]);
  });

  // A kind that can't be a favourite, a blank id and a missing item.
  test.each([toggle('checkin', 'c1'), toggle('game', ' '), { type: 'ACTIVITY_FAVORITE_TOGGLE' }])(
    '%j changes nothing',
    (action) => {
      expect(run(initialState, action)).toBe(initialState);
    },
  );

  test('restoring drops what is broken, double, or no saved date', () => {
    const stored = [
      date('date-9'),
      { kind: 'game', id: 'quiz' },
      { kind: 'game', id: 'quiz' },
      null,
      { id: 'x' },
    ];
    // `date-1` isn't among the stored favourites. It comes from the saved dates, once, although it
    // is listed there twice.
    expect(restoreActivityFavorites(stored, ['date-1', 'date-1'])).toEqual([
      { kind: 'game', id: 'quiz' },
      date('date-1'),
    ]);
    expect(restoreActivityFavorites(undefined, ['date-1'])).toEqual([date('date-1')]);
  });
});

describe('suggestions seen', () => {
  const seen = (state: PairState) => state.activitySpark.recent.me.map(({ key, at }) => `${key} ${at}`);
  const see = (key: string, now: number, person = 'me') => ({ type: 'SPARK_SEEN', person, key, now });

  test('are kept once each, the latest last', () => {
    // Seeing `game:a` again moves it to the end with its new time, 3.
    const state = run(initialState, see('game:a', 1), see('task:b', 2), see('game:a', 3));
    expect(seen(state)).toEqual(['task:b 2', 'game:a 3']);
    // A repeat of the latest entry, a date, and a view recorded for the partner all leave the
    // state as it is.
    expect(run(state, see('game:a', 3), see('date:c', 4), see('game:d', 5, 'partner'))).toBe(state);

    let full = state;
    for (let index = 0; index < activityRecentLimit; index += 1) {
      full = recordSparkView(full, 'me', `question:${index}`, index);
    }
    // Two entries were there before the loop added `activityRecentLimit` more. So exactly those
    // two must drop out, which makes `question:0` the first.
    expect(seen(full)).toHaveLength(activityRecentLimit);
    expect(seen(full)[0]).toBe('question:0 0');
    expect(restoreActivitySpark(full.activitySpark)).toEqual(full.activitySpark);
  });

  test('are restored without what is broken', () => {
    const keep = { key: 'game:a', at: 5 };
    // Of the two entries for `game:a` the later one, at 5, stays. The date, the negative time and
    // the bare number go.
    const recent = [{ key: 'game:a', at: 1 }, { key: 'date:b', at: 1 }, { key: 'task:c', at: -1 }, keep, 7];
    // The key has 5 + 496 = 501 characters, which must be too long to be restored.
    const long = { key: `game:${'a'.repeat(496)}`, at: 1 };
    // The unknown answer "maybe" falls back to "ask", and the missing list of the partner becomes
    // an empty one.
    expect(
      restoreActivitySpark({ adult: { me: 'blocked', partner: 'maybe' }, recent: { me: [...recent, long] } }),
    ).toEqual({ adult: { me: 'blocked', partner: 'ask' }, recent: { me: [keep], partner: [] } });
  });
});

test('adult content is chosen by the person, and not by minors', () => {
  const choose = (choice: string, person = 'me') => ({ type: 'SPARK_ADULT', person, choice });
  const adultOf = (state: PairState) => state.activitySpark.adult.me;

  const allowed = run(initialState, choose('allowed'));
  expect(adultOf(allowed)).toBe('allowed');
  expect(adultOf(run(allowed, choose('blocked')))).toBe('blocked');
  // Nothing is shown to a person who hasn't been asked, so there is nothing to block.
  expect(run(initialState, choose('blocked'))).toBe(initialState);
  // A choice made in the partner's name doesn't count.
  expect(run(initialState, choose('allowed', 'partner'))).toBe(initialState);
  // Differs from the start only in the ages, so the refusal of a choice that worked above is due
  // to them.
  const minor: PairState = { ...initialState, profileAges: { me: 'minor' } };
  expect(run(minor, choose('allowed'))).toBe(minor);
});
