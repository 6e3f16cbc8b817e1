import { taskForDay } from '@/domain/activities/dailyTasks';
import type { PoolQuestion } from '@/domain/activities/questionCategories';
import type { Person } from '@/domain/base/common';
import { dayStamp, timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import type { ScenarioSession } from '@/domain/records/sessions';
import { RUBY_QUEST, RUBY_VERSION } from '@/domain/rewards/rubies';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { activityWishDraft } from './activityWishDraft';
import { dailyActivitySession } from './dailyActivitySession';
import { type Asked, newQuestionSession, newQuestionSessionId, questionSession } from './questionSession';

const now = Date.UTC(2026, 1, 14, 12);
const yesterday = now - 86_400_000;
const card = (id: string) => ({ id, prompt: '?' });
const answered = { answers: { a: { me: 'Да' } } };
const partners = { answers: { a: { partner: 'Да' } } };

test.each<[string, Partial<ScenarioSession>, boolean]>([
  ['an old one that waits for the person', partners, true],
  ['one that was answered today, even if it has ended', { ...answered, createdAt: now, endedAt: now }, true],
  ['one that was answered yesterday and waits for the partner', answered, true],
  ['one about the day, answered yesterday', { ...answered, gameId: 'check-in-question-10' }, false],
  ["the partner's of yesterday, about the day", { ...partners, gameId: 'check-in-question-10' }, false],
  [
    "the partner's of today, about the day",
    { ...partners, gameId: 'check-in-question-10', createdAt: now },
    true,
  ],
  ['one whose answers opened yesterday', { ...answered, endedAt: yesterday }, false],
  ["yesterday's, whose second answer came today", { ...answered, endedAt: now }, true],
  [
    'one that ended with a skip today',
    { answers: { a: { me: 'Вопрос пропущен.' } }, createdAt: now, endedAt: now },
    false,
  ],
  ['one of several cards that goes on', { ...answered, cards: [card('a'), card('b')] }, true],
  ['a cancelled one', { cancelledAt: now }, false],
  ["the partner's one-way card", { interaction: 'one-way', organizer: 'partner' }, false],
])('whether an activity resumes %s', (_, fields, resumes) => {
  const session = {
    id: 's',
    gameId: 'g',
    title: '',
    createdAt: yesterday,
    cards: [card('a')],
    index: 0,
    answers: {},
    ...fields,
  };
  const found = dailyActivitySession(pairState({ scenarioSessions: [session] }), () => true, now);
  expect(found !== undefined).toBe(resumes);
});

test('answers that have opened before midnight are still there after it', () => {
  const asked: Asked = {
    question: catalogueQuestion('content-daily-wants-01') as PoolQuestion,
    activityKind: 'question',
  };
  const [evening, night] = ['23:50', '00:10'].map((clock, day) =>
    timeOnDay(`2026-02-1${4 + day}`, clock),
  ) as [number, number];
  const session = newQuestionSession(pairState(), asked, 's', evening);
  const given = {
    ...session,
    answers: { [asked.question.id]: { me: 'Да', partner: 'Да' } },
    endedAt: evening,
  };
  const state = pairState({ scenarioSessions: [given] });
  expect(questionSession(state, asked, night)).toBe(given);
  // As the task of the new day it is yet to be answered.
  expect(questionSession(state, { ...asked, taskDay: '2026-02-15' }, night)).toBeUndefined();
});

test.each([
  ['check-in-question-10', [{ me: 'Гречкой' }, { partner: 'Пиццей' }]],
  ['content-daily-wants-01', [{ me: 'Гречкой', partner: 'Пиццей' }]],
])('whoever has not heard of the answer of yesterday meets it if %s is still asked', (id, answers) => {
  const asked: Asked = { question: catalogueQuestion(id) as PoolQuestion, activityKind: 'question' };
  const says = (person: Person, answer: string, at: number) => {
    const session = newQuestionSession(pairState(), asked, newQuestionSessionId(pairState(), asked, at), at);
    return [
      { type: 'PERSON', person },
      { type: 'SCENARIO_START', session, now: at },
      { type: 'SCENARIO_ANSWER', id: session.id, cardId: id, person, answer, now: at },
    ];
  };
  const { scenarioSessions } = run(
    pairState(),
    ...says('me', 'Гречкой', yesterday),
    ...says('partner', 'Пиццей', now),
  );
  expect(scenarioSessions.map((session) => session.answers[id])).toEqual(answers);
});

test.each([
  ['a question', 'Что ты видишь из окна?', undefined, true],
  ['a question about today', 'Какая песня подошла бы твоему сегодняшнему дню?', undefined, false],
  ['a deed', 'Откройте окно', 'action', false],
] as const)(
  '%s that is made for the two once more goes on with the answer that waits',
  (_, prompt, answerFormat, goesOn) => {
    const [earlier, later] = ['ai-1', 'ai-2'].map(
      (id): Asked => ({
        question: { id, prompt, category: 'us', sourceGameId: id, answerFormat },
        activityKind: 'question',
      }),
    ) as [Asked, Asked];
    const session = newQuestionSession(pairState(), earlier, 'question:ai-1', yesterday);
    const state = pairState({
      scenarioSessions: [{ ...session, answers: { 'ai-1': { partner: 'Сосны' } } }],
    });
    expect(questionSession(state, later, now) !== undefined).toBe(goesOn);
  },
);

test("a question about today is the partner's one also where the day has begun hours earlier", () => {
  const asked: Asked = {
    question: catalogueQuestion('check-in-question-10') as PoolQuestion,
    activityKind: 'question',
  };
  const his = Date.UTC(2026, 1, 14, 0);
  const session = withTimeZone('Asia/Vladivostok', () =>
    newQuestionSession(pairState(), asked, newQuestionSessionId(pairState(), asked, his), his),
  );
  const waiting = { ...session, answers: { [asked.question.id]: { partner: 'Рыбой' } } };
  const state = pairState({ scenarioSessions: [waiting] });
  const found = (hour: number) =>
    withTimeZone('Europe/Moscow', () => questionSession(state, asked, Date.UTC(2026, 1, 14, hour)));
  expect([found(6), found(30)]).toEqual([waiting, undefined]);
});

test('a long answer is the description of its wish, whose title ends in no half of an emoji', () => {
  const answer = `${'а'.repeat(99)}🌊 и дальше`;
  expect(activityWishDraft(pairState(), 'a', answer, now)).toMatchObject({
    title: 'а'.repeat(99),
    description: answer,
  });
});

test('a card makes one wish a day', () => {
  const first = activityWishDraft(pairState(), 'a', 'Море', yesterday);
  const state = pairState({ wishes: first && [first] });
  expect(activityWishDraft(state, 'a', 'Горы', yesterday)?.title).toBe('Море');
  expect(activityWishDraft(state, 'a', 'Горы', now)?.title).toBe('Горы');
});

describe('the question of the day, which she has answered on the day before', () => {
  const day = dayStamp(now);
  const question = catalogueQuestion(taskForDay(day)?.id ?? '') as PoolQuestion;
  const asked: Asked = { question, activityKind: 'question' };
  const answer = (person: Person, text: string, time: number) => [
    { type: 'PERSON', person },
    { type: 'SCENARIO_ANSWER', id: 's', cardId: question.id, person, answer: text, now: time },
  ];
  const begun = run(pairState({ rewardCounts: { [RUBY_VERSION]: 1 } }), {
    type: 'SCENARIO_START',
    session: newQuestionSession(pairState(), asked, 's', yesterday),
  });
  const hers = answer('me', 'К морю', yesterday);
  const his = answer('partner', 'В горы', now);
  const open = { type: 'TASK_ENSURE', day, now };

  test('goes on with her answer, also while the task has a session in which nobody has answered', () => {
    const task = { ...asked, taskDay: day };
    const session = newQuestionSession(pairState(), task, `daily:${day}:${question.id}`, now);
    const state = run(begun, ...hers, { type: 'SCENARIO_START', session, now });
    expect(questionSession(state, task, now)?.answers).toEqual({ [question.id]: { me: 'К морю' } });
  });

  test.each([
    ['he opens the task before it', [...hers, open, ...his]],
    ['he opens the task after it', [...hers, ...his, open]],
    ['hers was without a connection until then', [open, ...his, ...hers]],
  ])('is done by both and paid once with his answer in her card, if %s', (_, actions) => {
    const state = run(begun, ...actions);
    expect(state.dailyTasks[day]?.completedBy).toHaveLength(2);
    expect(state.pointHistory.reduce((sum, { amount }) => sum + amount, 0)).toBe(RUBY_QUEST);
    for (const activePerson of persons) {
      const found = questionSession({ ...state, activePerson }, { ...asked, taskDay: day }, now);
      expect(found?.answers).toEqual({ [question.id]: { me: 'К морю', partner: 'В горы' } });
    }
  });
});
