/*
 * Builds a well-filled state by sending a fixed script of actions through the real reducer, so
 * nearly all of it has the shape the reducer itself produces. The local helper by switches to one
 * person, moves the clock on and replaces the shared state after each action. The active person
 * starts things, the partner answers them, and then both go through one mood proposal. The order
 * matters, since later actions name ids that earlier ones brought in. Only activePerson and
 * aiCards are set by hand at the end.
 */
import { dailyTaskMaterialIds, taskForDay } from '@/domain/activities/dailyTasks';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterials, guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { AiCard } from '@/domain/records/ai';
import type { PairState, Person } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { freshState } from '@/store/initialState';
import { moodRecommendation } from '@/store/moods/moodRecommendation';
import { reducer } from '@/store/reducer';

/** A pair that has used every feature within the hour before `end`. For tests. */
export function livedInState(end: number): PairState {
  let state = freshState();
  let now = end - 3_600_000;
  const by = (person: Person, ...actions: object[]) => {
    // Each batch opens with a PERSON action, because many of the actions don't say who sends them
    // and rely on the active person.
    for (const action of [{ type: 'PERSON', person }, ...actions]) {
      // One second per action: the first runs at end minus 3,599 seconds. The script stays before
      // end as long as it has fewer than 3,600 actions.
      now += 1000;
      state = reducer(state, { now, ...action } as StoreAction);
    }
  };
  // createdAt is read while the arguments of by are put together, before its clock moves. Message
  // t1 thus carries end minus 3,600 seconds, although it is sent as the third action, three
  // seconds later. The startedAt of the alias game is read in the same way.
  const message = (id: string, from: Person, fields: object) => ({
    type: 'MESSAGE',
    message: { id, from, text: '', time: '11:00', createdAt: now, ...fields },
  });
  // Taken from end and not from the moving clock, so if the hour crosses midnight, this is the
  // later day.
  const today = dayStamp(end);
  const date = catalogueMaterials.find((material) => material.date && !material.adult);
  // Shared by the table game moves below. They all name round 0 and revision 0, and each of the
  // three games gets just one move, straight after its start. A second move in a game may need
  // other numbers.
  const game = { round: 0, revision: 0 };
  const session = (id: string) => ({ id, gameId: id, title: 'Сад', cards: [{ id: 'q', prompt: 'Кто?' }] });

  // Within this batch, a thing is created before it is used: wish w1 before it goes on the board,
  // event e1 before its preview, and the games before their moves. The adult choice also comes
  // before the games that carry adultConsent. The partner's batch then builds on message t1,
  // session s1, table game g1 and date d1, so renaming an id here means changing it there too.
  by(
    'me',
    { type: 'RUBY_VISIT', utcOffsetMinutes: 180 },
    message('t1', 'me', { text: 'Смотри', imageUri: 'brenta-file:remote/a.jpg' }),
    { type: 'MOOD_REQUEST' },
    { type: 'MOOD', mood: 'Норм' },
    { type: 'INVITE', title: 'Рисунок', gameId: 'draw' },
    {
      type: 'NOTE_SAVE',
      note: { id: 'n1', title: 'Вечер', color: '', text: 'Дома', checks: [{ text: 'Массаж', done: false }] },
    },
    {
      type: 'WISH_ADD',
      wish: { id: 'w1', title: 'Сад', category: 'Дом', imageUri: 'brenta-file:remote/a.jpg' },
    },
    { type: 'WISH_CATEGORY_CREATE', name: 'Мечты' },
    { type: 'WISH_BOARD_ADD', wishIds: ['w1'] },
    {
      type: 'EVENT_SAVE',
      event: { id: 'e1', title: 'Поход', date: '', isoDate: today, time: '23:00', reminder: true },
    },
    { type: 'EVENT_PREVIEW', id: 'e1' },
    { type: 'SPARK_ADULT', person: 'me', choice: 'allowed' },
    { type: 'SPARK_SEEN', person: 'me', key: 'game:draw' },
    { type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: 'draw' } },
    { type: 'ACTIVITY_START', kind: 'game', id: 'draw', title: 'Рисунок' },
    { type: 'GAME_COMPLETE', id: 'draw' },
    { type: 'QUESTION_DRAFT', person: 'me', key: 'k', text: 'Может' },
    { type: 'SUGGESTION_DISMISS', key: 'mood-status:today' },
    {
      type: 'GAME_CREATE',
      game: {
        id: 'c1',
        title: 'Кто?',
        author: 'Миша',
        catalogKind: 'question',
        kind: 'questions',
        questions: ['Кто?'],
      },
    },
    { type: 'ALIAS_WORDS_SAVE', words: ['подорожник'] },
    { type: 'MY_NUANCES_SAVE', person: 'me', revision: 'r1', answers: nuances },
    { type: 'AI_PREFERENCES', person: 'me', preferences: consent },
    { type: 'TASK_ENSURE', day: today },
    { type: 'DATE_SESSION_START', id: 'd1', materialId: date?.id },
    {
      type: 'DATE_SURPRISE_CREATE',
      id: 's1',
      materialId: date?.id,
      scheduledAt: end + 86_400_000,
      preparation: 'Тёплые носки',
      leadMinutes: null,
      timezone: 'Europe/Moscow',
    },
    { type: 'SCENARIO_START', session: session('s1') },
    { type: 'SCENARIO_ANSWER', id: 's1', cardId: 'q', person: 'me', answer: 'Ты' },
    { type: 'QUESTION_SEND', session: { ...session('s2'), activityKind: 'question' } },
    { type: 'TABLE_GAME_START', id: 'g1', gameId: 'tic-tac-toe', mode: 'two-devices', wager: 'Чай' },
    { type: 'TABLE_GAME_START', id: 'g2', gameId: 'alias', mode: 'one-device' },
    ...['truth-or-dare', 'wish-cards-dark-1', 'wish-cards-dark-2'].map((gameId) => ({
      type: 'TABLE_GAME_START',
      id: gameId,
      gameId,
      mode: 'one-device',
      adultConsent: true,
      localConsent: true,
    })),
    { type: 'TABLE_GAME_DRAW', id: 'truth-or-dare', ...game, kind: 'truth' },
    { type: 'TABLE_GAME_WISH', id: 'wish-cards-dark-1', ...game, move: 'draw' },
    { type: 'TABLE_GAME_ALIAS', id: 'g2', ...game, move: 'start', startedAt: now },
    { type: 'GUESS_START', id: 'q1', collectionId: guessCollections[0]?.id },
    { type: 'GUESS_READY', id: 'q1', index: 0 },
    { type: 'GUESS_CHOOSE', id: 'q1', index: 0, stage: 'self', option: 0 },
  );
  // Completes what the first batch left open: a reply and a reaction to t1, the second answer in
  // s1, joining g1 and finishing d1. The mood is sent here as well, so that both people have one
  // before a recommendation is worked out.
  by(
    'partner',
    message('t2', 'partner', { drawing: ['#000|M0 0'], replyTo: { id: 't1', from: 'me', text: 'Смотри' } }),
    { type: 'MESSAGE_REACT', id: 't1', emoji: '🔥' },
    { type: 'MESSAGE_PIN', id: 't1' },
    { type: 'CHAT_READ', person: 'partner' },
    { type: 'MOOD', mood: 'Норм' },
    { type: 'SCENARIO_ANSWER', id: 's1', cardId: 'q', person: 'partner', answer: 'Я' },
    { type: 'TABLE_GAME_JOIN', id: 'g1', accept: true },
    { type: 'DATE_SESSION_FINISH', id: 'd1' },
    { type: 'MOMENT_SAVE', source: { kind: 'own', id: 'o1' }, answer: 'Закат', photos: [] },
    { type: 'MEMORY_DELETE', id: 'memory-2' },
    {
      type: 'TASK_COMPLETE',
      day: today,
      gameId: dailyTaskMaterialIds(taskForDay(today) ?? ({} as never))[0],
    },
  );
  // Has to run after both batches, since it reads the moods and everything else from the state
  // they left. The same context is used again for MOOD_NEXT at the end.
  const { context, candidate } = moodRecommendation(state, now);
  by('partner', { type: 'MOOD_PROPOSE', context, key: candidate?.key });
  // The id isn't chosen by this script, so it is read back from the first entry of the list once
  // MOOD_PROPOSE has run. Reading it any earlier would miss the new proposal.
  const proposal = { id: state.moodProposals[0]?.id };
  // The partner proposed, so the response comes from the other person. Both then confirm, and the
  // feedback follows the second confirmation.
  by(
    'me',
    { type: 'MOOD_RESPOND', ...proposal, response: 'accepted' },
    { type: 'MOOD_CONFIRM', ...proposal },
  );
  by(
    'partner',
    { type: 'MOOD_CONFIRM', ...proposal },
    { type: 'MOOD_FEEDBACK', ...proposal, choice: 'repeat' },
    { type: 'MOOD_NEXT', context },
  );
  // The last batch left the partner active, so this puts the state back to the usual side. The
  // card is added directly, without the reducer, and its source note:n1 refers to the note saved
  // in the first batch.
  return { ...state, activePerson: 'me', aiCards: [aiCard] };
}

/**
 * Declared below the function that reads it, which works because the function is only called once
 * the module has loaded. A call at the top level above this line would throw. The same goes for
 * the two constants that follow.
 */
const nuances = ['listening', 'advice', 'rest'].map((choice) => ({ choices: [choice], text: '' }));

const consent = {
  enabled: true,
  consentVersion: 1,
  sources: { chat: true, moments: true, notes: true, wishes: true },
};

/** Only the server makes them. */
const aiCard: AiCard = {
  id: 'ai-1',
  title: 'Чай',
  prompt: 'Заварите чай вдвоём.',
  kind: 'activity',
  direction: 'warmth',
  effort: 1,
  adult: false,
  generic: false,
  createdAt: 0,
  retired: false,
  sources: [{ id: 'note:n1', kind: 'notes', token: '5' }],
};
