import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import { addDays, dayStamp, localParts, timeOnDay } from '@/domain/base/localTime';
import type { SelectionIntent, SelectionProfile } from '@/domain/catalogue/types';
import type { MoodCare, MoodRecord, MoodValue } from '@/domain/records/moods';
import { isRecommendationTag, type MoodNeed, type MoodRule, moodRules } from './moodVocabulary';
import { extraMoodNeeds, legacyMoodRules, oldMoodRules } from './olderMoods';

export type MoodConstraints = {
  maxEnergy: number;
  homeOnly: boolean;
  gentle: boolean;
  prefer: readonly SelectionIntent[];
  /** The person chose a need, so an activity has to meet one of `prefer`. */
  specific: boolean;
  /** The person wants to be left alone. */
  space: boolean;
  /** The person feels bad and hasn't said whether company would help. */
  unclear: boolean;
};

const MORNING_HOUR = 6;

/** The mood day of a time. It begins at six in the morning, so a mood set at night counts for the day before. */
export function moodDayStamp(time: number = serverNow()): DayStamp {
  const day = dayStamp(time);
  return localParts(time).hour < MORNING_HOUR ? addDays(day, -1) : day;
}

export const moodDayEnd = (time: number): number =>
  timeOnDay(addDays(moodDayStamp(time), 1), `0${MORNING_HOUR}:00`);

/** Whether a mood may be saved for `day`: the mood day or, from midnight to six, also the day of the calendar. */
export function isMoodSaveDay(day: DayStamp, now: number = serverNow()): boolean {
  return day === moodDayStamp(now) || day === dayStamp(now);
}

/** The newest table comes first, so that its rules win. */
const everyRule = [...moodRules, ...legacyMoodRules, ...oldMoodRules];

export function moodRule(value: unknown): MoodRule | undefined {
  return everyRule.find((rule) => rule.value === value);
}

export function isKnownMood(value: unknown): value is MoodValue {
  return moodRule(value) !== undefined;
}

export function moodLabel(value: string): string {
  return moodRule(value)?.label ?? value;
}

/** A need that was stored under an older id keeps its older title. */
export function moodNeedOption(value: unknown, need: unknown): MoodNeed | undefined {
  for (const rule of everyRule) {
    const option = rule.value === value && rule.needs.find(({ id }) => id === need);
    if (option) return option;
  }
  return extraMoodNeeds.find(({ mood, id }) => mood === value && id === need);
}

export function normalizeMoodNeed(value: unknown, need: unknown): string | undefined {
  return moodNeedOption(value, need)?.id;
}

const distressMoods: readonly unknown[] = ['Грустно', 'Всё бесит', 'Тревожно'] satisfies MoodValue[];

/** Whether a person who feels bad wants company. The need that they chose decides; without one, `care` does. */
export function moodCare(value: unknown, need: unknown, care?: MoodCare): MoodCare | undefined {
  if (!distressMoods.includes(value)) return undefined;
  const option = moodNeedOption(value, need);
  if (!option) return care;
  return option.mode === 'space' ? 'space' : 'support';
}

type Mood = Pick<MoodRecord, 'value' | 'need' | 'care'>;

export function moodDetail({ value, need, care }: Mood): string | undefined {
  const option = moodNeedOption(value, need);
  if (option) return option.title;
  if (care === 'support') return 'Мне нужна поддержка';
  if (care === 'space') return 'Хочу побыть в одиночестве';
  return undefined;
}

export function moodSelection(mood: Mood): MoodConstraints {
  const rule = moodRule(mood.value);
  const option = moodNeedOption(mood.value, mood.need);
  const care = moodCare(mood.value, mood.need, mood.care);
  return {
    maxEnergy: option?.maxEnergy ?? rule?.maxEnergy ?? 3,
    homeOnly: option?.homeOnly ?? rule?.homeOnly ?? false,
    gentle: option?.gentle ?? rule?.gentle ?? false,
    prefer: option?.intents ?? rule?.prefer ?? [],
    specific: option !== undefined,
    space: option?.mode === 'space' || care === 'space',
    unclear: distressMoods.includes(mood.value) && !care,
  };
}

export function moodWantsSpace(mood: Mood | null | undefined): boolean {
  return Boolean(mood && moodSelection(mood).space);
}

export function moodNeedsClarification(mood: Mood | null | undefined): boolean {
  return Boolean(mood && moodSelection(mood).unclear);
}

/** What the partner may write in answer to a mood. */
export function moodAttentionText(mood: Mood | null | undefined): string {
  if (mood) {
    const option = moodNeedOption(mood.value, mood.need);
    if (option) return option.reply;
    const { space, unclear } = moodSelection(mood);
    if (space) return 'Я рядом. Возьми время для себя. Напиши, когда захочешь.';
    if (unclear) return 'Как тебе сейчас лучше: побыть рядом или дать пространство?';
  }
  return 'Я о тебе думаю. Какой знак внимания тебе сейчас подошёл бы?';
}

/** Whether an activity suits today's moods of the two. There may be none, one or both. */
export function moodProfileFits(
  moods: readonly Mood[],
  profile: SelectionProfile,
  includeNonsexual = false,
): boolean {
  const current = moods.every(({ value }) => moodRules.some((rule) => rule.value === value));
  if (current && moods.some(({ need }) => isRecommendationTag(need))) {
    return recommendationFits(moods, profile);
  }

  const constraints = moods.map(moodSelection);
  if (constraints.some(({ space, unclear }) => space || unclear)) return false;
  const sex = bothWantSex(moods);
  if (profile.sexual ? !sex : sex && !includeNonsexual) return false;
  return constraints.every(
    ({ maxEnergy, homeOnly, gentle, prefer, specific }) =>
      profile.energy <= maxEnergy &&
      (!homeOnly || profile.home) &&
      (!gentle || profile.gentle) &&
      (!specific || prefer.some((intent) => profile.intents?.includes(intent))),
  );
}

const lowMoods: readonly MoodValue[] = ['На нуле', 'Грустно', 'Тревожно', 'Всё бесит'];
export const isLowMood = ({ value }: Mood): boolean => lowMoods.includes(value);
const steadyMoods: readonly MoodValue[] = ['Норм', 'На подъёме'];

/** Whether an activity suits the moods. Which need it answers doesn't count here: `recommendationOrder` weighs that. */
export function recommendationFits(moods: readonly Mood[], profile: SelectionProfile): boolean {
  if (moods.some(({ need, care }) => need === 'space' || care === 'space')) return false;
  if (profile.sexual && !bothWantSex(moods)) return false;
  const low = moods.filter(isLowMood);
  if (low.length === 0) return true;
  if (profile.energy > 1) return false;
  if (!profile.gentle && low.some(({ value }) => value !== 'На нуле')) return false;
  // Somebody has to have the strength to prepare it.
  return !profile.preparation || moods.some(({ value }) => steadyMoods.includes(value));
}

function bothWantSex(moods: readonly Mood[]): boolean {
  return moods.length === 2 && moods.every(({ value }) => value === 'Хочу секса');
}
