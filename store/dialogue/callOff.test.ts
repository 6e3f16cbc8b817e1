/*
 * Plays short sequences of actions through `run` and checks what deleting a game's card does to
 * the game and to the messages. `by` turns one person's actions into such a sequence, `remove`
 * builds the deletion from the state that holds the card, and `gameIn` picks out the game to
 * compare. An open invitation or wish for a rematch ends with its card, while a game under way,
 * finished or run out stays as it was.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { forwardMessage } from './messageQuotes';

const now = Date.UTC(2026, 2, 10, 12);
const MINUTE = 60_000;

/**
 * `now` comes before the spread, so an action that brings its own time keeps it. The PERSON action
 * has to come first, as it decides who does the rest.
 */
const by = (person: Person, ...actions: object[]) => [
  { type: 'PERSON', person },
  ...actions.map((action) => ({ now, ...action })),
];
const board = { type: 'TABLE_GAME_START', id: 'g', gameId: 'tic-tac-toe', mode: 'two-devices', wager: 'Чай' };
const cards = { ...board, gameId: 'truth-or-dare', adultConsent: true };
const guessing = {
  type: 'GUESS_START',
  id: 'g',
  collectionId: 'guess-home',
  mode: 'two-devices',
  wager: 'Чай',
};
const join = { type: 'TABLE_GAME_JOIN', id: 'g', accept: true, adultConsent: true };
const joinGuessing = { type: 'GUESS_JOIN', id: 'g' };

/**
 * Takes the first table game, or else the first guessing game, which is enough while a state holds
 * a single game.
 */
const gameIn = ({ tableGames: [table], guessGames: [guess] }: PairState) => table ?? guess;
/**
 * Expects the card to be the first message of the state. `how` adds `seen`, or a `now` that wins
 * over the one from `by`.
 */
const remove = (state: PairState, how: object = {}) => ({
  type: 'MESSAGE_DELETE',
  id: state.messages[0]?.id,
  ...how,
});

// The last two columns are what is left of the game when the inviter or the partner deletes the
// card. A table game tells them apart by its status, a guessing game by `endedBy`.
describe.each([
  ['«Крестики-нолики»', board, join, { status: 'closed' }, { status: 'declined' }],
  ['«Правда или действие»', cards, join, { status: 'closed' }, { status: 'declined' }],
  [
    '«Кто из нас»',
    guessing,
    joinGuessing,
    { endedAt: now, endedBy: 'me' },
    { endedAt: now, endedBy: 'partner' },
  ],
])('an invitation to %s', (_name, start, accept, takenBack, declined) => {
  const invited = run(pairState(), ...by('me', start));

  test.each([
    ['me', takenBack],
    ['partner', declined],
  ] as const)('is called off when %s deletes its card, and the next one gets there', (person, left) => {
    const state = run(invited, ...by(person, remove(invited)));
    expect(gameIn(state)).toMatchObject(left);
    expect(state.messages).toEqual([]);
    // Accepting too late must not bring a message back.
    expect(run(state, ...by('partner', accept))).toMatchObject({ messages: [] });
    // The game that was called off must not block a new invitation.
    const again = run(state, ...by('me', { ...start, id: 'again' }));
    expect(again.messages).toMatchObject([
      { notificationFor: 'partner', systemEvent: { status: 'pending' } },
    ]);
  });

  test('stands when somebody deletes a copy of its card that they have forwarded', () => {
    const [card] = invited.messages as [ChatMessage];
    // The copy isn't from "system", so `callOff` returns before it looks for a game.
    const message = forwardMessage(invited, card, 'partner', 'copy', '12:00');
    const copied = run(invited, ...by('partner', { type: 'MESSAGE', message }));
    const state = run(copied, ...by('partner', { type: 'MESSAGE_DELETE', id: 'copy' }));
    expect([gameIn(state), state.messages]).toEqual([gameIn(invited), invited.messages]);
  });

  test('isn’t called off once the partner has joined, and whoever has not seen that keeps the card', () => {
    const begun = run(invited, ...by('partner', accept));
    // `seen` names the card as it was before the partner joined, so nothing is deleted. The PERSON
    // action alone changes the state too, hence the comparison with a run of just that.
    expect(run(begun, ...by('me', remove(begun, { seen: 'event:1' })))).toEqual(run(begun, ...by('me')));
    const state = run(begun, ...by('me', remove(begun, { seen: 'event:2' })));
    expect([gameIn(state), state.messages]).toEqual([gameIn(begun), []]);
  });
});

test.each([
  ['«Крестики-нолики»', board, { type: 'TABLE_GAME_CLOSE', id: 'g', discard: true }],
  ['«Кто из нас»', guessing, { type: 'GUESS_CLOSE', id: 'g' }],
])(
  'a card of %s goes, although the invitation was taken back since it was seen',
  (_name, start, takeBack) => {
    const takenBack = run(pairState(), ...by('me', start, takeBack));
    // Unlike joining, taking back doesn't protect the card from somebody who saw it earlier, and
    // the deletion leaves the closed game as it is.
    const state = run(takenBack, ...by('partner', remove(takenBack, { seen: 'event:1' })));
    expect([gameIn(state), state.messages]).toEqual([gameIn(takenBack), []]);
  },
);

test('so is the wish for another match, but not a match that is over', () => {
  const begun = run(pairState(), ...by('me', board), ...by('partner', join));
  // "me" takes 0, 1 and 2, the top row, and the partner 3 and 4, so the fifth move wins. The
  // revisions run from 1 to 5, which is why the rematch below is asked for at 6.
  const moves = [0, 3, 1, 4, 2].flatMap((index, turn) =>
    by(turn % 2 ? 'partner' : 'me', {
      type: 'TABLE_GAME_MOVE',
      id: 'g',
      round: 0,
      revision: turn + 1,
      index,
    }),
  );
  const over = run(begun, ...moves);
  // The wager has left a message as well, so the card is named by its id and not by its place.
  const deletion = { type: 'MESSAGE_DELETE', id: 'table-game:g' };
  const left = run(over, ...by('partner', deletion));
  expect(left.tableGames).toEqual(over.tableGames);
  expect(left.messages).toMatchObject([{ text: 'Олег выполняет желание\nЧай' }]);

  const asked = run(over, ...by('me', { type: 'TABLE_GAME_REMATCH', id: 'g', round: 0, revision: 6 }));
  // Whoever deletes the card, the one who asked or the one who was asked, the game is closed and
  // not declined, because its status is no longer "invited".
  for (const person of ['me', 'partner'] as const) {
    const state = run(asked, ...by(person, deletion));
    expect(state).toMatchObject({ tableGames: [{ status: 'closed' }], messages: left.messages });
  }
});

test('nothing is called off by an invitation that has run out', () => {
  const invited = run(pairState(), ...by('me', board));
  // Ten minutes later the invitation counts as expired, so `isOffered` is false: the card goes and
  // the game keeps its state.
  const state = run(invited, ...by('me', remove(invited, { now: now + 10 * MINUTE })));
  expect([gameIn(state), state.messages]).toEqual([gameIn(invited), []]);
});
