import { initialState } from './initialState';
import { chatMessage, pairState } from './testing/pairState';
import { run } from './testing/run';

const preferences = {
  enabled: true,
  consentVersion: 1,
  sources: { chat: true, moments: false, notes: true, wishes: true },
};
const draft = (text: string, key = 'k', person = 'me') => ({ type: 'QUESTION_DRAFT', person, key, text });

test.each([
  { type: 'SOMETHING_NEW' },
  { type: 'STORY_LIKE', id: 's1' },
  { type: 'PAIR_CHECKIN_SAVE', id: 'c1', answers: {} },
  { type: 'PERSON', person: 'me' },
  { type: 'PERSON', person: 'somebody' },
  { type: 'NOTIFICATIONS', enabled: true, now: Number.POSITIVE_INFINITY },
  { type: 'NOTIFICATIONS', enabled: true, now: '5' },
  { type: 'AI_PREFERENCES', person: 'partner', preferences },
  { type: 'AI_PREFERENCES', person: 'me', preferences: { ...preferences, more: true } },
  { type: 'AI_PREFERENCES', person: 'me', preferences: { ...preferences, consentVersion: 2 } },
  draft('a'.repeat(3001)),
  draft('a', 'k', 'partner'),
  draft('a', ''),
  { type: 'QUESTION_DRAFT', person: 'me', key: 'k' },
  { type: 'SUGGESTION_DISMISS', key: 'weather:today' },
  { type: 'SUGGESTION_DISMISS', key: `mood-status:${'a'.repeat(1988)}` },
  { type: 'BROWSE_HINT_SEEN', kind: 'constructor' },
  { type: 'LOCAL_GAME_ACTIONS', actions: [{ type: 'NOTIFICATIONS', enabled: true }] },
])('$type without effect gives the same state back: %j', (action) => {
  expect(run(initialState, action)).toBe(initialState);
});

test('names are trimmed, and blank ones keep what was there', () => {
  const state = run(initialState, { type: 'PROFILE', selfName: ' Аня ', partnerName: ' ' });
  expect([state.selfName, state.partnerName]).toEqual(['Аня', initialState.partnerName]);
});

test('push notices are on until somebody turns them off, other reminders off until turned on', () => {
  const flip = (id: string) => ({ type: 'REMINDER', id });
  const state = run(initialState, flip('pushMood'), flip('ritual'), flip('pushChat'), flip('pushChat'));
  expect(state.reminders).toMatchObject({ pushMood: false, ritual: true, pushChat: true });
});

test.each([
  { type: 'REMINDER', id: 'ritual' },
  { type: 'MESSAGE_PIN', id: 'm1' },
  { type: 'WISH_TOGGLE', id: 'sea' },
])('what both switch at the same moment is switched once: %j', (action) => {
  const state = run(pairState({ messages: [chatMessage()] }), {
    type: 'WISH_ADD',
    wish: { id: 'sea', title: 'К морю' },
  });
  const on = { ...action, on: true };
  const off = { ...action, on: false };
  const once = run(state, on);
  expect(once).not.toEqual(state);
  expect(run(once, { type: 'PERSON', person: 'partner' }, on, { type: 'PERSON', person: 'me' })).toEqual(
    once,
  );
  expect(run(once, off, off)).toEqual(run(once, off));
});

test('drafts are kept for each person and question', () => {
  const longest = 'a'.repeat(3000);
  const state = run(
    initialState,
    draft(longest),
    { type: 'PERSON', person: 'partner' },
    draft('b', 'k', 'partner'),
  );
  expect(state.questionDrafts).toEqual({ k: { me: longest, partner: 'b' } });
  expect(run(state, draft('b', 'k', 'partner'))).toBe(state);
  expect(run(state, draft('', 'k', 'partner')).questionDrafts.k?.partner).toBe('');
});

test('a suggestion is dismissed once, for the person alone', () => {
  const dismiss = { type: 'SUGGESTION_DISMISS', key: 'mood-status:2026-03-10' };
  const state = run(initialState, dismiss);
  expect(state.dismissedSuggestions).toEqual({ me: [dismiss.key], partner: [] });
  expect(run(state, dismiss)).toBe(state);
});

test('consent to selections is stored as given', () => {
  const state = run(initialState, { type: 'AI_PREFERENCES', person: 'me', preferences });
  expect(state.aiPreferences).toEqual({ me: preferences });
});

test('a source that is refused on one phone stays so when another one is switched on a second phone', () => {
  const consent = (sources: object, enabled = true) => ({
    type: 'AI_PREFERENCES',
    person: 'me',
    preferences: { ...preferences, enabled, sources: { ...preferences.sources, ...sources } },
  });
  const late = { ...consent({ chat: true, notes: false }), source: 'notes' };
  const refused = run(initialState, consent({ chat: false, notes: true }), late);
  expect(refused.aiPreferences.me?.sources).toMatchObject({ chat: false, notes: false });
  const none = run(initialState, consent({}, false));
  expect(run(none, late)).toBe(none);
  expect(run(initialState, late).aiPreferences.me?.sources).toMatchObject({ chat: true, notes: false });
});

test('a reset leaves nothing of the state before', () => {
  const changed = run(initialState, { type: 'PERSON', person: 'partner' }, draft('b', 'k', 'partner'));
  const { heart, calendarStartedAt, ...state } = run(changed, { type: 'RESET', now: 5 });
  expect(state).toMatchObject({ activePerson: 'me', hydrated: true, questionDrafts: {} });
  expect(heart).toEqual({ basis: 460, at: expect.any(Number), seenAt: expect.any(Number) });
  expect(Math.min(heart.at, heart.seenAt, calendarStartedAt)).toBeGreaterThan(5);
});
