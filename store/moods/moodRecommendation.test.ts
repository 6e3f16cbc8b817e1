/*
 * Checks which activity a pair is recommended for its moods, how long a mood lasts and how the
 * suggestion is worded. The catalogue is replaced by five activities and the time zone is fixed,
 * so the expected order and hours don't depend on the machine. Recommendations are read by
 * stepping an index through `moodRotation`, which counts only together with the context it was
 * made for.
 */
import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials, withCatalogueUpdate } from '@/domain/catalogue/liveCatalogue';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { pairState } from '@/store/testing/pairState';
import { currentMood, moodEmoji } from './currentMood';
import { moodContext } from './moodCandidates';
import type { MoodCandidate } from './moodMaterials';
import { moodRecommendation, moodSuggestionText } from './moodRecommendation';

/**
 * Months count from zero, so this is noon UTC on 10 May, 15:00 in Moscow.
 */
const now = Date.UTC(2026, 4, 10, 12);
const mood = (value: MoodRecord['value'], need?: string): MoodRecord => ({
  value,
  at: now,
  ...(need && { need }),
});

/** Five playful activities, and nothing else in the catalogue. */
const playful = {
  version: 1,
  materials: [
    ...catalogueMaterials.map(({ id }) => ({ id, material: {}, hidden: true })),
    ...['a', 'b', 'c', 'd', 'e'].map((id) => ({
      id,
      collection_id: 'check-in-stories',
      material: { prompt: id, format: 'text' as const, adult: false },
    })),
  ],
};

/** What comes up while the pair steps through its recommendations. */
const shown = (state: PairState, steps: number) =>
  withTimeZone('Europe/Moscow', () =>
    withCatalogueUpdate(playful, () => {
      // Read once and put into each rotation below: with another context, `moodRecommendation`
      // would take index 0 and each step would show the same candidate.
      const context = moodContext(state, now);
      return Array.from({ length: steps }, (_, index) => {
        const { candidate } = moodRecommendation({ ...state, moodRotation: { context, index } }, now);
        return candidate?.ref.id;
      });
    }),
  );

test('a need is answered by the catalogue, in an order that both phones know', () => {
  const state = pairState({
    moods: { me: mood('Норм', 'play'), partner: mood('Норм') },
    wishes: [{ id: 'w', title: 'Смешное кино', subtitle: '', category: '', done: false }],
  });
  // With five candidates, the sixth step wraps round to 5 % 5 = 0, so "d" returns. The wish "w" is
  // missing because an order by needs keeps only the keys that `recommendationOrder` gives.
  const order = ['d', 'c', 'a', 'b', 'e', 'd'];
  expect(shown(state, 6)).toEqual(order);
  expect(shown({ ...state, activePerson: 'partner' }, 6)).toEqual(order);

  // Where nobody asks for anything that collections answer, the pair's own things go first.
  const others: PairState['moods'][] = [
    { me: mood('Норм'), partner: mood('Норм') },
    { me: mood('Норм', 'play'), partner: mood('Хочу приключений') },
  ];
  expect(others.map((moods) => shown({ ...state, moods }, 1))).toEqual([['w'], ['w']]);
  // No candidate is left here, and the wish doesn't step in. An index modulo a length of 0 is NaN,
  // so the lookup finds nothing and `candidate` becomes null.
  expect(shown({ ...state, moods: { me: mood('Норм', 'space'), partner: mood('Норм') } }, 1)).toEqual([
    undefined,
  ]);
});

test('a rotation counts for its own moods only', () => {
  const state = pairState({ moods: { me: mood('Норм'), partner: mood('Норм') } });
  const first = moodRecommendation(state, now);
  const other = { ...state, moodRotation: { context: 'other', index: 3 } };
  expect(moodRecommendation(other, now)).toEqual(first);
});

test('a mood counts until six in the morning', () => {
  withTimeZone('Europe/Moscow', () => {
    const state = pairState({ moods: { me: mood('Норм'), partner: { value: 'Весело' as never, at: now } } });
    const at = (time: string) => currentMood(state, 'me', Date.parse(time))?.value;
    // 05:59:59 and 06:00:00 in Moscow, on the morning after the mood was chosen.
    expect([at('2026-05-11T02:59:59Z'), at('2026-05-11T03:00:00Z')]).toEqual(['Норм', undefined]);
    expect(currentMood(state, 'partner', now)).toBeNull();
  });
  expect(['Норм', 'Хочу нежности', '', 'Весело'].map(moodEmoji)).toEqual(['🙂', '🤗', '○', '○']);
});

test('a suggestion speaks to whoever reads it', () => {
  const base = { ref: { kind: 'wish', id: 'w' }, title: 'Ужин', profile: {} } as MoodCandidate;
  const say = (fields: object) => moodSuggestionText(pairState(), { ...base, ...fields });
  // The order of the branches matters: `preparationBy` is looked at first, so the first two texts
  // win over the wish's own. The last one needs another kind than "wish", which would return
  // before `replay` is reached.
  const texts = [
    say({ preparationBy: 'me' }),
    say({ preparationBy: 'partner' }),
    say({}),
    say({ ref: { kind: 'game', id: 'draw' }, replay: true }),
  ];
  expect(texts).toEqual([
    'Предложи «Ужин». Подготовку возьми на себя; партнёр сможет просто присоединиться.',
    'Предложи «Ужин». Подготовкой займётся Олег, если согласится.',
    'В общих желаниях — «Ужин». Предложи выбрать время и попробовать вместе.',
    'В истории — «Ужин». Можно выбрать на сегодня, если обоим хочется.',
  ]);
});
