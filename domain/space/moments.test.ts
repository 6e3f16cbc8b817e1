import { encodeMediaAnswer } from '@/domain/activities/answers';
import type { Memory, MomentSource, SavedMoment } from '@/domain/records/moments';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { syncMomentMessages } from './memories';
import {
  legacyMomentSource,
  type MomentPhoto,
  momentContent,
  momentOccasion,
  momentTimeline,
  reduceSavedMoments,
  savedMomentFor,
} from './moments';
import { savedMomentId } from './savedMomentId';

const NOON = Date.UTC(2024, 1, 14, 12);
const OWN: MomentSource = { kind: 'own', id: '1' };
const WISH: MomentSource = { kind: 'wish', id: 'cup' };

/** Only what the rules read. */
function pair(more: Record<string, unknown> = {}): PairState {
  const state = {
    activePerson: 'me',
    messages: [],
    memories: [],
    momentExclusions: [],
    savedMoments: [],
    wishes: [{ id: 'cup', title: 'Чашка', done: true, imageUri: 'file:///cup' }],
    dateSessions: [{ id: 'over', endedAt: 1 }, { id: 'open' }],
    tableGames: [],
    guessGames: [],
    scenarioSessions: [],
    completedBy: { me: [], partner: [] },
    activityStarts: {},
  };
  return { ...state, ...more } as unknown as PairState;
}

const as = (state: PairState, activePerson: Person): PairState => ({ ...state, activePerson });

/** Photos become messages, and these become memories. */
function capture(state: PairState, photos: MomentPhoto[], createdAt: number): PairState {
  if (!photos.length) return state;
  const messages = photos.map(({ id, uri }) => ({
    id,
    from: state.activePerson,
    text: '',
    time: '12:00',
    imageUri: uri,
    createdAt,
  }));
  return syncMomentMessages({ ...state, messages: [...state.messages, ...messages] });
}

const save = (state: PairState, source: MomentSource, answer = '', photos: MomentPhoto[] = [], now = NOON) =>
  reduceSavedMoments(state, { type: 'MOMENT_SAVE', source, answer, photos, now }, capture);

const answerAs = (state: PairState, person: Person, id: string, answer: string) =>
  reduceSavedMoments(as(state, person), { type: 'MOMENT_ANSWER', id, answer }, capture);

test('tells the first round of a game from the game as a whole', () => {
  const game: MomentSource = { kind: 'game', id: 'a"b' };
  expect(savedMomentId({ ...game, round: 0 })).toBe('saved-moment:["game","a\\"b","",0]');
  expect(savedMomentId(game)).toBe('saved-moment:["game","a\\"b","",""]');
});

test('a game or a date is named by what was played or held', () => {
  const state = pair({
    dateSessions: [{ id: 'd', title: 'Пикник' }],
    tableGames: [{ id: 't', title: 'Крестики-нолики' }],
    guessGames: [{ id: 'g', title: 'Милый бардак' }],
    scenarioSessions: [{ id: 's', title: 'Драмкружок' }],
  });
  const name = (kind: MomentSource['kind'], id: string) => momentOccasion(state, { source: { kind, id } });
  const games = ['t', 'g', 's', 'legacy:["draw",5]', 'gone'].map((id) => name('game', id));
  expect(games).toEqual(['Крестики-нолики', 'Кто из нас', 'Драмкружок', 'Любовь — это…', undefined]);
  expect([name('date', 'd'), name('own', 't')]).toEqual(['Пикник', undefined]);
});

describe('a moment may be saved', () => {
  const accepts = (state: PairState, source: MomentSource) => momentContent(state, source) !== null;

  test('after a date and of a wish that came true', () => {
    const state = pair();
    expect(accepts(state, { kind: 'date', id: 'over' })).toBe(true);
    expect(accepts(state, { kind: 'date', id: 'open' })).toBe(false);
    expect(momentContent(state, WISH)).toMatchObject({
      title: 'Чашка',
      cover: { imageKey: '', uri: 'file:///cup' },
    });
    const waiting = pair({ wishes: [{ id: 'cup', done: false }] });
    const hidden = pair({ wishes: [{ id: 'cup', done: true, visibility: 'private', owner: 'partner' }] });
    expect([accepts(waiting, WISH), accepts(hidden, WISH)]).toEqual([false, false]);
  });

  test.each([
    ['a finished word game', { alias: { phase: 'complete' } }, true],
    ['a word game that goes on', { alias: { phase: 'running' } }, false],
    ['a draw', { tic: { result: 'draw' } }, true],
    ['an earlier round', { round: 3, tic: { result: 'X' } }, false],
    ['wish cards still on the table', { wish: { completed: 4 } }, false],
    ['wish cards put away', { status: 'closed', wish: { completed: 4 } }, true],
    ['a declined game', { status: 'declined', truth: { completed: 1 } }, false],
    ['a game of which only a summary is known', { detailsPending: true }, false],
  ])('depending on the table game: %s', (_, game, accepted) => {
    const state = pair({ tableGames: [{ id: 'g', status: 'playing', round: 2, ...game }] });
    expect(accepts(state, { kind: 'game', id: 'g', round: 2 })).toBe(accepted);
  });

  test('of the latest play of a game without a session', () => {
    const state = pair({
      completedBy: { me: ['draw'], partner: [] },
      activityStarts: { 'me:game:draw': 5, 'partner:game:draw': 7 },
    });
    const source = legacyMomentSource(state, 'draw');
    expect(source.id).toBe('legacy:["draw",5]');
    expect(accepts(state, source)).toBe(true);
    expect(accepts(as(state, 'partner'), source)).toBe(false);
    expect(accepts({ ...state, activityStarts: { 'me:game:draw': 6 } }, source)).toBe(false);
    expect(accepts({ ...state, activityStarts: {} }, { kind: 'game', id: 'legacy:["draw",0]' })).toBe(false);
    for (const broken of ['legacy:', 'legacy:{', 'legacy:null', 'legacy:["constructor",5]']) {
      expect(accepts(state, { kind: 'game', id: broken })).toBe(false);
    }
  });
});

describe('a moment of a question', () => {
  const photo = encodeMediaAnswer({ kind: 'photo', uri: 'file:///a', mimeType: 'image/jpeg' });
  const voice = encodeMediaAnswer({ kind: 'voice', uri: 'file:///a', mimeType: 'audio/mp4' });
  const question: MomentSource = { kind: 'question', id: 's', cardId: 'c' };
  const asked = (answers: Partial<Record<Person, string>>, more: Partial<ScenarioSession> = {}) =>
    pair({
      scenarioSessions: [
        {
          id: 's',
          cards: [{ id: 'c', prompt: 'Море или горы?' }],
          index: 0,
          answers: { c: answers },
          ...more,
        },
      ],
    });

  test('keeps the answers as they were when it was saved', () => {
    const saved = save(asked({ me: 'Море', partner: photo }), question, 'Ещё кое-что');
    const [moment] = saved.savedMoments;
    expect(moment).toMatchObject({
      question: 'Море или горы?',
      paired: true,
      answers: { me: 'Море', partner: photo },
    });
    expect(answerAs(saved, 'me', savedMomentId(question), 'Горы').savedMoments[0]).toBe(moment);
    expect(save(saved, question)).toBe(saved);
  });

  test('is refused while an answer is hidden, and for recordings', () => {
    for (const answers of [{ me: 'Море' }, { me: 'Море', partner: voice }]) {
      const state = asked(answers);
      expect(save(state, question)).toBe(state);
    }
    const skipped = asked({ me: 'Море', partner: 'Горы' }, { skippedSteps: { c: ['me'] } });
    expect(save(skipped, question)).toBe(skipped);
  });

  test('has the one answer of a question that one partner answers alone', () => {
    const state = asked({ partner: 'Море' }, { interaction: 'one-way', organizer: 'partner' });
    expect(momentContent(state, question)).toEqual({
      paired: false,
      answers: { partner: 'Море' },
      snapshot: true,
    });
  });
});

describe('saving', () => {
  test('needs something to remember, but for a wish', () => {
    const state = pair();
    expect(save(state, OWN, '  ', [{ id: 'p', uri: ' ' }])).toBe(state);
    expect(save(state, OWN, 'я'.repeat(3001))).toBe(state);
    const saved = save(state, WISH);
    expect(saved.savedMoments).toMatchObject([{ title: 'Чашка', answers: {}, isoDate: '2024-02-14' }]);
    expect(save(saved, WISH, '', [], NOON + 1)).toBe(saved);
  });

  test('adds to a moment that is there already', () => {
    const first = save(pair(), WISH, 'Пили чай', [{ id: 'p1', uri: 'file:///1' }]);
    const second = save(as(first, 'partner'), WISH, 'С вареньем', [{ id: 'p2', uri: 'file:///2' }], NOON * 2);
    const third = save(second, WISH, '', [{ id: 'p3', uri: 'file:///3' }]);
    expect(third.savedMoments).toHaveLength(1);
    expect(savedMomentFor(third, WISH)).toMatchObject({
      owner: 'me',
      createdAt: NOON,
      isoDate: '2024-02-14',
      answers: { me: 'Пили чай', partner: 'С вареньем' },
      mediaIds: ['message-moment:p1', 'message-moment:p2', 'message-moment:p3'],
    });
  });

  test("leaves the partner's own moment alone", () => {
    const saved = as(save(pair(), OWN, 'Первый снег'), 'partner');
    expect(save(saved, OWN, 'Второй')).toBe(saved);
    expect(answerAs(saved, 'partner', savedMomentId(OWN), 'Второй').savedMoments).toBe(saved.savedMoments);
    expect(answerAs(saved, 'me', savedMomentId(OWN), ' Второй ').savedMoments[0]?.answers).toEqual({
      me: 'Второй',
    });
  });
});

test('what somebody has written on two devices stays, whichever arrives last', () => {
  const own = savedMomentId(OWN);
  const write = (state: PairState, answer: string, before: string) =>
    reduceSavedMoments(state, { type: 'MOMENT_ANSWER', id: own, answer, before }, capture);
  const laptop = write(save(pair(), OWN, 'Снег'), 'Снег, санки и чай', 'Снег');
  const phone = write(laptop, 'Снег и горка', 'Снег');
  expect(phone.savedMoments[0]?.answers).toEqual({ me: 'Снег и горка\nСнег, санки и чай' });
  expect(write(laptop, 'Санки', 'Снег, санки и чай').savedMoments[0]?.answers).toEqual({ me: 'Санки' });
});

test('a moment keeps the name and the picture of a wish that is deleted while somebody writes about it', () => {
  const saved = { ...save(pair(), WISH), wishes: [] };
  expect(save(as(saved, 'partner'), WISH, 'С вареньем').savedMoments).toMatchObject([
    { title: 'Чашка', cover: { uri: 'file:///cup' }, answers: { partner: 'С вареньем' } },
  ]);
});

test('a deleted moment takes its photos along, for good', () => {
  const saved = save(pair(), OWN, '', [{ id: 'p', uri: 'file:///1' }]);
  const id = savedMomentId(OWN);
  const deleted = reduceSavedMoments(as(saved, 'partner'), { type: 'MOMENT_DELETE', id }, capture);
  expect([deleted.savedMoments, deleted.memories]).toEqual([[], []]);
  expect(syncMomentMessages(deleted)).toBe(deleted);
  expect(reduceSavedMoments(deleted, { type: 'MOMENT_DELETE', id }, capture)).toBe(deleted);
});

test('the timeline shows each photo once, by day, and what has no day last', () => {
  const memory = (id: string, isoDate?: string, createdAt?: number) =>
    ({ id, isoDate, createdAt, date: 'Без даты' }) as Memory;
  const moment = (id: string, isoDate: string, createdAt: number, more: Partial<SavedMoment> = {}) =>
    ({ id, isoDate, createdAt, answers: {}, mediaIds: [], ...more }) as unknown as SavedMoment;
  const timeline = momentTimeline({
    memories: [
      memory('a', '2024-02-14', 1),
      memory('b', '2024-02-14', 3),
      memory('c', '2024-02-14', 9),
      memory('d'),
      memory('e', '2024-02-15'),
    ],
    savedMoments: [
      moment('with a photo', '2024-02-14', 2, { mediaIds: ['gone', 'c'] }),
      moment('with words', '2024-02-14', 3, { answers: { me: 'Да' } }),
      moment('empty', '2024-02-14', 4, { mediaIds: ['gone'], answers: { me: '' } }),
    ],
  });
  expect(
    timeline.map(({ day, moments }) => [
      day,
      moments.map(({ id, media }) => [id, media.map((one) => one.id)]),
    ]),
  ).toEqual([
    ['2024-02-15', [['media-day:2024-02-15', ['e']]]],
    [
      '2024-02-14',
      [
        ['media-day:2024-02-14', ['b', 'a']],
        ['with words', []],
        ['with a photo', ['c']],
      ],
    ],
    [undefined, [['media-day:unknown', ['d']]]],
  ]);
});

test('a day of very many moments comes in parts, which are drawn one by one', () => {
  const savedMoments = Array.from({ length: 70 }, (_, place) => ({
    id: `${place}`,
    source: { kind: 'own' as const, id: `${place}` },
    paired: false,
    answers: { me: 'Закат' },
    mediaIds: [],
    createdAt: -place,
    isoDate: '2026-12-16',
    owner: 'me' as const,
  }));
  const days = momentTimeline({ savedMoments, memories: [] });
  expect(days.map(({ part, moments }) => [part, moments.length])).toEqual([
    [undefined, 30],
    [1, 30],
    [2, 10],
  ]);
  expect(days.flatMap(({ moments }) => moments.map(({ id }) => id))).toEqual(
    savedMoments.map(({ id }) => id),
  );
});
