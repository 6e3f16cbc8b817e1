/*
 * Checks which screen `gameRoute` picks, with one shared state for all requests. The state holds a
 * day whose task is a series, and three scenario sessions of the same game. Dates and the series
 * are looked up in the live catalogue, so no particular material is tied to these tests.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { catalogueSeries } from '@/domain/catalogue/series';
import type { ScenarioSession } from '@/domain/records/sessions';
import { pairState } from '@/store/testing/pairState';
import { type GameRequest, gameRoute } from './gameRoute';

const day = '2026-03-01';
/**
 * The first date in the catalogue with the wanted rating.
 */
const dateId = (adult: boolean) =>
  catalogueMaterials.find((material) => material.date && materialAdult(material) === adult)?.id ?? '';
const card = { id: 'c', prompt: 'Чай или кофе?' };
/**
 * All sessions belong to the game 'g' unless a test says otherwise. A request for 'another' with
 * the session 'asked' is therefore lost, since both ids have to match.
 */
const session = (id: string, more: Partial<ScenarioSession>): ScenarioSession => {
  return { id, gameId: 'g', title: '', createdAt: 1, cards: [card], index: 0, answers: {}, ...more };
};

/**
 * The active person is a minor here, so adult dates are closed by default. 'nameless' has no
 * `taskId`, which makes it fall through to the plain game screen.
 */
const state = pairState({
  profileAges: { me: 'minor', partner: 'adult' },
  dailyTasks: {
    [day]: {
      day,
      taskId: `daily-series:${catalogueSeries[0]?.id}`,
      createdAt: 1,
      completedBy: [],
      answers: {},
    },
  },
  scenarioSessions: [
    session('asked', { activityKind: 'question', rewardGameId: 'source' }),
    session('task', { activityKind: 'task', taskId: 'notice' }),
    session('nameless', { activityKind: 'task' }),
  ],
});

// Several rows depend on the order of the rules. The day's series wins over the id 'question', and
// 'alias' opens its table although its session doesn't exist, because names are resolved before
// sessions. In 'asked', 'source' replaces 'g' as the source game, and the missing category becomes
// 'us'.
test.each<[GameRequest, object]>([
  [
    { id: 'question', taskDay: day },
    { screen: 'series', day },
  ],
  [
    { id: dateId(false), dateSessionId: 'd' },
    { screen: 'date', sessionId: 'd' },
  ],
  [{ id: dateId(false) }, { screen: 'game' }],
  [{ id: 'guess-game' }, { screen: 'guess', collectionId: undefined, sessionId: undefined }],
  [{ id: 'guess:guess-home' }, { screen: 'guess', collectionId: 'guess-home', sessionId: undefined }],
  [{ id: 'guess-session:s' }, { screen: 'guess', collectionId: undefined, sessionId: 's' }],
  [{ id: 'alias', sessionId: 'no scenario' }, { screen: 'table' }],
  [{ id: 'g', sessionId: 'asked' }, { question: { ...card, category: 'us', sourceGameId: 'source' } }],
  [
    { id: 'g', sessionId: 'task' },
    { screen: 'task', taskId: 'notice' },
  ],
  [{ id: 'g', sessionId: 'nameless' }, { screen: 'game' }],
  [{ id: 'another', sessionId: 'asked' }, { screen: 'lost' }],
])('%j', (request, route) => {
  // Only the listed fields are compared, so a row can leave out the material of a date.
  expect(gameRoute(state, request)).toMatchObject(route);
});

// One adult isn't enough: the request is refused for the minor and also for the adult partner.
// Without a `sessionId` the refused request ends at the game screen.
test('the article of an adult date opens only when both are of age', () => {
  const request = { id: dateId(true), dateSessionId: 'd' };
  expect(gameRoute(state, request).screen).toBe('game');
  expect(gameRoute({ ...state, activePerson: 'partner' }, request).screen).toBe('game');
  const grown = { ...state, profileAges: { me: 'adult', partner: 'adult' } } as const;
  expect(gameRoute(grown, request).screen).toBe('date');
});
