/*
 * Drives `createAnalytics` with a fake client and a clock set by hand, and compares what the
 * client was told, line by line. Events wait in the queue until `takeTold` lets the client become
 * ready, which is how the tests can change the owner while something is still waiting. Most of the
 * rules about repeats and durations depend on `time`, so a test sets it before the call that it
 * concerns.
 */
import type { Lifecycle } from '@/platform/running/lifecycle';
import { pairState } from '@/store/testing/pairState';
import { createActivityAnalytics } from './activityAnalytics';
import { type AnalyticsClient, createAnalytics, isAnalyticsConfigured } from './analytics';
import { experienceScreen } from './experienceScreen';

/**
 * Shared by all the tests here, so `measure` sets it back to 0.
 */
let time = 0;

/** Measurements, with a client that writes down what it is told once it is ready. */
function measure() {
  time = 0;
  const told: string[] = [];
  let getReady = () => {};
  // Stays pending until the first `takeTold`. From then on the client remains ready, and later
  // events no longer wait for it.
  const ready = new Promise<void>((resolve) => {
    getReady = resolve;
  });
  let change: (state: Lifecycle) => void = () => {};
  const note = (what: string, properties: object = {}) => {
    // `platform` is added to every event, so it is left out of the lines to keep the expectations
    // short.
    const { platform: _platform, ...own } = properties as Record<string, unknown>;
    told.push([what, ...Object.entries(own).map(([name, value]) => `${name}=${value}`)].join(' '));
  };
  const client: AnalyticsClient = {
    ready: () => ready,
    capture: (event, properties) => note(event, properties),
    screen: (name, properties) => note(`screen ${name}`, properties),
    reset: () => note('reset'),
    forget: () => note('forget'),
    identify: (userId) => note(`identify ${userId}`),
    captureException: (error, properties) => note(error.message, properties),
    flush: async () => note('flush'),
  };
  const analytics = createAnalytics({
    client: Promise.resolve(client),
    properties: { platform: 'android' },
    // `createAnalytics` registers its listener here, which lets `setLifecycle` play the part of
    // the system.
    watchLifecycle: (listener) => {
      change = listener;
    },
    now: () => time,
  });
  return {
    ...analytics,
    getReady,
    setLifecycle: (state: Lifecycle) => change(state),
    async takeTold() {
      getReady();
      // `setImmediate` fires after the pending promise callbacks, so the queued calls have reached
      // the client by then.
      await new Promise((resolve) => setImmediate(resolve));
      // Empties the list as well, so each call returns only what is new since the last one.
      return told.splice(0);
    },
  };
}

test('measurements belong to one user, and wait for the client', async () => {
  const analytics = measure();
  analytics.setAnalyticsOwner('anna');
  analytics.trackAnalyticsScreen('dialogue');
  // Anna's screen is still waiting when the owner changes, so it is dropped and not sent as
  // Boris's.
  analytics.setAnalyticsOwner('boris');
  analytics.trackAnalyticsScreen('games');
  expect(await analytics.takeTold()).toEqual(['reset', 'identify boris', 'screen games screen=games']);
  analytics.setAnalyticsOwner(null);
  analytics.setAnalyticsOwner(null);
  analytics.setAnalyticsOwner('anna');
  expect(await analytics.takeTold()).toEqual(['identify anna']);

  // What is dropped is dropped, whoever signs in next.
  analytics.trackAnalyticsScreen('games');
  // The screen is dropped with the change of owner, but `forgetAnalytics` queues its call without
  // tying it to an owner, so `forget` still arrives.
  analytics.setAnalyticsOwner(null);
  analytics.forgetAnalytics();
  analytics.setAnalyticsOwner('boris');
  expect(await analytics.takeTold()).toEqual(['forget', 'identify boris']);
});

test('what only repeats itself counts once', async () => {
  const { takeTold, ...analytics } = measure();
  analytics.setAnalyticsOwner('anna');
  // Takes away what signing in has told the client, so that the expectations below hold only the
  // events of this test.
  await takeTold();
  const start = { type: 'TABLE_GAME_START', id: 'g', gameId: 'alias', mode: 'one-device' } as const;
  analytics.trackAnalyticsAction(start);
  // Starting guesses counts as the same `game_start`, so at 500 ms it is a repeat. At 1500 ms the
  // next start is reported again, which makes two in all.
  time = 500;
  analytics.trackAnalyticsAction({ type: 'GUESS_START', id: 'x', collectionId: 'y' });
  time = 1500;
  analytics.trackAnalyticsAction(start);
  analytics.trackAnalyticsAction({ type: 'MOOD_TICK' });
  expect(await takeTold()).toEqual(Array(2).fill('action_submitted action=game_start'));

  const state = pairState();
  const complete = { type: 'GAME_COMPLETE', id: 'draw' } as const;
  const activities = createActivityAnalytics(analytics.tracker);
  // The copy is a different object with the same content, which is enough to pass for a change.
  // The three rounds share one key and one moment, so each metric is told once.
  for (let i = 0; i < 3; i += 1) activities.trackActivityMetrics(state, { ...state }, complete);
  activities.trackAnalyticsMaterial('game', 'detail:draw', 'draw');
  // `mine` has no public activity, so only the kind of material is told, without its id.
  activities.trackAnalyticsMaterial('game', 'detail:mine', 'mine');
  expect(await takeTold()).toEqual([
    'activity_metric metric=participated material_id=draw',
    'activity_metric metric=completed material_id=draw',
    'activity_metric metric=view material_id=draw',
    'material_viewed kind=game screen=activity_browser',
  ]);
});

test('screens count while somebody looks, and leaving sends what has gathered', async () => {
  const { takeTold, ...analytics } = measure();
  analytics.setAnalyticsOwner('anna');
  analytics.trackAnalyticsScreen('dialogue');
  time = 700;
  // Neither the repeated `dialogue` nor the unknown name starts a new screen, so `games` reports
  // the full 700 ms since time 0.
  for (const name of ['dialogue', 'no such screen', 'games']) analytics.trackAnalyticsScreen(name);
  time = 1000;
  analytics.setLifecycle('background');
  // Ignored in the background: the application opens again with `games`. That screen had lasted
  // from 700 to 1000, hence the 300 ms.
  analytics.trackAnalyticsScreen('dialogue');
  time = 5000;
  analytics.setLifecycle('active');
  expect((await takeTold()).slice(2)).toEqual([
    'screen dialogue screen=dialogue',
    'screen games screen=games from_screen=dialogue previous_duration_ms=700',
    'app_backgrounded screen=games duration_ms=300',
    'flush',
    'app_opened screen=games',
  ]);
});

test('of the diagnostic codes only some are errors, and two failures for notices are none', async () => {
  const { takeTold, ...analytics } = measure();
  analytics.setAnalyticsOwner('anna');
  analytics.trackAnalyticsScreen('dialogue');
  await takeTold();
  for (const code of ['js_error', 'pair_connected', 'cache_write_failed'] as const)
    analytics.reportAnalyticsDiagnostic(code);
  // The first two failures are only counted, and the third is reported. The count starts again
  // when the owner changes.
  for (let i = 0; i < 3; i += 1) analytics.reportAnalyticsDiagnostic('push_registration_failed');
  // Only instances of `Error` are reported, so this string leaves no line.
  analytics.reportRenderCrash('not an error');
  expect(await takeTold()).toEqual([
    'milestone kind=pair_connected screen=dialogue',
    'cache_write_failed screen=dialogue diagnostic_code=cache_write_failed',
    'push_registration_failed screen=dialogue diagnostic_code=push_registration_failed',
  ]);
});

test('the topmost thing on the screen gives it its name', () => {
  // Everything is open at once here. The game wins over the category and the day, and a target in
  // the space wins over the game.
  const view = { tab: 'space', catalogueCategory: 'c', taskDay: '2026-01-01', gameId: 'g' };
  expect(experienceScreen(view)).toBe('game');
  expect(experienceScreen({ ...view, spaceTarget: { kind: 'wish-day' } })).toBe('wish');
  expect(experienceScreen({ tab: 'space' })).toBe('records');
  expect(experienceScreen({ tab: 'elsewhere' })).toBe('activities');
});

// The first key has just the ten characters that are required after `phc_`, and the short one has
// five. The last row has a good key, so there the host alone decides.
test.each([
  ['phc_0123456789', 'https://eu.i.posthog.com', true],
  ['', 'https://us.i.posthog.com', false],
  ['phc_short', 'https://us.i.posthog.com', false],
  ['phc_0123456789', 'https://example.com', false],
])('with the key "%s" at %s anything is measured: %s', (key, host, expected) => {
  expect(isAnalyticsConfigured({ key, host })).toBe(expected);
});
