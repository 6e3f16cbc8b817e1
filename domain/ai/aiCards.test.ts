import type { AiCard, AiPreferences } from '@/domain/records/ai';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { aiCardAllowed, aiVisibleCards, invalidateAiCards } from './aiCards';
import { collectAiSources } from './aiSources';

const all: AiPreferences = {
  enabled: true,
  consentVersion: 1,
  sources: { chat: true, moments: true, notes: true, wishes: true },
};

const pair = {
  activePerson: 'me',
  selfName: 'Аня',
  partnerName: 'Лев',
  aiPreferences: { me: all, partner: all },
  activitySpark: { adult: { me: 'allowed', partner: 'blocked' } },
  personalNuances: {},
  moods: {},
  wishes: [],
  sharedEvents: [],
  memories: [],
  scenarioSessions: [],
  notes: [
    { id: 'n', title: 'Поход', text: '' },
    { id: 'o', title: 'Другое', text: '' },
  ],
  messages: [{ id: '1', from: 'me', text: 'Привет' }],
} as unknown as PairState;

const card = (id: string, fields: Partial<AiCard> = {}): AiCard => ({
  id: `ai-${id}`,
  title: '',
  prompt: 'Что взять с собой?',
  kind: 'question',
  direction: 'talk',
  effort: 1,
  adult: false,
  generic: true,
  createdAt: 1,
  retired: false,
  sources: [],
  ...fields,
});

const mood = (value: string, need?: string, at = Date.now()) => ({ value, need, at }) as MoodRecord;

test.each<[string, Partial<AiCard>, MoodRecord | null, MoodRecord | null, boolean]>([
  ['a light card on any day', {}, null, null, true],
  ['a retired one', { retired: true }, null, null, false],
  ['one without sources that is not a general one', { generic: false }, null, null, false],
  ['while somebody wants to be alone', {}, null, mood('Норм', 'space'), false],
  ['on the day after', {}, null, mood('Норм', 'space', Date.now() - 864e5), true],
  ['effort for who feels low', { effort: 2 }, mood('На нуле'), null, false],
  ['effort for who feels well', { effort: 2 }, mood('Норм'), null, true],
  ['an adult card that one wishes for', { adult: true }, mood('Хочу секса'), null, false],
  ['an adult card that both wish for', { adult: true }, mood('Хочу секса'), mood('Норм', 'flirt'), true],
])('%s', (_, fields, me, partner, allowed) => {
  const state = { ...pair, moods: { me, partner } };
  expect(aiCardAllowed(state, card('a', fields))).toBe(allowed);
  // The partner refuses adult content.
  if (fields.adult) expect(aiCardAllowed(state, card('a', fields), 'me', true)).toBe(false);
});

test('a card is retired when a source has changed, and only then', () => {
  const source = (wanted: string) => collectAiSources(pair).filter(({ id }) => id === wanted);
  const aiCards = [
    card('note', { sources: source('note:n') }),
    card('message', { sources: source('message:1') }),
    card('old', { retired: true }),
  ];
  const state: PairState = { ...pair, aiCards };
  const retired = (next: PairState, type: string, id?: string) =>
    invalidateAiCards(state, next, { type, id }).aiCards.flatMap((each) => (each.retired ? each.id : []));

  const edited = { ...state, notes: [{ id: 'n', title: 'Поход в горы', text: '', color: '' }] };
  expect(retired(edited, 'NOTE_SAVE')).toEqual(['ai-note', 'ai-old']);
  const later = { ...state, messages: [] };
  expect(retired(later, 'MESSAGE_DELETE', '2')).toEqual(['ai-old']);
  expect(retired(later, 'MESSAGE_DELETE', '1')).toEqual(['ai-message', 'ai-old']);
  const withdrawn = { ...state, aiPreferences: { me: all } };
  expect(retired(withdrawn, 'AI_PREFERENCES')).toEqual(['ai-note', 'ai-message', 'ai-old']);
  expect(aiVisibleCards(withdrawn)).toEqual([]);
  expect(invalidateAiCards(state, state, { type: 'NOTE_SAVE' })).toBe(state);
});
