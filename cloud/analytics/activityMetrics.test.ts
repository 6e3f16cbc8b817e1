/*
 * Runs store actions through the real reducer and checks what `activityActionMetrics` makes of
 * each step. `play` carries the state from one action to the next and gathers one list of metrics
 * per action, so an empty list in an expectation means that this action counted as nothing. The
 * ids of the question, the guesses and the date come from the live catalogue, so the tests follow
 * its content.
 */
import { activityCatalog } from '@/domain/activities/builtInGames';
import { catalogueMaterials, guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { activityActionMetrics } from './activityMetrics';
import { publicActivity } from './publicActivity';

const now = Date.UTC(2026, 2, 10, 12);
const question = catalogueMaterials.find(({ format, date }) => format === 'text' && !date)?.id ?? '';
const guess = guessCollections.find(({ adult }) => !adult)?.id ?? '';

test('only what came with the application has a name', () => {
  const date = catalogueMaterials.find((material) => material.date)?.id;
  expect(publicActivity(date)).toEqual({ id: date, kind: 'date', completable: true });
  expect(publicActivity(question)?.kind).toBe('question');
  expect(publicActivity('draw')).toEqual({ id: 'draw', kind: 'game', completable: true });
  expect(publicActivity('wish-cards-dark-1')).toMatchObject({ kind: 'game', completable: false });
  expect(publicActivity(`guess:${guess}`)?.kind).toBe('game');
  expect(publicActivity('notice')?.kind).toBe('task');
  expect(publicActivity('date-1')?.kind).toBe('date');
  const listed = activityCatalog.map(({ id }) => id);
  // An id without a public activity must be missing from the built-in catalogue too. The id stands
  // in both compared arrays so that a failure shows which one it was.
  for (const unknown of ['truth-or-dare', 'wish-cards-dark-2', 'guess:mine', 'my-game:0', 7, null]) {
    expect([unknown, publicActivity(unknown)]).toEqual([unknown, undefined]);
    expect(listed).not.toContain(unknown);
  }
});

/** Does one thing after the other, and tells what each of them counted as. */
function play(state: PairState, ...actions: (object | ((state: PairState) => object))[]) {
  const counted: string[][] = [];
  let current = state;
  // A function among the actions gets the state that the actions before it have left.
  for (const fields of actions) {
    // `now` comes first so that an action can bring its own time, as the second `begin` does
    // further down.
    const action = { now, ...(typeof fields === 'function' ? fields(current) : fields) } as StoreAction;
    const next = reducer(current, action);
    const metrics: string[] = [];
    activityActionMetrics(current, next, action, (metric, { id }, key) =>
      metrics.push(`${metric} ${id} ${key}`),
    );
    counted.push(metrics);
    current = next;
  }
  return counted;
}

test('answers count for the one who gives them, and the last one ends the activity', () => {
  const cards = ['a', 'b'].map((id) => ({ id, prompt: id }));
  const session = { id: 's', gameId: 'mine', catalogueId: question, title: '', createdAt: now, cards };
  const state = pairState({ scenarioSessions: [{ ...session, index: 0, answers: {} }] });
  const answer = (cardId: string, text: string, person = 'me') => ({
    type: 'SCENARIO_ANSWER',
    id: 's',
    cardId,
    person,
    answer: text,
  });
  // An answer counts only while its person is the active one, so the partner becomes active before
  // answering and hands over again afterwards.
  const partnersAnswer = [
    { type: 'PERSON', person: 'partner' },
    answer('a', 'Нет', 'partner'),
    { type: 'PERSON', person: 'me' },
    { type: 'SCENARIO_NEXT', id: 's', cardId: 'a' },
  ];
  const participated = `participated ${question} s`;
  // The partner takes part with the answer to `a` but completes nothing, having left `b` open. My
  // answer to `b` is my second of two, so it both takes part and completes. The activity is named
  // by `catalogueId`, as `mine` isn't public.
  expect(play(state, answer('a', 'Да'), ...partnersAnswer, answer('b', 'Да'))).toEqual([
    [participated],
    [],
    [participated],
    [],
    [],
    [participated, `completed ${question} s`],
  ]);
  // The text of a skipped question is stored as an answer, yet it isn't even participation.
  expect(play(state, answer('a', 'Вопрос пропущен.'))).toEqual([[]]);
});

test('a round of a game is won once, and giving up is no part of it', () => {
  // Reads the round and revision only when its turn comes, since the moves before it may have
  // changed them.
  const move = (index: number) => (state: PairState) => {
    const [{ id, round, revision } = {}] = state.tableGames;
    return { type: 'TABLE_GAME_MOVE', id, round, revision, index };
  };
  const start = { type: 'TABLE_GAME_START', id: 'g', gameId: 'tic-tac-toe', mode: 'one-device' };
  const close = { type: 'TABLE_GAME_CLOSE', id: 'g' };
  const participated = 'participated tic-tac-toe g';
  // The sides take turns: one gets 0, 1 and 2, the other 3 and 4, so the fifth move makes a line.
  // The start and four moves only take part, and the winning move also completes round 0, hence
  // `g:0`. Closing afterwards adds nothing.
  expect(play(pairState(), start, ...[0, 3, 1, 4, 2].map(move), close)).toEqual([
    ...Array(5).fill([participated]),
    [participated, 'completed tic-tac-toe g:0'],
    [],
  ]);
});

test('guesses, dates, and games that leave no record', () => {
  const date = catalogueMaterials.find((material) => material.date)?.id ?? '';
  // Started twice, a second apart. The second start counts as nothing, because the recorded start
  // time stays that of the first.
  const begin = { type: 'ACTIVITY_START', kind: 'game', id: 'draw', title: '' };
  expect(
    play(
      pairState(),
      { type: 'GUESS_START', id: 'g', collectionId: guess },
      { type: 'GUESS_CLOSE', id: 'g' },
      { type: 'DATE_SESSION_START', id: 'd', materialId: date },
      { type: 'DATE_SESSION_FINISH', id: 'd' },
      begin,
      { ...begin, now: now + 1000 },
      { type: 'GAME_COMPLETE', id: 'draw' },
      { type: 'GAME_COMPLETE', id: 'wish-cards-dark-1' },
      { type: 'MOOD_TICK' },
    ),
  ).toEqual([
    [`participated guess:${guess} g`],
    [],
    [`participated ${date} d`],
    [`participated ${date} d`, `completed ${date} d`],
    [`participated draw me:game:draw:${now}`],
    [],
    ['participated draw draw', 'completed draw draw'],
    ['participated wish-cards-dark-1 wish-cards-dark-1'],
    [],
  ]);
});
