/*
 * Runs sequences of plain action objects through the root reducer and checks what they leave in
 * the state of the pair: sessions, chat messages, unread counts, points and tasks of the day. Most
 * tests build a state with `pairState`, fold actions over it with `run`, and then look at the
 * session or its message. Steps of the other person are wrapped in `partner`, since the reducer
 * takes an answer only from the active person. Where an action must have no effect, `toBe` demands
 * the very same object, so a reducer that returns an equal copy fails. The last tests call helpers
 * for outcomes and for stored sessions directly.
 */
import { doneAnswer, encodeMediaAnswer } from '@/domain/activities/answers';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { notificationVersion } from '@/domain/dialogue/dialogueEvents';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import type { StoreAction } from '@/store/actions';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { reducer } from '@/store/rootReducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { restoreSessions } from './restoreSessions';
import { completedScenario, markedActivityOutcome, scenarioAnswersFor } from './sessionAnswers';

/**
 * Months count from zero, so this is noon UTC on 14 February 2026. The tests that write the day
 * '2026-02-14' out depend on it.
 */
const now = Date.UTC(2026, 1, 14, 12);
/**
 * `now` comes before the spread, so an action that brings its own time overrides the default. If
 * no action has an effect, the object that went in comes out again.
 */
const run = (state: PairState, ...actions: object[]) =>
  actions.reduce((current: PairState, action) => reducer(current, { now, ...action } as StoreAction), state);

const cards = [
  { id: 'a', prompt: 'Кофе или чай?' },
  { id: 'b', prompt: 'Куда едем?' },
];
/**
 * `fields` come last and can replace any default, even the id or the cards. The session is made
 * one millisecond before `now`, which tells its own time apart from that of the action.
 */
const start = (fields: object = {}, type = 'SCENARIO_START') => ({
  type,
  session: { id: 's', gameId: 'g', title: 'Игра', createdAt: now - 1, cards, ...fields },
});
/**
 * Exactly one card: a question of two cards is refused, as the table below shows.
 */
const question = { activityKind: 'question', cards: cards.slice(0, 1) };
const alone = { ...question, interaction: 'one-way' };

/**
 * `text` is unknown on purpose, so that a test can also send something that is no string. `fields`
 * can redirect the answer to another session or person, or give it another time.
 */
const answer = (cardId: string, text: unknown, fields: object = {}) => ({
  type: 'SCENARIO_ANSWER',
  id: 's',
  cardId,
  person: 'me',
  answer: text,
  ...fields,
});
const skip = (cardId: string) => ({ type: 'SCENARIO_SKIP', id: 's', cardId, person: 'me' });
/**
 * Names the step that is being left. A repeated tap therefore can't skip the step after it.
 */
const next = (cardId: string) => ({ type: 'SCENARIO_NEXT', id: 's', cardId });
/** What the partner does on their own phone. */
const partner = (...actions: object[]) => [
  { type: 'PERSON', person: 'partner' },
  ...actions.map((action) => ({ ...action, person: 'partner' })),
  { type: 'PERSON', person: 'me' },
];
/**
 * Looks at the first session only. Tests in which an answer may open a second one read the whole
 * list instead.
 */
const sessionOf = (state: PairState) => state.scenarioSessions[0] as ScenarioSession;

// A start is taken as a whole or not at all: one bad field leaves the state as it was.
describe('starting', () => {
  // Each row overrides fields of a sound start. 'toString' is among the task ids because every
  // plain object inherits that name, so a bare property lookup would find something.
  test.each([
    ['without cards', { cards: [] }],
    ['with a blank card', { cards: [{ id: 'a', prompt: ' ' }] }],
    ['with two cards of one id', { cards: [cards[0], cards[0]] }],
    ['with cards that are none', { cards: [{ ...cards[0], options: 'чай' }] }],
    ['without an id', { id: '' }],
    ['a question of two cards', { ...question, cards }],
    ['a task that is played', { ...question, activityKind: 'task', taskId: 'question' }],
    ['a task that nobody knows', { ...question, activityKind: 'task', taskId: 'toString' }],
    ['alone what opens later', { ...alone, revealAt: now }],
    ['alone what both have to agree on', { ...alone, cards: [{ ...cards[0], agreement: true }] }],
    ['alone what is no question', { interaction: 'one-way', cards: question.cards }],
  ])('%s changes nothing', (_, fields) => {
    const state = pairState();
    expect(run(state, start(fields))).toBe(state);
  });

  // The start carries answers, an end and step 7, as if an old session were sent again. It still
  // begins at step 0 with nothing answered.
  test('keeps the cards as they are now, and nothing that was answered before', () => {
    const personCard = { id: 'p', prompt: 'Кто?', answerFormat: 'person' };
    const state = run(
      pairState(),
      start({ cards: [personCard], answers: { p: { me: 'me' } }, endedAt: 1, index: 7 }),
    );
    expect(sessionOf(state)).toMatchObject({ index: 0, answers: {}, endedAt: undefined });
    // The names are written into the card at the start, so the card carries its own labels from
    // then on.
    expect(sessionOf(state).cards[0]?.personLabels).toEqual({ me: 'Аня', partner: 'Олег' });
    expect(state.messages).toEqual([]);
    // This start has the id 's', too, but other cards. The session that is there already wins,
    // which makes a repeated start harmless.
    expect(run(state, start())).toBe(state);
  });

  // Unlike a plain start, which leaves the chat empty, this one writes a message at once. Its id
  // joins the session and the card, and its time is that of the session, not of the action.
  test('a question that is sent tells the partner', () => {
    const state = run(pairState(), start(question, 'QUESTION_SEND'));
    expect(sessionOf(state).invitedBy).toBe('me');
    expect(state.messages).toMatchObject([
      {
        id: 'scenario:s:a',
        text: 'Кофе или чай?\nОтветы откроются, когда вы оба ответите',
        createdAt: now - 1,
        notificationFor: 'partner',
      },
    ]);
    // Three things that can't be sent this way: a question for one person alone, a session of two
    // cards that is no question, and an action without a session.
    const nothing = pairState();
    expect(
      run(nothing, start(alone, 'QUESTION_SEND'), start({}, 'QUESTION_SEND'), { type: 'QUESTION_SEND' }),
    ).toBe(nothing);
  });
});

describe('answering', () => {
  // Several tests begin from this one state. That works only because the reducer returns new
  // objects and leaves the given ones untouched.
  const started = run(pairState(), start());

  // Follows two cards from the first answer to the end. The blanks around 'Чай' are there to show
  // that an answer is trimmed before it is stored.
  test('both answer step by step, in one message each', () => {
    const first = run(started, answer('a', ' Чай '));
    expect(first.messages).toMatchObject([
      {
        text: 'Кофе или чай?\nАня: ответ готов. Напиши свой ответ, чтобы увидеть.',
        scenarioReveal: false,
        notificationFor: 'partner',
      },
    ]);
    // Searches the whole message, not just its text: a hidden answer must not slip out through the
    // notification or another field either.
    expect(JSON.stringify(first.messages)).not.toContain('Чай');
    // The last argument is the person who looks. Before both have answered, each sees only their
    // own answer.
    expect(scenarioAnswersFor(sessionOf(first), 'a', 'partner')).toEqual({});
    expect(scenarioAnswersFor(sessionOf(first), 'a', 'me')).toEqual({ me: 'Чай' });
    // Nobody can move on while an answer is missing.
    expect(run(first, next('a'))).toBe(first);

    // The second answer rewrites the waiting message instead of adding one, hence the single
    // element and revision 2. The notification still names no answer.
    const both = run(first, ...partner(answer('a', 'Кофе')));
    expect(both.messages).toMatchObject([
      {
        text: 'Кофе или чай?\n\nАня: Чай\n\nОлег: Кофе',
        notificationText: 'Кофе или чай?\nОтветы доступны в диалоге.',
        questionAnswer: { answers: [{ text: 'Чай' }, { text: 'Кофе' }] },
        systemEvent: { kind: 'result', status: 'completed', revision: 2 },
      },
    ]);
    expect(scenarioAnswersFor(sessionOf(both), 'a', 'partner')).toEqual({ me: 'Чай', partner: 'Кофе' });

    // The partner moves on first. My own `next('a')` then comes too late to count as a second
    // step, and `next('b')` fails because 'b' has no answers yet.
    const moved = run(both, ...partner(next('a')));
    expect(run(moved, next('a'), next('b'))).toBe(moved);
    // The last card needs no `next`: its second answer ends the session.
    const ended = run(moved, answer('b', 'В лес'), ...partner(answer('b', 'К морю')));
    expect(sessionOf(ended).endedAt).toBe(now);
    expect([moved, ended].map(sessionOf).map(completedScenario)).toEqual([false, true]);
    expect(ended.messages).toHaveLength(2);
  });

  // The session id doubles as the text of the answer, so the expected messages show which session
  // each answer came from.
  const ask = (id: string) => [start({ ...question, id }), { ...answer('a', id), id }];
  // Cuts off the prompt and keeps the answers: 'Кофе или чай?\n\nАня: s\n\nОлег: Кофе' becomes
  // ['Аня: s', 'Олег: Кофе'].
  const openAnswers = ({ messages }: PairState) => messages.map(({ text }) => text.split('\n\n').slice(1));

  // Ids such as 's' don't begin with 'question:' or 'daily:', so `isForBoth` is false and each
  // answer stays in the session that it names. The completed card moves to the end, which explains
  // the order 's2', 's'.
  test('a session owns its card, whoever asks the same anew', () => {
    const days = run(pairState(), ...ask('s'), ...ask('s2'), ...partner({ ...answer('a', 'Кофе'), id: 's' }));
    expect(days.messages.map(({ scenarioSessionId }) => scenarioSessionId)).toEqual(['s2', 's']);
    const both = run(days, ...partner({ ...answer('a', 'Какао'), id: 's2' }));
    expect(openAnswers(both)).toEqual([
      ['Аня: s', 'Олег: Кофе'],
      ['Аня: s2', 'Олег: Какао'],
    ]);
  });

  test('a card that an older version has given to a later session stays with that one', () => {
    const days = run(pairState(), ...ask('s'), ...ask('s2'));
    const [first, second] = days.messages as [ChatMessage, ChatMessage];
    // One message with the id and event of the first session, but the `scenarioSessionId` of the
    // second. Ownership has to follow that field, not the message id; otherwise 'Какао' would open
    // in the wrong session.
    const shared = { ...second, id: first.id, systemEvent: first.systemEvent };
    const both = run(
      { ...days, messages: [shared] },
      ...partner({ ...answer('a', 'Какао'), id: 's2' }, { ...answer('a', 'Кофе'), id: 's' }),
    );
    expect(openAnswers(both)).toEqual([
      ['Аня: s2', 'Олег: Какао'],
      ['Аня: s', 'Олег: Кофе'],
    ]);
  });

  // The second start finds 's' taken and does nothing. The answer one millisecond later meets an
  // older answer of the same person, so it opens a second session rather than replacing or losing
  // either.
  test('what was answered on another phone meanwhile keeps its session, and so does this answer', () => {
    const again = { ...answer('a', 'Какао'), now: now + 1 };
    const state = run(pairState(), ...ask('s'), start(question), again);
    expect(state.scenarioSessions.map(({ answers }) => answers.a)).toEqual([{ me: 's' }, { me: 'Какао' }]);
    expect(state.messages).toHaveLength(2);
    expect(run(state, { ...again, person: 'partner' }, { ...again, answer: ' ' })).toBe(state);
  });

  test.each([
    ['question:a', 'question:2026-02-13:a'],
    ['question:2026-02-14:a', 'question:a'],
    ['question:a', 'daily:2026-02-14:a'],
  ])(
    'partners who begin the same question as %s and %s, unheard of each other, meet in one session',
    (hers, his) => {
      // Start and answer carry the same id, as a phone would send them after working without a
      // connection.
      const begin = (id: string, text: string) => [start({ ...question, id }), { ...answer('a', text), id }];
      const sent = partner(...begin(his, 'Кофе'));
      // My session is there first and waits. The partner's answer names `his` session, but goes
      // into `hers`, as `sessionOfPartner` finds it; `his` stays behind without answers.
      const state = run(pairState(), ...begin(hers, 'Чай'), ...sent);
      expect(state.scenarioSessions).toMatchObject([
        { id: hers, answers: { a: { me: 'Чай', partner: 'Кофе' } } },
        { id: his, answers: {} },
      ]);
      // His phone replays it until it hears that it has arrived.
      expect(run(state, ...sent)).toEqual(state);
      const again = run(state, { ...answer('a', 'Мате'), id: his, now: now + 1 });
      expect(run(again, ...sent)).toEqual(again);
      // A change that names the empty session must not get round the rule that open answers are
      // final.
      const change = { ...answer('a', 'Какао'), id: his, change: true };
      expect(run(state, ...partner(change)).scenarioSessions).toEqual(state.scenarioSessions);
      // With an empty partner name `sessionOfPartner` finds nothing, so each answer stays in the
      // session it was given in.
      const alone = run(pairState({ partnerName: '' }), ...begin(hers, 'Чай'), ...sent);
      expect(alone.scenarioSessions.map(({ answers }) => answers.a)).toEqual([
        { me: 'Чай' },
        { partner: 'Кофе' },
      ]);
      expect(run(state, ...begin(his, 'Какао')).scenarioSessions[1]?.answers).toEqual({ a: { me: 'Какао' } });
    },
  );

  test.each([
    [true, 1],
    // She had seen his answer before she gave hers, so the open answers are no news for her.
    [false, 0],
  ])('her answer comes late, and she thought it was the first: %s', (first, unread) => {
    // He reads the chat after his own answer. What he has read then is only the waiting card, so
    // the open answers are news for him in both cases.
    const his = partner(start(question), answer('a', 'Кофе'), { type: 'CHAT_READ' });
    // 86,400,000 ms is one day, so her answer is stamped a day before his, although it arrives
    // after it.
    const hers = { ...answer('a', 'Чай'), first, now: now - 86_400_000 };
    const state = run(pairState(), ...his, start(question), hers);
    // The end and the message take the later of the two times. With her time, the open answers
    // would lie a day back in the chat.
    expect([sessionOf(state).endedAt, state.messages[0]?.createdAt]).toEqual([now, now]);
    expect(unreadChatCount(state)).toBe(unread);
    expect(unreadChatCount({ ...state, activePerson: 'partner' })).toBe(1);
    expect(unreadChatCount(run(state, { type: 'CHAT_READ', person: 'me' }))).toBe(0);
  });

  test('an answer can be changed until the partner has given theirs', () => {
    const change = (text: string) => ({ ...answer('a', text), change: true });
    const first = run(pairState(), start(question), answer('a', 'Чай'));
    const changed = run(first, change('Кофе'));
    expect(sessionOf(changed).answers).toEqual({ a: { me: 'Кофе' } });
    // The waiting message never contained the answer, so changing the answer leaves even the
    // message list the same object.
    expect(changed.messages).toBe(first.messages);
    // Once both answers are open, nobody can rewrite theirs in the light of the other.
    const both = run(changed, ...partner(answer('a', 'Какао')));
    expect(run(both, change('Чай'))).toBe(both);
  });

  test('who deletes the card in which their answer waits takes it back', () => {
    const first = run(pairState(), start(question), answer('a', 'Чай'));
    // Deletes just the message. `withdraw` also names the answer that is to go, by session, card
    // and person.
    const remove = { type: 'MESSAGE_DELETE', id: first.messages[0]?.id };
    const withdraw = { ...remove, withdraws: { id: 's', cardId: 'a', person: 'me' } };
    const theirs = partner(answer('a', 'Кофе'));
    // After the withdrawal, the partner's answer is the first one again and gets a waiting card of
    // its own.
    const late = run(first, withdraw, ...theirs);
    expect(sessionOf(late).answers).toEqual({ a: { partner: 'Кофе' } });
    expect(late.messages).toMatchObject([{ scenarioReveal: false }]);
    // He has answered before she deletes the message, and must not lose his answer. An older version sends `remove`.
    const both = run(first, ...theirs);
    expect(run(both, withdraw)).toBe(both);
    // The open answers are unread, so even the plain deletion is refused. After CHAT_READ it goes
    // through.
    expect(run(both, remove)).toBe(both);
    const read = { type: 'CHAT_READ', person: 'me' };
    expect(run(both, read, remove).messages).toEqual([]);
    // He has deleted the message, too, and his deletion has arrived first. Hers still takes back her answer.
    expect(sessionOf(run(first, ...partner({ type: 'CHAT_READ' }, remove), withdraw)).answers).toEqual({});
    // She sees the message without marking it as read, for example in the results of a search.
    const version = notificationVersion(both.messages[0] ?? {});
    // `seen` holds the version of the message that was on her screen. It stands in for the read
    // mark only if it matches the present version, so 'event:0' deletes nothing.
    expect(run(both, { ...remove, seen: version }).messages).toEqual([]);
    expect(run(both, { ...remove, seen: 'event:0' })).toBe(both);
    // Her answer never arrived. His card goes if she has read it, and his answer stays in any case.
    const his = run(pairState(), start(question), ...theirs);
    // Here only he has answered. Her withdrawal finds no answer of hers, and his unread card must
    // not vanish with it.
    expect(run(his, withdraw)).toBe(his);
    const gone = run(his, read, withdraw);
    expect([gone.messages, sessionOf(gone).answers]).toEqual([[], { a: { partner: 'Кофе' } }]);
    // If he deletes the message, her answer stays.
    const theirCard = run(first, ...partner({ ...read, person: 'partner' }, remove));
    expect(theirCard.messages).toEqual([]);
    // His deletion names no answer, so it clears the chat and leaves her answer in the session.
    expect(sessionOf(theirCard).answers).toEqual({ a: { me: 'Чай' } });
  });

  test('the task of the day and the questionnaire forget what was deleted or put otherwise, and ask anew', () => {
    const day = '2026-02-14';
    // Serves as the task of the day and as the reward game of the question, which is what ties an
    // answer to the record of that day.
    const gameId = 'content-daily-wants-11';
    const task = (taskId: string) =>
      pairState({
        rewardCounts: { [RUBY_VERSION]: 1 },
        dailyTasks: { [day]: { day, taskId, createdAt: 1, completedBy: [], answers: {} } },
      });
    // Takes the newest message of the given state, so it has to be built from the state that it is
    // run on.
    const remove = (state: PairState) => ({ type: 'MESSAGE_DELETE', id: state.messages.at(-1)?.id });
    // It was asked on an earlier day, too.
    const asked = run(task(gameId), start({ ...question, rewardGameId: gameId, taskDay: '2026-01-14' }));
    const share = { type: 'TASK_COMPLETE', day };
    const choices = [['hugs'], ['advice'], ['play']];
    // Sends all three answers at once. The text is the revision, too, so other words make another
    // revision.
    const nuances = (text: string) => ({
      type: 'MY_NUANCES_SAVE',
      person: 'me',
      revision: text,
      answers: choices.map((chosen) => ({ choices: chosen, text })),
    });

    // The search covers the whole state, because the old wording could also linger in the task of
    // the day.
    const reworded = run(asked, answer('a', 'Первое'), answer('a', 'Второе', { change: true }));
    expect(JSON.stringify(reworded)).not.toContain('Первое');
    // The same checks for both ways to do the task: by answering a question, and by completing the
    // task directly.
    for (const [before, again] of [
      [reworded, answer('a', 'Третье')],
      [run(task('notice'), { ...share, answer: 'Второе' }), { ...share, answer: 'Третье' }],
    ] as const) {
      // Points are earned once. Deleting the answer doesn't take them back, and answering anew
      // doesn't pay a second time.
      const { pointHistory } = before;
      expect([pointHistory.length, before.dailyTasks[day]?.answers]).toEqual([1, { me: 'Второе' }]);
      const gone = run(before, remove(before));
      expect(JSON.stringify(gone)).not.toContain('Второе');
      const anew = run(gone, again);
      expect(anew.dailyTasks[day]).toMatchObject({ completedBy: ['me'], answers: { me: 'Третье' } });
      expect([gone.pointHistory, anew.pointHistory]).toEqual([pointHistory, pointHistory]);
    }

    // One of three cards is deleted before the partner answers. Two cards open, and the third
    // comes back as one that waits, which gives true, true, false.
    const told = run(pairState(), nuances('Второе'));
    const less = run(told, remove(told));
    const both = run(less, ...partner(nuances('Моё')));
    expect(both.messages.map(({ scenarioReveal }) => scenarioReveal)).toEqual([true, true, false]);
  });

  test('what waited on a phone without a connection undoes nothing that was done on another one since', () => {
    // 3,600,000 ms is one hour. The returned `now` replaces the default in `run`, so actions can
    // arrive in another order than they were made.
    const hours = (after: number) => ({ now: now + after * 3_600_000 });
    // Both phones have heard of the first answer.
    const reworded = (text: string, after: number) =>
      answer('a', text, { change: true, givenAt: now, ...hours(after) });
    const withdrawn = (after: number) => ({
      type: 'MESSAGE_DELETE',
      id: 'scenario:s:a',
      withdraws: { id: 's', cardId: 'a', person: 'me', givenAt: now },
      ...hours(after),
    });
    const first = run(pairState(), start(question), answer('a', 'Чай'));
    // Whichever action was made at hour 2, the ones made at hour 1 and arriving later lose against
    // it. A change made at hour 4 wins, even after a withdrawal.
    for (const since of [reworded('Какао', 2), withdrawn(2)]) {
      const state = run(first, since);
      expect([run(state, reworded('Кофе', 1)), run(state, withdrawn(1))]).toEqual([state, state]);
      expect(sessionOf(run(state, reworded('Кофе', 4))).answers).toEqual({ a: { me: 'Кофе' } });
    }
    // What she deletes has never arrived, and on another phone she had answered before.
    const lost = { ...withdrawn(2), withdraws: { ...withdrawn(2).withdraws, givenAt: now + 1 } };
    expect(run(first, lost)).toBe(first);
    // These late actions mean the answer that she has deleted already. The one that she has given since stays.
    const anew = run(first, withdrawn(2), answer('a', 'Какао', hours(3)));
    // The withdrawal is the newest action of all, but its `givenAt` names the answer given at
    // `now`. The one from hour 3 is another answer, so being newer is not enough.
    expect([withdrawn(4), reworded('Кофе', 1)].map((late) => run(anew, late))).toEqual([anew, anew]);
    // This change is newer than the answer from hour 3 and yet doesn't mean it. It is kept as an
    // answer of its own in a second session.
    const both = run(anew, reworded('Кофе', 4));
    expect(both.scenarioSessions.map(({ answers }) => answers.a)).toEqual([{ me: 'Какао' }, { me: 'Кофе' }]);
    // The clock of this phone is slow, but the phone knows the answer that it changes.
    const slow = run(first, reworded('Какао', -2));
    // Both actions are stamped before the answer was given. They count all the same, because
    // `givenAt` matches the answer that is there.
    expect([slow, run(slow, withdrawn(-1))].map((state) => sessionOf(state).answers)).toEqual([
      { a: { me: 'Какао' } },
      {},
    ]);
  });

  test('who has answered on both phones rewords and deletes the one that they mean', () => {
    // One millisecond apart, so the two answers end up in two sessions and `givenAt` can tell them
    // apart.
    const both = run(pairState(), start(question), answer('a', 'Чай'), answer('a', 'Кофе', { now: now + 1 }));
    const answersIn = ({ scenarioSessions }: PairState) =>
      scenarioSessions.map(({ answers }) => answers.a?.me);
    expect(answersIn(both)).toEqual(['Чай', 'Кофе']);
    // The phone that sends this doesn't know yet that the question was answered on the other one, too.
    const late = { givenAt: now + 1, now: now + 2 };
    expect(answersIn(run(both, answer('a', 'Какао', { ...late, change: true })))).toEqual(['Чай', 'Какао']);
    const withdraws = { id: 's', cardId: 'a', person: 'me', ...late };
    // The message id and `withdraws.id` both point to the first session. `givenAt` decides: the
    // second answer goes, and the first keeps its card.
    const left = run(both, { type: 'MESSAGE_DELETE', id: 'scenario:s:a', withdraws });
    expect([answersIn(left), left.messages.map(({ id }) => id)]).toEqual([
      ['Чай', undefined],
      ['scenario:s:a'],
    ]);
  });

  test('an answer in the place of a deleted one is news again', () => {
    const read = partner({ type: 'CHAT_READ', person: 'partner' });
    const first = run(pairState(), start(question), answer('a', 'Чай'), ...read);
    const again = run(first, { type: 'MESSAGE_DELETE', id: first.messages[0]?.id }, answer('a', 'Кофе'));
    // The new message has the same id and the same time as the one the partner had read. A read
    // mark that went by these alone would hide it.
    expect(unreadChatCount({ ...again, activePerson: 'partner' })).toBe(1);
  });

  test('another recording from another phone is an answer of its own, and one that is being uploaded does not count twice', () => {
    const voice = (uri: string) => encodeMediaAnswer({ kind: 'voice', uri, mimeType: 'audio/mp4' });
    const spoken = { ...question, cards: [{ id: 'a', prompt: 'Скажи', answerFormat: 'voice' }] };
    const first = run(pairState(), start(spoken), answer('a', voice('brenta-file:remote/one')));
    const other = run(first, answer('a', voice('brenta-file:remote/other')));
    expect(other.scenarioSessions).toHaveLength(2);
    // The same recording again, still under its path on the phone, as when the answer is repeated
    // during the upload. It must not open a second session.
    expect(run(first, answer('a', voice('file:///one')))).toBe(first);
    // Nor does a recording count twice that has gone into the session in which the partner was waiting.
    const begin = (id: string, uri: string) => [start({ ...spoken, id }), { ...answer('a', voice(uri)), id }];
    // He waits in 'question:a', so my answer to 'daily:2026-02-14:a' goes there and my own session
    // stays empty. The repeated answer has to be looked for in his session, too.
    const met = run(
      pairState(),
      ...partner(...begin('question:a', 'brenta-file:remote/his')),
      ...begin('daily:2026-02-14:a', 'brenta-file:remote/hers'),
    );
    expect(run(met, ...begin('daily:2026-02-14:a', 'file:///hers'))).toBe(met);
  });

  test('the second answer comes as the newest message, where the partner looks for it', () => {
    const first = run(started, answer('a', 'Чай'));
    // A chat message comes between the two answers, so that a change of place can be seen.
    const written = { ...first, messages: [...first.messages, chatMessage({ id: 'later' })] };
    const both = run(written, ...partner({ ...answer('a', 'Кофе'), now: now + 60_000 }));
    expect(both.messages.map(({ id, createdAt }) => [id, createdAt])).toEqual([
      ['later', undefined],
      ['scenario:s:a', now + 60_000],
    ]);
  });

  // These sessions have two cards and are no questions. A second answer by the same person is
  // dropped here, whereas for a question it opens another session.
  test.each([
    ['twice', [answer('a', 'Чай'), answer('a', 'Кофе')]],
    ['twice, the second time with a skip', [answer('a', 'Чай'), skip('a')]],
    ['for the partner', [answer('a', 'Чай'), answer('a', 'Чай', { person: 'partner' })]],
    ['a later step', [answer('a', 'Чай'), answer('b', 'Чай')]],
    ['a session that is over', [skip('a'), answer('a', 'Чай')]],
  ])('nobody answers %s', (_, [first, second]) => {
    const state = run(started, first as object);
    expect(run(state, second as object)).toBe(state);
  });

  test('an answer says something, and not too much', () => {
    // Blank, one character over the limit of 3000, and no string at all.
    expect(run(started, answer('a', ' '), answer('a', 'x'.repeat(3001)), answer('a', { me: 1 }))).toBe(
      started,
    );
    // 3002 characters with the blanks around them: the length counts after trimming, and exactly
    // 3000 is allowed.
    expect(run(started, answer('a', ` ${'x'.repeat(3000)} `))).not.toBe(started);
  });

  // The wording of a skip is treated as a skip even when it arrives as an answer, here with a
  // blank at its end.
  test.each([
    ['a skip', skip('a')],
    ['its text given as an answer', answer('a', 'Вопрос пропущен. ')],
  ])('%s ends the session for both', (_, action) => {
    const state = run(started, ...partner(answer('a', 'Кофе')), action);
    expect(sessionOf(state)).toMatchObject({ cancelledAt: now, endedAt: now, skippedSteps: { a: ['me'] } });
    // The partner's answer stays in the session, but is never shown in the message.
    expect(sessionOf(state).answers).toEqual({ a: { partner: 'Кофе' } });
    expect(state.messages).toMatchObject([
      {
        text: 'Кофе или чай?\nВопрос пропущен. Ответы остаются скрытыми.',
        systemEvent: { status: 'declined' },
      },
    ]);
    // `endedAt` alone doesn't mean completed: a skipped session has ended as well.
    expect(completedScenario(sessionOf(state))).toBe(false);
  });

  test('an accepted invitation turns into the first step', () => {
    const invitation = { title: 'Игра', gameId: 'g', by: 'me' as Person, status: 'accepted' as const };
    const invited = chatMessage({
      id: 'invite:1',
      from: 'system',
      invitation,
      systemEvent: { kind: 'invitation', key: 'invite:1', status: 'accepted', updatedAt: 1, revision: 2 },
    });
    const state = run(
      { ...started, messages: [invited] },
      answer('a', 'Чай'),
      ...partner(answer('a', 'Чай')),
    );
    // The message keeps the id of the invitation instead of getting 'scenario:s:a', so the chat
    // shows one entry that develops.
    expect(state.messages).toMatchObject([{ id: 'invite:1', scenarioStepId: 'a', scenarioReveal: true }]);
    expect(state.messages[0]?.invitation).toBeUndefined();
  });

  // Both have answered, but `revealAt` is still one millisecond away, so the message stays
  // pending.
  test('the first answers stay hidden until their time', () => {
    const state = run(
      pairState(),
      start({ revealAt: now + 1 }),
      answer('a', 'Чай'),
      ...partner(answer('a', 'Кофе')),
    );
    expect(state.messages).toMatchObject([{ scenarioReveal: false, systemEvent: { status: 'pending' } }]);
  });
});

describe('answering alone', () => {
  // The partner is the organizer, so the answer is mine to give.
  const started = run(pairState(), start({ ...alone, organizer: 'partner' }));

  test('sends an ordinary message that does not tell of the question', () => {
    // The partner's own attempt comes first and leaves no trace. If it counted, my answer would
    // find the session finished.
    const state = run(started, ...partner(answer('a', 'Чай')), answer('a', 'Ты чудо'));
    // `toEqual` also rules out further fields, such as the prompt or a system event, that would
    // give the question away.
    expect(state.messages).toEqual([
      {
        id: 'one-way:s',
        from: 'me',
        text: 'Ты чудо',
        time: expect.any(String),
        createdAt: now,
        notificationFor: 'partner',
        notificationText: 'Ты чудо',
      },
    ]);
    expect(completedScenario(sessionOf(state))).toBe(true);
  });

  test('tells the partner of a scene that both have played', () => {
    const scene = { id: 'a', prompt: 'Сыграйте', answerFormat: 'action', actionLabel: 'Сцена завершена' };
    const done = run(
      pairState(),
      start({ ...alone, organizer: 'me', cards: [scene] }),
      answer('a', doneAnswer),
    );
    expect(done.messages).toMatchObject([
      { from: 'me', text: 'Сцена завершена', notificationFor: 'partner' },
    ]);
    // The message is news for the partner only, not for the person who sent it.
    expect([done, { ...done, activePerson: 'partner' as const }].map(unreadChatCount)).toEqual([0, 1]);

    // Earlier versions sent no message, and nobody takes such an answer back by naming one.
    const earlier = { ...done, messages: [] };
    const withdraws = { id: 's', cardId: 'a', person: 'partner' };
    const named = run(earlier, ...partner({ type: 'MESSAGE_DELETE', id: 'one-way:s', withdraws }));
    expect(named.scenarioSessions).toEqual(done.scenarioSessions);
  });

  test.each([
    ['text', undefined, 'Ты чудо'],
    ['photo', 'photo', 'image/jpeg'],
    ['voice', 'voice', 'audio/mp4'],
  ] as const)(
    'is gone with its message, whoever deletes that, and can be given anew: %s',
    (_, answerFormat, type) => {
      // Without a format the answer is plain text; otherwise it is a media answer with the text
      // inside its address, where the search for 'Первое' can find it.
      const said = (text: string) =>
        answerFormat
          ? encodeMediaAnswer({ kind: answerFormat, uri: `brenta-file:${text}`, mimeType: type })
          : text;
      const asked = run(
        pairState(),
        start({ ...alone, cards: [{ id: 'a', prompt: 'Скажи', answerFormat }] }),
      );
      const given = run(asked, answer('a', said('Первое')), ...partner({ type: 'CHAT_READ' }));
      expect(given.messages).toHaveLength(1);
      const remove = { type: 'MESSAGE_DELETE', id: given.messages[0]?.id };
      // The message is the answer here, so a plain deletion by either person removes both, without
      // `withdraws`.
      for (const deletion of [[remove], partner(remove)]) {
        const gone = run(given, ...deletion);
        expect([gone.messages, JSON.stringify(gone).includes('Первое')]).toEqual([[], false]);
        const again = run(gone, answer('a', said('Второе'), { now: now + 1 }));
        expect(completedScenario(sessionOf(again))).toBe(true);
        expect(unreadChatCount({ ...again, activePerson: 'partner' })).toBe(1);
        // Another phone had deleted the first answer, too, and sends that only now. The new answer stays.
        const late = {
          ...remove,
          withdraws: { id: 's', cardId: 'a', person: 'me', givenAt: now },
          now: now + 2,
        };
        // The late deletion names the answer given at `now`, and the new one was given a
        // millisecond later. For the partner only the messages are compared.
        expect([run(again, late), run(again, ...partner(late)).messages]).toEqual([again, again.messages]);
      }
    },
  );

  test('or nothing when it is skipped', () => {
    const state = run(started, skip('a'));
    expect(sessionOf(state)).toMatchObject({ cancelledAt: now, skippedSteps: { a: ['me'] } });
    expect(state.messages).toEqual([]);
  });
});

describe('agreeing', () => {
  // The first option confirms, the second declines; `agree` picks one by its index.
  const options = ['Подтверждаю', 'Нужно обсудить ещё'];
  const agreement = { id: 'x', prompt: 'Договорились?', agreement: true, options };
  const propose = (text: string) => ({ type: 'SCENARIO_PROPOSE', id: 's', cardId: 'x', person: 'me', text });
  // An answer names the revision of the wording that it is meant for, so nobody agrees to words
  // they haven't seen.
  const agree = (option: number, proposalRevision = 1) => answer('x', options[option], { proposalRevision });
  const started = run(pairState(), start({ organizer: 'me', cards: [agreement, cards[0]] }));
  const proposed = run(started, propose(' Кино в пятницу '));

  test('the organizer words it until somebody has answered that very wording', () => {
    expect(sessionOf(proposed).agreementProposal).toEqual({ text: 'Кино в пятницу', revision: 1, by: 'me' });
    // Only the organizer may propose, a blank text is no proposal, and without a proposal there is
    // nothing to confirm.
    expect(run(started, ...partner(propose('Кино')), propose(' '), agree(0)).scenarioSessions).toBe(
      started.scenarioSessions,
    );
    // Rewording raises the revision to 2. An answer to revision 1 is then dropped, and the first
    // answer to revision 2 fixes the wording.
    const reworded = run(proposed, propose('Кино в субботу'));
    expect(run(reworded, agree(0, 1))).toBe(reworded);
    const answered = run(reworded, agree(0, 2));
    expect(run(answered, propose('Кино в четверг'))).toBe(answered);
  });

  test('goes on when both confirm, and ends when one does not', () => {
    const agreed = run(proposed, agree(0), ...partner(agree(0)), next('x'));
    expect(sessionOf(agreed)).toMatchObject({ index: 1, endedAt: undefined });

    // One refusal is enough to cancel the cards that are left. The message still counts as
    // completed, since both have answered it.
    const declined = run(proposed, agree(0), ...partner(agree(1)));
    expect(sessionOf(declined)).toMatchObject({ endedAt: now, cancelledAt: now, agreementDeclinedAt: now });
    expect(declined.messages.at(-1)?.systemEvent?.status).toBe('completed');
    expect(run(declined, next('x'))).toBe(declined);

    // The agreement is the only card, so nothing is left to cancel: even with two refusals the
    // session ends without `cancelledAt`.
    const last = run(
      pairState(),
      start({ cards: [agreement] }),
      propose('Кино'),
      agree(1),
      ...partner(agree(1)),
    );
    expect(sessionOf(last)).toMatchObject({ endedAt: now, cancelledAt: undefined });
  });
});

describe('what it pays', () => {
  // This count switches the rewards from points to rubies. Without it the same activities pay
  // points.
  const rubies = { rewardCounts: { [RUBY_VERSION]: 1 } };
  // Plays each card to its end, with the partner answering last and moving on. After the last card
  // that `next` has no effect.
  const both = (...ids: string[]) =>
    ids.flatMap((id) => [answer(id, 'Ответ'), ...partner(answer(id, 'Ответ'), next(id))]);
  const paid = ({ pointHistory }: PairState) =>
    pointHistory.map(({ person, amount, label }) => `${person} ${amount} ${label}`);

  test('rubies for a scenario, once it is through', () => {
    const state = run(pairState(rubies), start(), ...both('a', 'b'));
    expect(paid(state)).toEqual(['partner 5 Сценарий · Игра']);
    expect(sessionOf(state).awardedPoints).toEqual({ me: 0, partner: 5 });
    // Stopping at the second card pays nothing, not even for the first.
    expect(paid(run(pairState(rubies), start(), ...both('a'), skip('b')))).toEqual([]);
  });

  test('the category of a question counts towards variety', () => {
    // Takes whatever text material the catalogue has, so the test doesn't depend on a certain id.
    const material = catalogueMaterials.find(({ format }) => format === 'text') as IndexedMaterial;
    const { rewardCounts } = run(
      pairState(rubies),
      start({ ...question, gameId: material.id }),
      ...both('a'),
    );
    expect(rewardCounts['ruby:variety:event:question:s']).toBe(1);
  });

  test('points for the game to both, or to who answered alone', () => {
    const game = 'Завершённая активность';
    const together = run(pairState(), start({ rewardGameId: 'quiz' }), ...both('a', 'b'));
    expect(paid(together)).toEqual([`partner 20 ${game}`, `me 20 ${game}`]);
    // Paying both people must not leave the partner as the active person.
    expect(together).toMatchObject({ activePerson: 'me', completedGames: ['quiz'] });
    expect(sessionOf(together).awardedPoints).toEqual({ me: 20, partner: 20 });
    expect(paid(run(pairState(), start(alone), answer('a', 'Ты чудо')))).toEqual([`me 20 ${game}`]);
  });

  // My answer alone completes a written task. The id of the wish is made from the session and the
  // person.
  test('points for a written task, whose wish is kept', () => {
    const task = { ...question, activityKind: 'task', taskId: 'want' };
    const state = run(pairState(), start(task), answer('a', 'К морю'));
    expect(paid(state)).toEqual(['me 10 Задание · В расписании будет «хочу»']);
    expect(state.wishes).toMatchObject([{ id: 'task-wish:s:me', title: 'К морю', owner: 'me' }]);
  });

  test.each([
    ['rubies', rubies],
    ['points', {}],
  ])('and it does the task of the day: %s', (_, rewards) => {
    const day = '2026-02-14';
    const record = { day, taskId: 'choice', createdAt: 1, completedBy: [], answers: {} };
    // The same activity must complete the task of the day for both people, whichever kind of
    // reward is in use.
    const state = run(
      pairState({ ...rewards, dailyTasks: { [day]: record } }),
      start({ gameId: 'match', taskDay: day }),
      ...both('a', 'b'),
    );
    expect(state.dailyTasks[day]?.completedBy).toEqual(['me', 'partner']);
  });
});

test('activities that are only marked as done', () => {
  // The three cases out of 3: none, some and all. What isn't done counts as skipped, and with 3 of
  // 3 that sentence is left out.
  const outcomes = [0, 1, 3].map((done) => markedActivityOutcome(done, 3));
  expect(outcomes).toEqual([
    { title: 'Карточки просмотрены', summary: 'Отмечено выполненными: 0 из 3. Пропущено: 3.' },
    { title: 'Задание пройдено частично', summary: 'Отмечено выполненными: 1 из 3. Пропущено: 2.' },
    { title: 'Задание пройдено', summary: 'Отмечено выполненными: 3 из 3.' },
  ]);
});

test('stored sessions are kept as far as they are sound', () => {
  const { scenarioSessions } = run(pairState(), start(), answer('a', 'Чай'));
  const [session] = scenarioSessions;
  // Broken in several ways: no title or time, a step beyond the two cards, an answer that belongs
  // to no person, and an end that is no number.
  const old = { id: 'old', gameId: 'g', cards, index: 9, answers: { a: 'Чай' }, endedAt: 'вчера' };
  // The duplicate, the session without cards and the number 5 are dropped. The old one is
  // repaired: step 9 becomes 1, the last index of two cards, and its unusable answer and end
  // disappear.
  expect(restoreSessions([session, session, old, { id: 'x', gameId: 'g' }, 5])).toEqual([
    session,
    { id: 'old', gameId: 'g', title: '', createdAt: 0, cards, index: 1, answers: {} },
  ]);
});
