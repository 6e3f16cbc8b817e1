/*
 * Checks how a stored mood, with its optional need and care, turns into a day, a label, a text for
 * the partner and limits on activities. Lookups go through the current table first and then the
 * older ones, so both old and new records are covered. The last group runs two filters:
 * `moodProfileFits` hands over to `recommendationFits` when all moods are current and one has a
 * recommendation tag as its need, and otherwise applies the limits of each mood itself.
 */
import { withTimeZone } from '@/domain/base/localTime';
import type { SelectionProfile } from '@/domain/catalogue/types';
import type { MoodRecord } from '@/domain/records/moods';
import {
  isKnownMood,
  isMoodSaveDay,
  moodAttentionText,
  moodCare,
  moodDayStamp,
  moodDetail,
  moodLabel,
  moodNeedOption,
  moodProfileFits,
  moodSelection,
  moodWantsSpace,
  normalizeMoodNeed,
  recommendationFits,
} from './moodRules';
import { moodNeeds } from './moodVocabulary';
import { legacyMoodRules, oldMoodRules } from './olderMoods';

const mood = (value: MoodRecord['value'], fields: Partial<MoodRecord> = {}): MoodRecord => ({
  value,
  at: 0,
  ...fields,
});
/**
 * Stays within the limits of every low mood, so a case can spread it and change just the field it
 * is about. It has no intents, so it can't meet a need that asks for one.
 */
const calm: SelectionProfile = {
  energy: 1,
  gentle: true,
  adventure: false,
  sexual: false,
  home: true,
  preparation: false,
};

test('the day of a mood begins at six in the morning', () => {
  withTimeZone('Europe/Moscow', () => {
    const days = ['2024-03-01T02:59:00Z', '2024-03-01T03:00:00Z'].map((time) =>
      moodDayStamp(Date.parse(time)),
    );
    // Moscow is three hours ahead of UTC, so these times are 05:59 and 06:00 there. The first
    // still belongs to the day before, which is February 29 in a leap year.
    expect(days).toEqual(['2024-02-29', '2024-03-01']);
    const accepted = (time: string) =>
      ['2026-05-01', '2026-05-02'].filter((day) => isMoodSaveDay(day, Date.parse(time)));
    // At 03:00 in Moscow the mood day is still May 1 while the calendar says May 2, so both are
    // accepted. At noon the two agree.
    expect(accepted('2026-05-02T00:00:00Z')).toEqual(['2026-05-01', '2026-05-02']);
    expect(accepted('2026-05-02T09:00:00Z')).toEqual(['2026-05-02']);
  });
});

test('moods and needs of every version are known, the newest first', () => {
  expect(['Норм', 'Хочу секса', 'Скучаю', 'Иначе'].map(moodLabel)).toEqual([
    'В порядке',
    'Хочу пошалить',
    'Скучаю по тебе',
    'Иначе',
  ]);
  // Rules are found by comparing `value`, so the name of an inherited object property such as
  // "constructor" matches nothing.
  expect([undefined, 'constructor', 'Иначе'].some(isKnownMood)).toBe(false);
  expect(moodNeeds.get('Норм')?.map(({ id }) => id)).toEqual([
    'support',
    'warmth',
    'talk',
    'play',
    'novelty',
    'flirt',
    'space',
  ]);
  // The current table has "support" and wins with its title. The other three needs aren't in it
  // and have to be found in the older tables or among the extra needs.
  for (const [value, need, title] of [
    ['Грустно', 'support', 'Поддержки'],
    ['Грустно', 'listen', 'Выслушай меня'],
    ['Хочу нежности', 'massage', 'Сделай мне массаж'],
    ['На нуле', 'quiet', 'Давай проведём тихий вечер'],
  ]) {
    expect(moodNeedOption(value, need)?.title).toBe(title);
  }
  const needs = [
    normalizeMoodNeed('Грустно', 'space'),
    normalizeMoodNeed('Грустно', 5),
    normalizeMoodNeed('Норм', ''),
  ];
  expect(needs).toEqual(['space', undefined, undefined]);
});

test('each need of the older tables has an answer', () => {
  const needs = [...legacyMoodRules, ...oldMoodRules].flatMap((rule) => rule.needs);
  // `moodAttentionText` returns the reply of a chosen need without a fallback, so an empty one
  // would leave the partner without a text.
  expect(needs.filter(({ reply }) => !reply)).toEqual([]);
});

test('a need tells whether company is wanted, and counts only when a person feels bad', () => {
  // In order: the need outweighs `care`, a need without the space mode means support, `care`
  // decides when there is no need, and a mood outside the distress list gives nothing.
  expect([
    moodCare('Грустно', 'space', 'support'),
    moodCare('Тревожно', 'talk'),
    moodCare('Всё бесит', undefined, 'space'),
    moodCare('Норм', 'space', 'space'),
  ]).toEqual(['space', 'support', 'space', undefined]);
  // A need for space counts in any mood, but `care` passes through `moodCare`, which ignores it
  // here.
  expect(moodWantsSpace(mood('Норм', { need: 'space' }))).toBe(true);
  expect(moodWantsSpace(mood('Норм', { care: 'space' }))).toBe(false);
  // The mood alone would give energy 1, home only and gentle. The need replaces all three, which
  // works for `false` too because the limits are merged with `??`.
  expect(moodSelection(mood('Всё бесит', { need: 'out' }))).toEqual({
    maxEnergy: 2,
    homeOnly: false,
    gentle: false,
    prefer: ['outdoors', 'distraction'],
    specific: true,
    space: false,
    unclear: false,
  });
});

test('what a mood says to the other one', () => {
  const moods = [{ need: 'listen', care: 'support' }, { care: 'support' }, { care: 'space' }, {}] as const;
  expect(moods.map((fields) => moodDetail(mood('Тревожно', fields)))).toEqual([
    'Выслушай меня',
    'Мне нужна поддержка',
    'Хочу побыть в одиночестве',
    undefined,
  ]);
  // With neither need nor care a distress mood is unclear, so the text asks which of the two would
  // help.
  expect(moodAttentionText(mood('Тревожно'))).toBe(
    'Как тебе сейчас лучше: побыть рядом или дать пространство?',
  );
  expect(moodAttentionText(null)).toBe(moodAttentionText(mood('Норм')));
});

describe('which activities suit the moods', () => {
  const sexual = { ...calm, energy: 3, sexual: true } as const;
  // This value isn't in the current table, so `moodProfileFits` never hands these cases over to
  // `recommendationFits`.
  const want = mood('Хочу секса');

  test.each<[string, MoodRecord[], SelectionProfile, boolean]>([
    ['no moods, nothing sexual', [], { ...calm, energy: 3 }, true],
    ['no moods, sexual', [], sexual, false],
    ['sad without a word on company', [mood('Грустно')], calm, false],
    ['sad and in need of support', [mood('Грустно', { care: 'support' })], calm, true],
    ['sad, out of the house', [mood('Грустно', { care: 'support' })], { ...calm, home: false }, false],
    ['one wants sex', [want], sexual, false],
    ['both want sex', [want, want], sexual, true],
    ['both want sex, nothing sexual', [want, want], calm, false],
    [
      'an older need that the activity meets',
      [mood('Тревожно', { need: 'listen' })],
      { ...calm, intents: ['listening'] },
      true,
    ],
    ['an older need that it does not meet', [mood('Тревожно', { need: 'listen' })], calm, false],
    // With a current need only the limits of `recommendationFits` hold: no intent has to match.
    ['a current need', [mood('Норм', { need: 'warmth' }), mood('Грустно')], { ...calm, home: false }, true],
    [
      'a current need and no company',
      [mood('Норм', { need: 'warmth' }), mood('Норм', { need: 'space' })],
      calm,
      false,
    ],
  ])('%s', (_, moods, profile, fits) => {
    expect(moodProfileFits(moods, profile)).toBe(fits);
  });

  test('both want sex, and everything may be shown', () => {
    // The third argument lifts the rule that two such moods admit sexual activities only.
    expect(moodProfileFits([want, want], { ...calm, energy: 3 }, true)).toBe(true);
  });

  test('recommendations spare whoever feels low', () => {
    const fits = (moods: MoodRecord[], change: Partial<SelectionProfile>) =>
      recommendationFits(moods, { ...calm, ...change });
    // Being out of energy is the one low mood that doesn't demand a gentle activity; adding a sad
    // partner brings the demand back.
    expect(fits([mood('На нуле')], { gentle: false })).toBe(true);
    expect(fits([mood('На нуле'), mood('Грустно')], { gentle: false })).toBe(false);
    expect(fits([mood('Норм'), mood('На нуле')], { energy: 2 })).toBe(false);
    // One steady partner can do the preparing, though the energy limit of 1 still holds for the
    // pair.
    expect(fits([mood('Норм'), mood('На нуле')], { preparation: true })).toBe(true);
    expect(fits([mood('На нуле')], { preparation: true })).toBe(false);
    // Here `care` alone rules everything out, even in a mood where `moodWantsSpace` would ignore
    // it.
    expect(fits([mood('Норм', { care: 'space' })], {})).toBe(false);
  });
});
