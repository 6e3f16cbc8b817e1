/*
 * Sends actions for games and practices through the store and checks who is paid, how much and how
 * often. Two starting states are used, one in which the pair still earns points and one in which
 * rubies began at noon, and times are given in minutes from that noon. The last group calls
 * `recordActivityAnswer` directly. Where `toBe` compares states, an action without effect has to
 * return the very same object, not an equal copy.
 */
import { skippedAnswer } from '@/domain/activities/answers';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { activityBonusProgress, recordActivityAnswer } from './activityBonus';
import { calmPractice } from './calmPractice';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const noon = Date.UTC(2026, 2, 10, 12);

const beforeRubies = pairState();
/**
 * The value is the time from which rubies are paid. A play begun at noon is just in time, and one
 * begun a minute earlier is not.
 */
const withRubies = pairState({ rewardCounts: { 'ruby:v1': noon } });
const start = (minutes: number) => ({
  type: 'ACTIVITY_START',
  kind: 'game',
  id: 'own',
  now: noon + minutes * MINUTE,
});
const complete = (minutes: number, fields?: object) => ({
  type: 'GAME_COMPLETE',
  id: 'own',
  now: noon + minutes * MINUTE,
  ...fields,
});
const payments = (state: PairState) => state.pointHistory.map(({ amount, label }) => `${amount} ${label}`);

describe('a play of a game', () => {
  const playing = run(withRubies, start(0));

  test('goes on for half an hour, or until it is rewarded', () => {
    // A second start within the half hour changes nothing. At exactly 30 minutes the play is over,
    // and the new start replaces the old time.
    expect(run(playing, start(29))).toBe(playing);
    expect(run(playing, start(30)).activityStarts).toEqual({ 'me:game:own': noon + 30 * MINUTE });
    const played = run(playing, complete(5));
    // Minute 6 is well within the half hour, but the reward at minute 5 has ended the play, so a
    // new one begins.
    expect(run(played, start(6)).activityStarts).toEqual({ 'me:game:own': noon + 6 * MINUTE });
    // An unknown kind and an id that is not a text are both ignored, although the old play is over
    // by minute 60.
    expect(run(playing, { ...start(60), kind: 'checkin' }, { ...start(60), id: 5 })).toBe(playing);
  });

  test('is rewarded once', () => {
    const played = run(playing, complete(5));
    expect(payments(played)).toEqual(['5 Завершённый сценарий']);
    // The completion is already recorded and the play already paid, so neither step makes a new
    // state.
    expect(run(played, complete(6))).toBe(played);
  });

  // Every row lacks one condition for the reward of a play. The completion is recorded all the
  // same, as the last check shows.
  test.each<[string, PairState, object]>([
    ['that never began', withRubies, complete(5)],
    ['that began before there were rubies', run(withRubies, start(-1)), complete(5)],
    ['that is the task of the day', playing, complete(5, { taskDay: '2026-03-10' })],
    ['that the catalogue knows', playing, complete(5, { id: catalogueMaterials[0]?.id })],
  ])('%s earns nothing of its own', (_, state, action) => {
    const played = run(state, action);
    expect(payments(played)).toEqual([]);
    expect(played.completedBy.me).toHaveLength(1);
  });
});

test('before rubies each partner earns points for the first completion', () => {
  const state = run(
    beforeRubies,
    complete(0),
    complete(1),
    { type: 'PERSON', person: 'partner' },
    complete(2),
  );
  // Three completions give two payments: the second by the same person is no longer a first one,
  // while the partner has a first one too. The shared list `completedGames` still names the game
  // once.
  expect(payments(state)).toEqual(Array(2).fill('20 Завершённая активность'));
  expect(state).toMatchObject({ completedGames: ['own'], completedBy: { me: ['own'], partner: ['own'] } });
  expect(state.dailyDone).toBe(false);
  // Only the id 'question' marks the day as done, which is why the game before it did not.
  expect(run(state, complete(3, { id: 'question' })).dailyDone).toBe(true);
});

test('a completed game completes the invitations to it', () => {
  const invitation = { title: 'Наша игра', gameId: 'own', by: 'partner', status: 'accepted' } as const;
  const state = pairState({ messages: [chatMessage({ from: 'system', invitation })] });
  expect(run(state, complete(0)).messages[0]?.invitation?.confirmedBy).toEqual(['me']);
  // With `rewardOnly` the invitations are left alone, so even the array of messages is the same.
  expect(run(state, complete(0, { rewardOnly: true })).messages).toBe(state.messages);
});

test('the practice earns something once a day', () => {
  const done = (minutes: number) => ({
    type: 'PRACTICE_COMPLETE',
    id: calmPractice.id,
    now: noon + minutes * MINUTE,
  });
  const once = run(withRubies, done(0));
  expect(payments(once)).toEqual(['5 Практика · Успокоиться после ссоры']);
  expect(run(once, done(5), { ...done(6), id: 'other' })).toBe(once);
  // `DAY / MINUTE` is 1440 minutes, so this is the same time on the next day, when the practice
  // pays again.
  expect(payments(run(once, done(DAY / MINUTE)))).toHaveLength(2);
});

describe('three answers within a day', () => {
  // Both partners have answered in this session, but a record counts only the answer of the active
  // person.
  const answer = (id: string, fields: Partial<ScenarioSession> = {}): ScenarioSession => ({
    id: `s-${id}`,
    gameId: `single-question:${id}`,
    title: '',
    activityKind: 'question',
    createdAt: noon,
    cards: [{ id, prompt: 'Море или горы?' }],
    index: 0,
    answers: { [id]: { me: 'Море', partner: 'Горы' } },
    ...fields,
  });
  // Every session is recorded on top of the state that the one before it left, all at noon of the
  // same day.
  const record = (state: PairState, ...sessions: ScenarioSession[]) =>
    sessions.reduce((current, session) => recordActivityAnswer(current, session, noon), state);

  test('earn a bonus, for the pair only once', () => {
    // The repeated 'b' counts once, so three records make a progress of 2.
    const two = record(withRubies, answer('a'), answer('b'), answer('b'));
    expect([activityBonusProgress(two, noon), payments(two)]).toEqual([2, []]);
    const three = record(two, answer('c'));
    expect(payments(three)).toEqual(['5 3 ответа или действия за день']);
    // After three answers a fourth is not even noted, so the counts stop growing for that day.
    expect(record(three, answer('d'))).toBe(three);
    expect(activityBonusProgress(three, noon)).toBe(3);
    expect(activityBonusProgress(three, noon + DAY)).toBe(0);

    // The partner's answers are counted apart and reach 3 as well, but the bonus of the day is
    // already paid, so there is still one payment.
    const partner = record({ ...three, activePerson: 'partner' }, answer('a'), answer('b'), answer('c'));
    expect(activityBonusProgress(partner, noon)).toBe(3);
    expect(payments(partner)).toHaveLength(1);
  });

  const date = catalogueMaterials.find((material) => material.date)?.id;
  const card = { id: 'a', prompt: '' };
  // Each row spoils a session that would otherwise count in a single respect. As `fields` is
  // spread last in `answer`, even an undefined `activityKind` replaces the default.
  test.each<[string, Partial<ScenarioSession>]>([
    ['skipped', { answers: { a: { me: skippedAnswer } } }],
    ['of the partner', { answers: { a: { partner: 'Горы' } } }],
    ['that the card does not offer', { cards: [{ ...card, options: ['Горы'] }] }],
    ['to one card of several', { cards: [card, { ...card, id: 'b' }] }],
    ['to the task of the day', { taskDay: '2026-03-10' }],
    ['in a session broken off', { cancelledAt: noon }],
    ['after a date', { rewardGameId: date }],
    ['in an activity of several steps', { activityKind: undefined }],
  ])('an answer %s is none of them', (_, fields) => {
    expect(record(withRubies, answer('a', fields))).toBe(withRubies);
  });
});
