import { withTimeZone } from '@/domain/base/localTime';
import type { PairState, Person } from '@/domain/records/pairState';
import { rubyOffset } from '@/domain/rewards/rubies';
import { seededRandom } from '@/store/games/seededRandom';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { pairActivitySeries } from './activitySeries';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const first = Date.UTC(2027, 0, 1);
const offsets = { 'Asia/Vladivostok': 600, 'Europe/Samara': 240, 'Europe/Moscow': 180 };
type Zone = keyof typeof offsets;

/** Each day both open the application between these hours where they are, and one of them writes or both. */
function live(days: (Record<Person, Zone> | null)[], [from, to]: readonly [number, number], seed: number) {
  const draw = seededRandom(`${seed}`);
  let state: PairState = { ...pairState({ calendarStartedAt: first }), rewardCounts: {}, pointHistory: [] };
  const paid: Record<Person, number[]> = { me: [], partner: [] };
  const series: number[] = [];
  days.forEach((zones, day) => {
    if (!zones) return;
    const quiet = Math.floor(draw() * 4);
    const writing = (['me', 'partner'] as const)
      .map((person) => {
        const offset = offsets[zones[person]];
        return {
          person,
          offset,
          at: first + day * DAY + (from + draw() * (to - from)) * HOUR - offset * 60_000,
        };
      })
      .sort((a, b) => a.at - b.at);
    for (const [index, { person, offset, at }] of writing.entries()) {
      const id = `${day}-${person}`;
      withTimeZone(zones[person], () => {
        const before = { ...state, activePerson: person };
        const opened = reducer(before, { type: 'RUBY_VISIT', utcOffsetMinutes: offset, now: at });
        state = opened;
        if (index === quiet) return;
        const message = { id, from: person, text: 'Спишь?', time: '21:00', createdAt: at };
        state = reducer(opened, { type: 'MESSAGE', message, now: at });
        const rubies = state.pointHistory.filter(({ label }) => label === 'Первое сообщение за день');
        paid[person].push(
          rubies.length - paid.me.concat(paid.partner).reduce((sum, count) => sum + count, 0),
        );
      });
    }
    series.push(pairActivitySeries(state, writing[1]?.at).count);
  });
  return { state, paid, series };
}

const evenings = (count: number, me: Zone, partner = me) => Array(count).fill({ me, partner });
const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1);

test.each([
  [{ from: 'Asia/Vladivostok', to: ['Europe/Moscow'], offset: 180 }, [21, 24]],
  [{ from: 'Europe/Moscow', to: ['Asia/Vladivostok'], offset: 600 }, [6, 9]],
  [{ from: 'Europe/Moscow', to: ['Asia/Vladivostok'], offset: 600 }, [21, 24]],
  [{ from: 'Asia/Vladivostok', to: ['Europe/Moscow', 'Europe/Samara'], offset: 240 }, [20, 23]],
] as const)(
  'after the move %j no day of the series is lost, and none is paid twice',
  ({ from, to, offset }, hours) => {
    for (let seed = 1; seed < 4; seed += 1) {
      const { state, paid, series } = live(
        [...evenings(20, from), ...evenings(40, to[0], to[1])],
        hours,
        seed,
      );
      expect(series).toEqual(upTo(60));
      expect(rubyOffset(state)).toBe(offset);
      for (const counts of Object.values(paid)) {
        expect(Math.max(...counts)).toBe(1);
        // While the old clock still holds, its midnight may fall between two evenings as they are now.
        expect(counts.filter((count) => count === 0).length).toBeLessThanOrEqual(2);
      }
    }
  },
);

test('after a flight west the series is whole before both have opened Kerno there', () => {
  const { state } = live(evenings(5, 'Asia/Vladivostok'), [21, 24], 1);
  // In Moscow it is the next evening, and in Vladivostok already the second morning.
  const now = first + 5 * DAY + 23.5 * HOUR - offsets['Europe/Moscow'] * 60_000;
  const arrived = withTimeZone('Europe/Moscow', () =>
    reducer({ ...state, activePerson: 'me' }, { type: 'RUBY_VISIT', utcOffsetMinutes: 180, now }),
  );
  expect(pairActivitySeries(arrived, now)).toMatchObject({ count: 5, broken: false, todayDone: false });
  const message = { id: 'm', from: 'me', text: 'Долетели', time: '23:30', createdAt: now } as const;
  const written = reducer(arrived, { type: 'MESSAGE', message, now });
  expect(pairActivitySeries(written, now)).toMatchObject({ count: 6, todayDone: true });
  // The other one has stayed at home, where a day was missed.
  const later = now + 18 * HOUR;
  const atHome = { ...written, activePerson: 'partner' } as const;
  const seen = reducer(atHome, { type: 'RUBY_VISIT', utcOffsetMinutes: 600, now: later });
  expect(pairActivitySeries(seen, later).count).toBe(1);
});

test('no day is lost when one flies east a day ahead of the other', () => {
  const [home, away] = ['Europe/Moscow', 'Asia/Vladivostok'] as const;
  const days = [...evenings(5, home), { me: home, partner: away }, ...evenings(5, away)];
  for (let seed = 1; seed < 9; seed += 1) expect(live(days, [23, 24], seed).series).toEqual(upTo(11));
});

test('a day that was missed stays missed, on a journey as well', () => {
  const [home, away] = ['Asia/Vladivostok', 'Europe/Samara'] as const;
  for (const hours of [
    [0, 3],
    [6.1, 9],
    [21, 24],
  ] as const) {
    for (let missed = 4; missed < 14; missed += 1) {
      const days = [...evenings(6, home), ...evenings(4, away), ...evenings(6, home)];
      days[missed] = null;
      expect(live(days, hours, missed).series).toEqual([...upTo(missed), ...upTo(days.length - missed - 1)]);
    }
  }
});

test('on a short trip, and where one has stayed, the rubies go by the clock at home', () => {
  const [home, away] = ['Asia/Vladivostok', 'Europe/Moscow'] as const;
  const trip = live([...evenings(5, home), ...evenings(2, away), ...evenings(5, home)], [21, 24], 1);
  expect(trip.series).toEqual(upTo(12));
  expect(rubyOffset(trip.state)).toBe(offsets[home]);
  expect(rubyOffset(live(evenings(20, home, away), [12, 14], 1).state)).toBe(offsets[home]);
});

test('a phone that says its owner moved in 1970 keeps nobody counting the days since', () => {
  const now = first + 10 * DAY;
  const home = reducer(pairState(), { type: 'RUBY_VISIT', utcOffsetMinutes: 180, now: first });
  const moved = reducer(home, { type: 'RUBY_VISIT', utcOffsetMinutes: -300, now: 1 });
  pairActivitySeries(moved, now);
  const days = jest.spyOn(Date.prototype, 'getUTCFullYear');
  pairActivitySeries(moved, now);
  expect(days.mock.calls.length).toBeLessThan(200);
  days.mockRestore();
});
