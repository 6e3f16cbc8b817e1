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
  const card = { id: 'ai-1', retired: false, sources: [{ id: 'note:note-1', kind: 'notes', token: '1' }] };
  const state: PairState = {
    ...initialState,
    aiPreferences: { me: consent, partner: consent },
    aiCards: [card as AiCard],
  };
  const withdrawn = reducer(state, {
    type: 'AI_PREFERENCES',
    person: 'me',
    preferences: { ...consent, sources: { ...consent.sources, notes: false } },
  });
  expect(withdrawn.aiCards.map(({ retired }) => retired)).toEqual([true]);
  expect(reducer(state, { type: 'REMINDER', id: 'pushMood' }).aiCards).toBe(state.aiCards);
});

test('what somebody does marks the day, at the time when it was done', () => {
  const visited = reducer(initialState, { type: 'RUBY_VISIT', utcOffsetMinutes: 0, now: noon });
  const practice = { type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict', now: noon } as const;
  expect(reducer(visited, practice).rewardCounts['pair:activity-day:2026-03-10']).toBe(noon);
  const earlier = reducer(visited, practice, noon - 1000);
  expect(earlier.rewardCounts['pair:activity-day:2026-03-10']).toBe(noon - 1000);
});
