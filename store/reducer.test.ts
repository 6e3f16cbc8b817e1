import { collectAiSources } from '../domain/aiSources';
import type { AiCard, AiPreferences } from '../domain/records/ai';
import type { PairState } from '../domain/records/pairState';
import { initialState } from './initialState';
import { reducer } from './reducer';

const noon = Date.UTC(2026, 2, 10, 12);

test('cards are retired as soon as their sources may not be used any more', () => {
  const consent: AiPreferences = {
    enabled: true,
    consentVersion: 1,
    sources: { chat: false, moments: false, notes: true, wishes: true },
  };
  const shared: PairState = { ...initialState, aiPreferences: { me: consent, partner: consent } };
  const note = collectAiSources(shared).filter(({ id }) => id === 'note:note-1');
  const card: AiCard = {
    id: 'ai-1',
    title: 'Вопрос',
    prompt: 'Что возьмёшь в дорогу?',
    kind: 'question',
    direction: 'talk',
    effort: 1,
    adult: false,
    generic: false,
    createdAt: noon,
    retired: false,
    sources: note,
  };
  const state: PairState = { ...shared, aiCards: [card] };
  const retiredBy = (sources: Partial<AiPreferences['sources']>) => {
    const preferences = { ...consent, sources: { ...consent.sources, ...sources } };
    return reducer(state, { type: 'AI_PREFERENCES', person: 'me', preferences }).aiCards[0]?.retired;
  };
  expect(retiredBy({ wishes: false })).toBe(false);
  expect(retiredBy({ notes: false })).toBe(true);
});

test('what somebody does marks the day, at the time when it was done', () => {
  const visited = reducer(initialState, { type: 'RUBY_VISIT', utcOffsetMinutes: 0, now: noon });
  const practice = { type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict', now: noon } as const;
  expect(reducer(visited, practice).rewardCounts['pair:activity-day:2026-03-10']).toBe(noon);
  const earlier = reducer(visited, practice, noon - 1000);
  expect(earlier.rewardCounts['pair:activity-day:2026-03-10']).toBe(noon - 1000);
});
