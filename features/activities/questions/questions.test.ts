import type { ScenarioSession } from '@/domain/records/sessions';
import { pairState } from '@/store/testing/pairState';
import { activityWishDraft } from './activityWishDraft';
import { dailyActivitySession } from './dailyActivitySession';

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
