/*
 * Plays both card games move by move on decks of two or three cards, with a fixed time and a
 * random source that returns 0, so each run gives the same result. Moves return new games and
 * leave the old one alone, which lets the tests branch off from `first`, `second` or any game in
 * between. A refused move has to return the very same object, hence the many checks with `toBe`;
 * accepted moves are compared by their fields.
 */
import type { WishCard, WishCardGame } from '@/domain/records/games';
import type { WishCardMove } from '@/store/actions';
import { darkOneRounds, moveWishCardGame, newWishCardGame, validWishCardGame } from './wishCardGame';

const card = (id: string, fields?: Partial<WishCard>): WishCard => ({
  id,
  part: 1,
  questions: ['?', '?'],
  task: 'Task',
  points: 10,
  playable: true,
  ...fields,
});
const joker = card('joker', { questions: [], points: null, joker: true });

/** Draws the first of the cards that may come. */
const move = (game: WishCardGame, action: WishCardMove) => moveWishCardGame(game, action, 1000, () => 0);
const play = (game: WishCardGame, ...moves: WishCardMove[]) => moves.reduce(move, game);

/**
 * The deck id sets `part`, which decides the rules; the real cards are then replaced by these.
 */
const first: WishCardGame = {
  ...newWishCardGame('wish-cards-dark-1', 'me', { me: 5, partner: 5 }),
  cards: [card('a'), card('b', { points: null }), joker],
};
/**
 * 20 points are exactly the price of a scene.
 */
const second: WishCardGame = {
  ...newWishCardGame('wish-cards-dark-2', 'me', { me: 20, partner: 0 }),
  cards: [card('red', { part: 2, color: 'red' }), card('black', { part: 2, color: 'black' })],
};
/**
 * The first answer only stores its rating. The second fills the last gap, so it also adds both
 * ratings to the points and opens the task.
 */
const answers = (one: 0 | 2 | 4, two: 0 | 2 | 4): WishCardMove[] => [
  { move: 'draw' },
  { move: 'answer', question: 0, rating: one },
  { move: 'answer', question: 1, rating: two },
];

test('both answers right: the task pays, or may be skipped', () => {
  // 5 + 4 + 4 = 13. The card's own 10 points follow only when the task is finished, which makes
  // 23.
  const known = play(first, ...answers(4, 4));
  expect(known).toMatchObject({ phase: 'task', points: { me: 13, partner: 5 }, turn: 'me' });
  // Paying is refused where skipping is free.
  expect(move(known, { move: 'buyout', amount: 1 })).toBe(known);

  const done = move(known, { move: 'finish' });
  expect(done).toMatchObject({ points: { me: 23 }, completed: 1, turn: 'partner', current: null });
  expect(done.history).toEqual([{ cardId: 'a', by: 'me', ratings: [4, 4], skipped: false, at: 1000 }]);
  expect(move(known, { move: 'finish', skip: true })).toMatchObject({
    points: { me: 13 },
    completed: 0,
    turn: 'partner',
    history: [{ skipped: true }],
  });
  // The next card has no value.
  expect(play(done, ...answers(4, 4), { move: 'finish' }).points).toEqual({ me: 23, partner: 13 });
});

test('an answer wrong: the task is done for nothing, or the partner is paid', () => {
  const missed = play(first, ...answers(4, 2));
  // 5 + 4 + 2 = 11: a wrong answer may still earn points, but the task no longer pays.
  expect(missed.points).toEqual({ me: 11, partner: 5 });
  expect(move(missed, { move: 'finish', skip: true })).toBe(missed);
  // One more than the player has. A transfer is refused as a whole, never cut to what is there.
  expect(move(missed, { move: 'buyout', amount: 12 })).toBe(missed);
  expect(move(missed, { move: 'finish' })).toMatchObject({ points: { me: 11 }, completed: 1 });
  expect(move(missed, { move: 'buyout', amount: 11 })).toMatchObject({
    points: { me: 0, partner: 16 },
    completed: 0,
    turn: 'partner',
    history: [{ skipped: true, boughtOut: 11 }],
  });
});

test('who has nothing to pay with passes a task on for nothing', () => {
  // Two ratings of 0 leave the player at 0. Not even one point can be given then, and that makes
  // skipping free.
  const poor = { ...first, points: { me: 0, partner: 5 } };
  for (const open of [play(poor, ...answers(0, 0)), move({ ...poor, cards: [joker] }, { move: 'draw' })]) {
    expect(move(open, { move: 'finish', skip: true })).toMatchObject({
      points: { me: 0, partner: 5 },
      completed: 0,
      turn: 'partner',
      history: [{ skipped: true }],
    });
  }
});

test('the questions are rated in order, and each rating can be mended until the task opens', () => {
  const asked = move(first, { move: 'draw' });
  expect(move(asked, { move: 'draw' })).toBe(asked);
  // Only the first question without a rating can be answered, here question 0.
  expect(move(asked, { move: 'answer', question: 1, rating: 4 })).toBe(asked);
  expect(move(asked, { move: 'reveal' })).toBe(asked);
  const half = move(asked, { move: 'answer', question: 0, rating: 4 });
  expect(move(half, { move: 'answer', question: 0, rating: 2 })).toBe(half);
  // `rate` changes a rating without opening the task, even when both are set. Points are added
  // only by `reveal`, so the 4 that was mended away never counts: 5 + 0 + 2 = 7.
  const mended = play(
    half,
    { move: 'rate', question: 0, rating: 0 },
    { move: 'rate', question: 1, rating: 2 },
  );
  expect(mended).toMatchObject({ ratings: [0, 2], phase: 'questions', points: { me: 5 } });
  expect(move(mended, { move: 'reveal' })).toMatchObject({ phase: 'task', points: { me: 7 } });
});

test('a joker opens its task at once, and can be bought out', () => {
  const drawn = move({ ...first, cards: [joker] }, { move: 'draw' });
  expect(drawn).toMatchObject({ phase: 'task', ratings: [null, null] });
  // A joker has no right answers that would make skipping free, and with 5 points the player is
  // able to pay.
  expect(move(drawn, { move: 'finish', skip: true })).toBe(drawn);
  expect(move(drawn, { move: 'buyout', amount: 1 }).points).toEqual({ me: 4, partner: 6 });
});

test('a black card waits for the partner, a red one does not', () => {
  const red = move(second, { move: 'draw' });
  expect(red.phase).toBe('task');
  const black = play(red, { move: 'finish' }, { move: 'draw' });
  // The red card had 10 points, but in the second game a finished task pays nothing, so the 20
  // stay.
  expect(black).toMatchObject({ phase: 'offer', turn: 'partner', points: { me: 20, partner: 0 } });
  expect(move(black, { move: 'finish' })).toBe(black);
  expect(move(black, { move: 'offer' }).phase).toBe('task');
  // In the second game a card can be declined while it is still on offer. The 1 in `completed`
  // comes from the red card.
  expect(move(black, { move: 'finish', skip: true })).toMatchObject({ turn: 'me', completed: 1 });
});

test('a scene is bought for the partner to decide on', () => {
  const buy: WishCardMove = { move: 'purchase', cardId: 'black' };
  // Both cards are still in the deck here, so that the purchase has to take index 1 out of it.
  const bought = move({ ...second, deck: { remaining: [0, 1], last: null } }, buy);
  expect(bought).toMatchObject({ turn: 'partner', phase: 'offer', purchased: true, current: 1 });
  expect(bought).toMatchObject({ points: { me: 0, partner: 0 }, deck: { remaining: [0], last: 1 } });
  // Buying passes the turn to the partner and ending the card passes it back, so the buyer also
  // has the next turn.
  expect(play(bought, { move: 'offer' }, { move: 'finish' }).turn).toBe('me');

  // One point short; the partner's 99 don't help.
  const poor = { ...second, points: { me: 19, partner: 99 } };
  const open = move(second, { move: 'draw' });
  for (const game of [poor, open, { ...first, points: poor.points }]) expect(move(game, buy)).toBe(game);
  expect(move(second, { move: 'purchase', cardId: 'unknown' })).toBe(second);
});

test('points are whole and stay between 0 and 9999', () => {
  const rich = { ...first, points: { me: 9995, partner: 5 } };
  // 9995 + 8 would be 10003, so the sum is capped. Transfers are refused at the limit instead, or
  // points would be lost on the way.
  expect(play(rich, ...answers(4, 4)).points.me).toBe(9999);
  // The partner already has 5, so setting 5 changes nothing. Giving 6 is more than there is, and
  // giving 5 would lift the other to 10000. `toString` exists on every object, so looking the name
  // up in `points` would not be enough to refuse it.
  const refused: WishCardMove[] = [
    ...[5, 10_000, -1, 2.5, Number.NaN].map(
      (points): WishCardMove => ({ move: 'set-points', target: 'partner', points }),
    ),
    ...[0, 6, 0.5].map((amount): WishCardMove => ({ move: 'transfer', from: 'partner', amount })),
    { move: 'transfer', from: 'partner', amount: 5 },
    { move: 'set-points', target: 'toString' as 'me', points: 1 },
    { move: 'unheard-of' as 'draw' },
  ];
  for (const action of refused) expect(move(rich, action)).toBe(rich);
  expect(move(rich, { move: 'transfer', from: 'partner', amount: 4 }).points).toEqual({
    me: 9999,
    partner: 1,
  });
});

test('rounds are cards played to the end, without jokers', () => {
  // A rating of 0 still counts: a round needs both ratings, not right answers.
  const entry = { by: 'me', at: 1, skipped: false, ratings: [4, 0] } as const;
  // Only the first entry counts. The second was skipped, the third has no ratings, and the last
  // has them but belongs to a joker.
  const history = [
    { ...entry, cardId: 'a' },
    { ...entry, cardId: 'b', skipped: true },
    { ...entry, cardId: 'joker', ratings: [null, null] },
    { ...entry, cardId: 'joker' },
  ] as unknown as WishCardGame['history'];
  expect(darkOneRounds({ ...first, history })).toBe(1);
});

test('a stored game has to be whole', () => {
  const running = play(first, ...answers(4, 4));
  // Through JSON and back, as only what survives that can be stored.
  expect(validWishCardGame(JSON.parse(JSON.stringify(running)))).toBe(true);
  // Each value replaces one field of a game that is otherwise whole. With three cards the highest
  // index is 2, so 3 is out of range in `deck` and `current`. No open card is written as null, so
  // `undefined` is refused.
  const broken: [string, unknown][] = [
    ['part', 3],
    ['rules', null],
    ['cards', []],
    ['cards', Array(55).fill(card('a'))],
    ['cards', [{ id: 'a' }]],
    ['deck', { remaining: [3] }],
    ['current', 3],
    ['current', undefined],
    ['turn', 'system'],
    ['phase', 'over'],
    ['ratings', [4]],
    ['ratings', [4, 3]],
    ['points', { me: 10_000, partner: 0 }],
    ['history', [null]],
    ['completed', -1],
  ];
  for (const [field, value] of broken) {
    // The field's name stands on both sides only so that a failure tells which one got through.
    expect([field, validWishCardGame({ ...running, [field]: value })]).toEqual([field, false]);
  }
});
