import { aiMoodDay } from '@/domain/moods/todaysMoods';
import type { AiPreferences, AiSourceKind } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import {
  aiPreferences,
  aiSelectionPaused,
  aiSourceAllowed,
  defaultAiConsent,
  emptyAiPreferences,
  validAiPreferences,
} from './aiConsent';

const all = { chat: true, moments: true, notes: true, wishes: true };
const consent = (fields: Partial<AiPreferences> = {}): AiPreferences => ({
  enabled: true,
  consentVersion: 1,
  sources: all,
  ...fields,
});
const pair = (me?: AiPreferences, partner?: AiPreferences) => ({ aiPreferences: { me, partner } });

test('consent to another version counts as none', () => {
  const state = pair(consent({ consentVersion: 2 }), consent());
  expect(aiPreferences(state, 'me')).toEqual(emptyAiPreferences());
  expect(aiPreferences(state, 'partner')).toBe(state.aiPreferences.partner);
});

test('everything is allowed by itself, but never over a refusal', () => {
  const old = { consentVersion: 0, sources: { ...all, chat: false } };
  const cases = [
    undefined,
    consent(old),
    consent({ ...old, enabled: false }),
    consent({ enabled: false }),
    consent(),
  ];
  expect(cases.map((stored) => defaultAiConsent(pair(stored), 'me'))).toEqual([
    consent(),
    consent(),
    undefined,
    undefined,
    undefined,
  ]);
});

test.each<[string, unknown, boolean]>([
  ['a consent', consent({ ownerId: 'a' }), true],
  ['a fifth source', consent({ sources: { ...all, photos: true } as never }), false],
  ['a missing source', consent({ sources: { chat: true, moments: true, notes: true } as never }), false],
  ['an unknown field', { ...consent(), extra: 1 }, false],
  ['a long owner', consent({ ownerId: 'a'.repeat(101) }), false],
  ['no version', consent({ consentVersion: 0 }), false],
  ['nothing', null, false],
])('%s is accepted or not', (_, value, valid) => {
  expect(validAiPreferences(value)).toBe(valid);
});

test('what both wrote needs the consent of both', () => {
  const kinds: AiSourceKind[] = ['nuances', 'mood', 'answers', 'chat', 'notes'];
  const allowed = (state: ReturnType<typeof pair>, persons?: ('me' | 'partner')[]) =>
    kinds.filter((kind) => aiSourceAllowed(state, kind, persons));
  const withoutChat = consent({ sources: { ...all, chat: false } });
  expect(allowed(pair(consent(), withoutChat))).toEqual(['nuances', 'mood', 'answers', 'notes']);
  expect(allowed(pair(consent()))).toEqual(['nuances', 'mood']);
  expect(allowed(pair(consent()), ['me'])).toEqual(kinds);
  expect(allowed(pair(consent(), consent()), [])).toEqual([]);
  expect(allowed(pair())).toEqual([]);
  expect(aiSourceAllowed(pair(consent(), consent()), 'constructor' as AiSourceKind)).toBe(false);
});

test('the day of a mood begins at six in the given zone', () => {
  const early = Date.UTC(2023, 11, 31, 21, 30);
  expect(aiMoodDay(early, 'Europe/Moscow')).toBe('2023-12-31');
  expect(aiMoodDay(early, 'Asia/Tokyo')).toBe('2024-01-01');
});

test('selections pause while somebody wants to be alone, and for that day only', () => {
  const paused = (at: number) =>
    aiSelectionPaused({ moods: { me: null, partner: { value: 'Норм', need: 'space', at } } } as Pick<
      PairState,
      'moods'
    >);
  expect([paused(Date.now()), paused(Date.now() - 864e5)]).toEqual([true, false]);
});
