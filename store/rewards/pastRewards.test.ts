import { dailyTaskMaterialIds, taskForDay } from '@/domain/activities/dailyTasks';
import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import { rubyDay } from '@/domain/rewards/rubies';
import type { StoreAction } from '@/store/actions';
import { freshState } from '@/store/initialState';
import { reducer } from '@/store/reducer';
import { drawFrom } from '@/store/testing/chances';
import { chatMessage } from '@/store/testing/pairState';
import { actionKinds, possibleAction } from '@/store/testing/possibleActions';
import { pairActivitySeries } from './activitySeries';
import { KEPT_FOR_DAYS, withoutPastRewards } from './pastRewards';

jest.mock('./pastRewards', () => {
  const real = jest.requireActual('./pastRewards');
  return { ...real, withoutPastRewards: jest.fn(real.withoutPastRewards) };
});

const DAY = 86_400_000;
/** Just before the activity day turns, and with clocks that are a day apart from the pair's. */
const start = Date.UTC(2026, 2, 10, 16, 50);
const offset = { utcOffsetMinutes: -660 };
const onIslands = <Result>(work: () => Result) => withTimeZone('Pacific/Kiritimati', work);

const by = (state: PairState, now: number, ...actions: object[]): PairState =>
  onIslands(() =>
    actions.reduce<PairState>((next, action) => reducer(next, { now, ...action } as StoreAction), state),
  );
const person = (name: string) => ({ type: 'PERSON', person: name });
const visit = { type: 'RUBY_VISIT', ...offset };

const materials = catalogueMaterials.filter(
  ({ cards, interaction, adult, date }) => !cards && !interaction && !adult && !date,
);
const question = (id: string, place = 0) => {
  const session = { id, gameId: materials[place]?.id, title: 'Вопрос', activityKind: 'question' };
  const answer = { type: 'SCENARIO_ANSWER', id, cardId: 'q', answer: 'Чай' };
  return [
    { type: 'QUESTION_SEND', session: { ...session, cards: [{ id: 'q', prompt: 'Чай или кофе?' }] } },
    { ...answer, person: 'me' },
    person('partner'),
    { ...answer, person: 'partner' },
    person('me'),
  ];
};
const scenario = (id: string) => {
  const [send, ...answers] = question(id) as [{ session: object }, ...object[]];
  const session = { ...send.session, gameId: 'garden', activityKind: undefined };
  return [{ type: 'SCENARIO_START', session }, ...answers];
};
const match = (id: string) => {
  const move = (index: number) => ({ type: 'TABLE_GAME_MOVE', id, round: 0, revision: index, index });
  const places = [0, 3, 1, 4, 2];
  return [
    { type: 'TABLE_GAME_START', id, gameId: 'tic-tac-toe', mode: 'one-device' },
    ...places.map((index, revision) => ({ ...move(index), revision })),
  ];
};

const today = onIslands(() => rubyDay(by(freshState(), start, visit), start));
const task = [
  { type: 'TASK_ENSURE', day: today },
  ...['me', 'partner'].flatMap((name) => [
    person(name),
    {
      type: 'TASK_COMPLETE',
      day: today,
      answer: 'Чай',
      gameId: dailyTaskMaterialIds(taskForDay(today) as never)[0],
    },
  ]),
  person('me'),
];
const date = catalogueMaterials.find((material) => material.date && !material.adult);

type Earning = [key: RegExp, what: (id: string) => object[]];

/** What earns something, by a key that it leaves. */
const ofDays: Earning[] = [
  [/^ruby:message:/, (id) => [{ type: 'MESSAGE', message: chatMessage({ id, text: 'Привет' }) }]],
  [/^ruby:mood:me:/, (id) => [{ type: 'MOOD', mood: id === 'first' ? 'Норм' : 'На подъёме' }]],
  [/^ruby:session:practice:/, () => [{ type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict' }]],
  [
    /^ruby:session:legacy:/,
    (id) => [
      { type: 'ACTIVITY_START', kind: 'game', id },
      { type: 'GAME_COMPLETE', id },
    ],
  ],
  [/^ruby:session:activity-three:.*:me$/, (id) => [0, 1, 2].flatMap((place) => question(id + place, place))],
  [/^ruby:quest:/, () => task],
];
/** These end something, which can't end again on another day. */
const ofRecords: Earning[] = [
  [
    /^ruby:session:date:/,
    (id) => [
      { type: 'DATE_SESSION_START', id, materialId: date?.id },
      { type: 'DATE_SESSION_FINISH', id },
    ],
  ],
  [/^ruby:session:table:/, match],
  [/^ruby:session:scenario:/, scenario],
  [/^ruby:variety:event:question:/, question],
];

test.each([...ofDays, ...ofRecords])(
  '%s goes in time, and what it stands for is never paid twice',
  (key, what) => {
    const before = by(freshState(), start, visit, person('partner'), visit, person('me'));
    const done = what('first');
    const paid = by(before, start, ...done, person('me'));
    expect(Object.keys(paid.rewardCounts).filter((each) => key.test(each))).toHaveLength(1);

    let state = paid;
    for (let day = 0; day < 75; day += 1) {
      state = by(state, start + day * DAY, visit, { type: 'HEART_TICK' });
      const balanceAfter = (now: number, ...actions: object[]) => by(state, now, ...actions).activityPoints;
      // A phone that had no connection since then sends it once more, or tells of more from that day.
      expect(balanceAfter(start, ...done)).toBe(paid.activityPoints);
      expect(balanceAfter(start, ...what(`more ${day}`))).toBe(paid.activityPoints);
      if (ofRecords.some(([each]) => each === key))
        expect(balanceAfter(start + day * DAY, ...done)).toBe(paid.activityPoints);
    }
    expect(Object.keys(state.rewardCounts).filter((each) => key.test(each))).toEqual([]);
  },
);

test('the days in a row are counted on when what they earned is forgotten', () => {
  const days = 2 * KEPT_FOR_DAYS;
  let state = freshState();
  for (let day = 0; day < days; day += 1) {
    const message = chatMessage({ id: `${day}`, text: 'Привет' });
    state = by(state, start + day * DAY, visit, { type: 'MESSAGE', message });
  }
  expect(onIslands(() => pairActivitySeries(state, start + (days - 1) * DAY)).count).toBe(days);
});

/** A year in which everything happens, and now and then arrives late. */
function yearOf(seed: string): { state: PairState; balances: number[] } {
  const draw = drawFrom(seed);
  let now = start;
  let state = by(freshState(), now, visit);
  const balances: number[] = [];
  for (let step = 0; step < 1500; step += 1) {
    now += draw.whole(DAY / 2);
    state = by(state, now, person(draw.one(['me', 'partner']) ?? ''), visit);
    const at = draw.chance(0.2) ? now - draw.whole(59 * DAY) : now;
    const type = draw.one(draw.one(actionKinds) ?? []);
    const action = type && onIslands(() => possibleAction(type, { state, draw, now: at }));
    if (action && type !== 'RESET' && type !== 'HYDRATE') state = by(state, at, action);
    balances.push(state.activityPoints, onIslands(() => pairActivitySeries(state, now)).count);
  }
  return { state, balances };
}

test('a pair that forgets earns the same as one that remembers everything', () => {
  const forgetful = yearOf('a year');
  jest.mocked(withoutPastRewards).mockImplementation((state) => state);
  const careful = yearOf('a year');
  expect(forgetful.balances).toEqual(careful.balances);
  expect(forgetful.balances.at(-2)).toBeGreaterThan(freshState().activityPoints + 100);
  const [few, many] = [forgetful, careful].map(({ state }) => Object.keys(state.rewardCounts).length);
  expect(few).toBeLessThan((many as number) / 2);
});
