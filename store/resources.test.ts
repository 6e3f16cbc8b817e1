/*
 * Checks which record names `syncResources` finds in an action and how `syncDependsOn` turns them
 * into waiting. The table covers the names alone, also for drafts, batches and malformed actions.
 * The tests after it compare pairs of actions: one takes the ids of messages from what the reducer
 * really makes, the other needs no state.
 */
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from './actions';
import { syncDependsOn, syncResources } from './resources';
import { pairState } from './testing/pairState';
import { run } from './testing/run';

/**
 * A set keeps the order in which names were added, which depends on the rule in `touched`. Sorting
 * makes the expected lists independent of that. The cast lets the table use actions with just the
 * fields that matter.
 */
const keysOf = (action: object) => [...syncResources(action as StoreAction)].sort();

// Expected names are in sorted order. A reply from 'm2' to 'm1' with moment 'p1' gives
// "message:m2" for itself, "message:m1" for what it answers and "memory:p1" for what it shows. An
// empty id gives no name, so the draft "session:" falls back to "action:QUESTION_DRAFT". For the
// source with a numeric id it is enough that a list comes back and nothing throws.
test.each([
  [{ type: 'MESSAGE_REACT', id: 'm1', emoji: '❤️' }, ['message:m1']],
  [
    { type: 'MESSAGE', message: { id: 'm2', replyTo: { id: 'm1' }, momentId: 'p1' } },
    ['memory:p1', 'message:m1', 'message:m2'],
  ],
  [
    { type: 'MESSAGE', message: { id: 'm2', momentId: 'message-moment:m1' } },
    ['memory:message-moment:m1', 'message:m1', 'message:m2'],
  ],
  [{ type: 'MESSAGE', message: { id: 'm1', sharedWish: { sourceId: 'w1' } } }, ['message:m1', 'wish:w1']],
  [
    { type: 'SCENARIO_START', session: { id: 's1', gameId: 'single-question:q1', taskDay: '2026-03-01' } },
    ['adult-consent', 'game:single-question:q1', 'question:q1', 'session:s1', 'task:2026-03-01'],
  ],
  [{ type: 'SCENARIO_ANSWER', id: 's1', cardId: 'c1', answer: 'Да' }, ['session:s1']],
  [{ type: 'SPARK_ADULT', person: 'me', choice: 'allowed' }, ['adult-consent']],
  [{ type: 'MOOD_TICK' }, ['mood']],
  [{ type: 'WISH_SAVE', wish: { id: 'w1', category: 'Книги' } }, ['wish-categories', 'wish:w1']],
  [{ type: 'WISH_BOARD_ADD', wishIds: ['w1', 'w2'] }, ['wish-board', 'wish:w1', 'wish:w2']],
  [
    { type: 'MOMENT_SAVE', source: { kind: 'date', id: 'd1' }, photos: [{ id: 'p1', uri: 'file:p1' }] },
    ['date-session:d1', 'message:p1', 'saved-moment:saved-moment:["date","d1","",""]'],
  ],
  [{ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'date', id: 'date-1' } }, ['date:date-1']],
  // No key of their own: all of a type wait for each other.
  [{ type: 'MEMORIES_SAVE', memories: [{ id: 'p1' }] }, ['action:MEMORIES_SAVE']],
  [{ type: 'CALENDAR_TICK', now: 1 }, ['action:CALENDAR_TICK']],
  // Drafts
  [{ type: 'QUESTION_DRAFT', key: 'session:s1:c1' }, ['session:s1']],
  [{ type: 'QUESTION_DRAFT', key: 'table-game:g1:2' }, ['table:g1']],
  [{ type: 'QUESTION_DRAFT', key: '["q1","Что нового?",[]]' }, ['question:q1']],
  [{ type: 'QUESTION_DRAFT', key: '2026-03-01' }, ['draft:2026-03-01']],
  [{ type: 'QUESTION_DRAFT', key: 'session:' }, ['action:QUESTION_DRAFT']],
  // Batches
  [{ type: 'LOCAL_GAME_ACTIONS', actions: [] }, []],
  [
    { type: 'LOCAL_GAME_ACTIONS', actions: [{ type: 'GUESS_START', id: 'g1' }] },
    ['adult-consent', 'guess:g1'],
  ],
  // Broken ones
  [{ type: 'MOMENT_SAVE', source: { kind: 'constructor', id: 5 } }, expect.any(Array)],
  [{ type: 'MESSAGE' }, ['action:MESSAGE']],
])('names what is touched by %j', (action, keys) => {
  expect(keysOf(action)).toEqual(keys);
});

test('what is done to a card waits for what brings it, as for a photo on its way', () => {
  const card = { id: 'c', prompt: 'Кофе или чай?' };
  // 'me' asks and then the active person changes, so that the answer below comes from the partner.
  const asked = run(
    pairState(),
    { type: 'SCENARIO_START', session: { id: 's', gameId: 'g', title: 'Игра', createdAt: 1, cards: [card] } },
    { type: 'PERSON', person: 'partner' },
  );
  const question = { gameId: 'g', title: 'Фото', createdAt: 1, activityKind: 'question', cards: [card] };
  // In a "one-way" activity the answer becomes an ordinary message with another id than the card
  // of a step. This state covers the second of the two ids that `cardsOf` gives for an answer.
  const alone = run(pairState(), {
    type: 'SCENARIO_START',
    session: { ...question, id: 's', interaction: 'one-way' },
  });
  const made: [PairState, object][] = [
    [alone, { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me', answer: 'Чай' }],
    [pairState(), { type: 'NOTE_SAVE', note: { id: 'n', title: 'Подарок', text: '' } }],
    [pairState(), { type: 'WISH_SAVE', wish: { id: 'w', title: 'Кольцо' } }],
    [pairState(), { type: 'WISH_ADD', wish: { id: 'w', title: 'Кольцо' } }],
    [asked, { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'partner', answer: 'Чай' }],
  ];
  for (const [state, action] of made) {
    // The id comes from the message that the reducer made, so `cardsOf` is held to the same ids as
    // the reducer. If no message appeared, the id would be the text "undefined" and the
    // expectation below would fail.
    const [message] = run(state, action).messages;
    const deletion: StoreAction = { type: 'MESSAGE_DELETE', id: `${message?.id}` };
    const given = action as StoreAction;
    // Waiting goes one way here: cards count only for the earlier action. A deletion after the
    // save waits for it, but a save after the deletion doesn't, since its own names don't include
    // the card's message.
    expect([syncDependsOn(given, deletion), syncDependsOn(deletion, given)]).toEqual([true, false]);
  }
});

test('an action waits for those that touch the same records', () => {
  const react: StoreAction = { type: 'MESSAGE_REACT', id: 'm1', emoji: '❤️' };
  const capture: StoreAction = {
    type: 'MOMENTS_CAPTURE',
    person: 'me',
    photos: [{ id: 'm1', uri: 'file:1' }],
  };
  // Capturing photo 'm1' brings both "memory:m1" and "message:m1", and the reaction touches the
  // latter. With 'm2' in its place, the two reactions have no name in common.
  expect(syncDependsOn(react, capture)).toBe(true);
  expect(syncDependsOn(react, { ...react, id: 'm2' })).toBe(false);
});
