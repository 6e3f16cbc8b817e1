import type { RecommendationTag } from '@/domain/catalogue/types';
import type { MoodRecord } from '@/domain/records/moods';
import { moodRule } from './moodRules';
import { moodRules, recommendationTags } from './moodVocabulary';

/** By tag, the ids under which earlier versions stored the same need. */
const olderNeeds: Record<RecommendationTag, readonly string[]> = {
  support: ['help', 'listen', 'solve', 'presence', 'rest', 'quiet'],
  warmth: ['words', 'hugs', 'kisses', 'touch', 'massage'],
  talk: ['call', 'voice'],
  play: ['distract'],
  novelty: ['out', 'surprise', 'home'],
  flirt: ['fantasies'],
};

export function needTag(need?: string | null): RecommendationTag | undefined {
  return recommendationTags.find((tag) => need === tag || (need && olderNeeds[tag].includes(need)));
}

export type NeedPriorities = { primary: RecommendationTag; secondary?: RecommendationTag };

type Mood = Pick<MoodRecord, 'value' | 'need' | 'care'>;

/** Somebody who feels low has strength for light things only. */
export const isLowMood = ({ value }: Mood): boolean => moodRule(value)?.maxEnergy === 1;

const isSteadyMood = ({ value }: Mood): boolean =>
  moodRules.some((rule) => rule.value === value && rule.maxEnergy === 3);

/** Which of two different needs goes first. */
const priorities: readonly RecommendationTag[] = ['support', 'talk', 'warmth', 'flirt', 'play', 'novelty'];

/** What the pair needs today, or null when nobody said or somebody wants to be alone. */
export function matchNeeds(moods: readonly Mood[]): NeedPriorities | null {
  if (moods.some(({ need, care }) => need === 'space' || care === 'space')) return null;
  const needs = moods.flatMap((mood) => {
    const tag = needTag(mood.need);
    return tag ? [{ mood, tag }] : [];
  });

  let primary = priorities.find((candidate) => needs.some(({ tag }) => tag === candidate));
  if (!primary) return null;
  const urgent = primary === 'support' || primary === 'talk';
  if (!urgent && needs.length === 2 && needs.some(({ mood }) => isSteadyMood(mood))) {
    // Of the two needs, that of whoever feels worse goes first.
    primary = needs.find(({ mood }) => isLowMood(mood))?.tag ?? primary;
  }
  const secondary = needs.find(({ tag }) => tag !== primary)?.tag;
  return secondary ? { primary, secondary } : { primary };
}
