/*
 * Checks what `reducer` adds around the root reducer: retiring AI cards when their sources change,
 * marking the day of an activity in `rewardCounts`, and running a batch of local moves through
 * itself. The tests build their states from `initialState` and count times from the fixed `noon`.
 */
import { collectAiSources } from '@/domain/ai/aiSources';
import type { AiCard, AiPreferences } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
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
  // Both calls start from the same `state` and change the consent of 'me' alone, while the
  // partner's stays. The card rests on a note, so giving up wishes leaves it in use and giving up
  // notes retires it.
  const retiredBy = (sources: Partial<AiPreferences['sources']>) => {
    const preferences = { ...consent, sources: { ...consent.sources, ...sources } };
    return reducer(state, { type: 'AI_PREFERENCES', person: 'me', preferences }).aiCards[0]?.retired;
  };
  expect(retiredBy({ wishes: false })).toBe(false);
  expect(retiredBy({ notes: false })).toBe(true);

  const memory = { id: 'photo', title: 'Озеро', date: '', imageKey: '' };
  const sources = { ...consent.sources, moments: true };
  const both = { ...consent, sources };
  const kept: PairState = { ...shared, aiPreferences: { me: both, partner: both }, memories: [memory] };
  const ofPhoto = collectAiSources(kept).filter(({ id }) => id === 'memory:photo');
  const memories = [{ ...memory, title: 'Дача' }];
  // The photo keeps its id and the consent stays as it was; only the title goes from «Озеро» to
  // «Дача». A source that is still allowed but reads differently is enough to retire the card.
  const renamed = reducer(
    { ...kept, aiCards: [{ ...card, sources: ofPhoto }] },
    { type: 'MEMORIES_SAVE', memories },
  );
  expect(ofPhoto).toHaveLength(1);
  expect(renamed.aiCards[0]?.retired).toBe(true);
});

test('what somebody does marks the day, at the time when it was done', () => {
  const visited = reducer(initialState, { type: 'RUBY_VISIT', utcOffsetMinutes: 0, now: noon });
  const practice = { type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict', now: noon } as const;
  expect(reducer(visited, practice).rewardCounts['pair:activity-day:2026-03-10']).toBe(noon);
  // The third argument takes the place of `action.now` as the time of the activity: 11:59:59
  // instead of 12:00:00. The day in the key stays the same, and just the stored value is 1000 ms
  // lower.
  const earlier = reducer(visited, practice, noon - 1000);
  expect(earlier.rewardCounts['pair:activity-day:2026-03-10']).toBe(noon - 1000);
});

test('the moves of a game on one phone are all taken or none', () => {
  const game = { id: 'own', gameId: 'tic-tac-toe', mode: 'one-device' } as const;
  const start = { type: 'TABLE_GAME_START', ...game, now: noon } as const;
  const move = (id: string) =>
    ({ type: 'TABLE_GAME_MOVE', id, round: 0, revision: 0, index: 4, now: noon }) as const;
  const partners = reducer({ ...initialState, activePerson: 'partner' }, { ...start, id: 'theirs' });
  const state: PairState = { ...partners, activePerson: 'me' };

  // The order in the batch counts: the move to cell 4, the middle of the board, needs the game
  // that the start before it creates.
  const played = reducer(state, { type: 'LOCAL_GAME_ACTIONS', actions: [start, move('own')] });
  expect(played.tableGames.find(({ id }) => id === 'own')?.tic?.board[4]).toBe('X');
  // Each move in the batch counts for the days in a row, as any other action does.
  expect(played.rewardCounts['pair:activity-day:2026-03-10']).toBe(noon);
  // `toBe` asks for the very same object. The start of 'own' worked in the batch above, yet here
  // it is dropped along with the refused move in the partner's game.
  expect(reducer(state, { type: 'LOCAL_GAME_ACTIONS', actions: [start, move('theirs')] })).toBe(state);
});
