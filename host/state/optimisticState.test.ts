/*
 * Drives `createOptimisticState` as its caller would: a confirmed state and the waiting items go
 * in, and a state to show or `undefined` comes out. Each driver remembers its last call, so the
 * order of calls within a test matters, and tests begin with a new driver. Most use the real
 * reducer; some wrap it or put another in its place to count calls, take time, note actions or
 * fail.
 */
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { doneAnswer } from '@/domain/activities/answers';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { Reduce, StoreAction } from '@/store/actions';
import { unreadChatCount, versionsOf } from '@/store/dialogue/readMarks';
import { reducer } from '@/store/reducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { createOptimisticState } from './optimisticState';

const message = (id: string): OutboxItem => ({
  id,
  action: { type: 'MESSAGE', message: chatMessage({ id }) },
});

const answer = (id: string, now?: number): OutboxItem => ({
  id,
  action: { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', person: 'me', answer: 'да', now },
});

test('what waits shows on top of what is confirmed, and is replayed only when something has changed', () => {
  const optimistic = createOptimisticState('me', reducer);
  // The server's state is given with the other person active and not hydrated, to show that the
  // driver sets both fields itself before it replays anything.
  const confirmed = pairState({
    activePerson: 'partner',
    hydrated: false,
    messages: [chatMessage({ id: 'a' })],
  });
  const items = [message('b'), message('c')];
  const shown = optimistic(confirmed, items);
  expect(shown).toMatchObject({ activePerson: 'me', hydrated: true });
  expect(shown?.messages.map(({ id }) => id)).toEqual(['a', 'b', 'c']);

  // A new array with the same action objects counts as no change, since entries are compared and
  // not the arrays. The error in the next call changes nothing either: failures matter only while
  // an answer is waiting.
  expect(optimistic(confirmed, [...items])).toBeUndefined();
  expect(
    optimistic(confirmed, [{ ...(items[0] as OutboxItem), error: 'TOO_LARGE' }, items[1] as OutboxItem]),
  ).toBeUndefined();
  // `b` has left the outbox but is not in the confirmed state, so it must go. That needs a replay
  // from the confirmed state, as the last shown one still contains it. Two items are too few to be
  // put off.
  expect(optimistic(confirmed, items.slice(1))?.messages.map(({ id }) => id)).toEqual(['a', 'c']);
});

// A full replay after each departure would call the reducer 300 + 299 + … + 1 = 45,150 times.
test('thousands that leave one by one are not all replayed each time', () => {
  jest.useFakeTimers();
  let replays = 0;
  // Each call moves the clock on by 1 ms, so a replay of 300 actions seems to last 300 ms, and the
  // next one may be put off for nine times as long, 2700 ms.
  const slow: Reduce = (state, action) => {
    replays += 1;
    jest.setSystemTime(Date.now() + 1);
    return reducer(state, action);
  };
  const optimistic = createOptimisticState('me', slow);
  const items = Array.from({ length: 300 }, (_, place) => message(`m${place}`));
  let confirmed = pairState();
  let shown = optimistic(confirmed, items);
  for (let sent = 1; sent <= items.length; sent += 1) {
    confirmed = { ...confirmed, messages: items.slice(0, sent).map(({ id }) => chatMessage({ id })) };
    // `undefined` means that the state shown before still stands, so the caller has to keep it.
    shown = optimistic(confirmed, items.slice(sent)) ?? shown;
    jest.setSystemTime(Date.now() + 20);
  }
  expect(replays).toBeLessThan(3000);
  expect(shown?.messages).toHaveLength(items.length);

  // While none of them leaves, whatever the partner says shows at once.
  const stuck = createOptimisticState('me', slow);
  const said = ['a', 'b'].map((id) => chatMessage({ id, from: 'partner' }));
  // Each round has a new confirmed state but as many actions as before. Putting off is allowed
  // only when the outbox has become shorter, so all three are replayed at once.
  for (const count of [0, 1, 2]) {
    const next = stuck(pairState({ messages: said.slice(0, count) }), items);
    expect(next?.messages).toHaveLength(items.length + count);
  }

  // And soon after one has left, when nothing else happens.
  const lookAgain = jest.fn();
  const quiet = createOptimisticState('me', slow, lookAgain);
  quiet(pairState(), items);
  // `m0` has been confirmed and the partner has written twice, but the full replay of 300 has only
  // just ended, so this state is held back.
  const reply = pairState({ messages: [chatMessage({ id: 'm0' }), ...said] });
  expect(quiet(reply, items.slice(1))).toBeUndefined();
  // 3000 ms is more than the 2700 ms to wait, so the timer has run. The state asked for again has
  // 299 waiting messages, `m0` and the two replies: 302.
  jest.advanceTimersByTime(10 * items.length);
  expect(lookAgain).toHaveBeenCalledTimes(1);
  expect(quiet(reply, items.slice(1))?.messages).toHaveLength(items.length + said.length);
  jest.useRealTimers();
});

test('an answer keeps its time while it waits, and its failures are told', () => {
  const seen: StoreAction[] = [];
  const note: Reduce = (state, action) => {
    seen.push(action);
    return state;
  };
  // `splice` empties the list, so each call gives only the times of the replays since the last
  // one.
  const times = () => seen.splice(0).map(({ now }) => now);
  const optimistic = createOptimisticState('me', note);
  const items = [answer('dated', 7), answer('undated')];
  optimistic(pairState(), items);
  const first = times();
  expect(first[0]).toBe(7);

  // A new confirmed object makes the driver replay both answers. The clock now stands elsewhere,
  // so a time taken anew for the undated answer would differ from the first.
  const state = pairState();
  jest.spyOn(Date, 'now').mockReturnValue(99);
  expect(optimistic(state, items)).toBeDefined();
  expect(times()).toEqual(first);
  // The item is changed in place and its action stays the same. The driver notices because it kept
  // its own list of the errors; asked once more, it finds nothing new.
  (items[0] as OutboxItem).error = 'ACTION_REJECTED';
  expect(optimistic(state, items)).toBeDefined();
  expect(optimistic(state, items)).toBeUndefined();
  jest.restoreAllMocks();
});

// The message `bad` makes the reducer throw, and the game on two phones is passed over before the
// reducer sees it. Both leave the state as it was, and `good` is replayed on top.
test('one that cannot be shown leaves the others', () => {
  const fragile: Reduce = (state, action) => {
    if (action.type === 'MESSAGE' && action.message.id === 'bad') throw new Error('broken');
    return reducer(state, action);
  };
  const dealing: OutboxItem = {
    id: 'g',
    action: { type: 'GUESS_START', id: 'g', catalogueId: 'x', mode: 'two-devices' } as unknown as StoreAction,
  };
  const shown = createOptimisticState('me', fragile)(pairState(), [message('bad'), dealing, message('good')]);
  expect(shown?.messages.map(({ id }) => id)).toEqual(['good']);
  expect(shown?.guessGames).toEqual([]);
});

test("the partner's answer opens by the word of the server, wherever the question was begun", () => {
  const cards = [{ id: 'c', prompt: 'Куда поедем?' }];
  const begun = { gameId: 'g', title: '', createdAt: 0, cards, index: 0, activityKind: 'question' } as const;
  const theirs = { c: { partner: 'В горы' } };
  const waiting = [answer('1', 5)];
  // In the first case the partner has answered in the same session. In the second they answered
  // the same question in a session of their own, which is found by its card and not by the id in
  // the action.
  for (const sessions of [
    [{ ...begun, id: 's', answers: theirs }],
    [
      { ...begun, id: 'question:his', answers: theirs },
      { ...begun, id: 's', answers: {} },
    ],
  ]) {
    const confirmed = pairState({ scenarioSessions: sessions });
    const shown = createOptimisticState('me', reducer)(confirmed, waiting);
    expect(JSON.stringify(shown)).toContain('да');
    // The whole state is searched as text, so the hidden answer must not turn up in the dialogue's
    // messages either.
    expect(JSON.stringify(shown)).not.toContain('В горы');
  }
});

test('who has answered second in a tunnel, and reads the card there, still hears that the answers are open', () => {
  const begun: ScenarioSession = {
    ...{ id: 's', gameId: 'g', title: '', createdAt: 0, cards: [{ id: 'c', prompt: 'Куда?' }], index: 0 },
    ...{ answers: {}, activityKind: 'question' },
  };
  const given = { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', answer: 'К морю' } as const;
  const his = run(pairState({ activePerson: 'partner', scenarioSessions: [begun] }), {
    ...given,
    person: 'partner',
  });
  const confirmed = { ...his, activePerson: 'me' } as const;
  const shown = createOptimisticState('me', reducer)(confirmed, [answer('1', 5)]);
  // Marks as read the versions of the messages that this phone shows while the answer waits. With
  // the partner's answer withheld, the card is still the one from the confirmed state.
  const read = run(confirmed, {
    type: 'CHAT_READ',
    person: 'me',
    versions: versionsOf(shown?.messages ?? []),
  });
  const open = run(read, { ...given, person: 'me', first: true });
  // One unread when the partner has answered, none after reading, and one again when the server
  // opens the answers. Had the waiting answer already changed the card on this phone, its opened
  // version would have been marked as read too early.
  expect([confirmed, read, open].map(unreadChatCount)).toEqual([1, 0, 1]);
});

// With `answerFormat: 'action'` nothing is withheld, so the reducer sees both marks and ends the
// session before the server has confirmed the second.
test('a deed that the partner has marked is done without a connection as well: nothing of it is hidden', () => {
  const deed = { type: 'SCENARIO_ANSWER', id: 's', cardId: 'c', answer: doneAnswer } as const;
  const begun: ScenarioSession = {
    ...{ id: 's', gameId: 'g', title: '', createdAt: 0, index: 0, activityKind: 'question' },
    ...{ cards: [{ id: 'c', prompt: 'Потанцуйте', answerFormat: 'action' }], answers: {} },
  };
  const his = run(pairState({ activePerson: 'partner', scenarioSessions: [begun] }), {
    ...deed,
    person: 'partner',
  });
  const items: OutboxItem[] = [{ id: '1', action: { ...deed, person: 'me', now: 5 } }];
  const shown = createOptimisticState('me', reducer)({ ...his, activePerson: 'me' }, items);
  expect(shown?.scenarioSessions[0]?.endedAt).toBeGreaterThan(0);
});
