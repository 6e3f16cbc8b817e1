import { aiPreferences, aiSourceAllowed } from '@/domain/ai/aiConsent';
import { serverNow } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { catalogueCollection, collectionAdult } from '@/domain/catalogue/liveCatalogue';
import type { RecommendationTag } from '@/domain/catalogue/types';
import { recommendationTags } from '@/domain/moods/moodVocabulary';
import { matchNeeds, type NeedPriorities } from '@/domain/moods/needTags';
import { todaysMood } from '@/domain/moods/todaysMoods';
import { persons } from '@/domain/pair/persons';
import {
  activityInterestProfiles,
  type InterestProfile,
  type InterestProfiles,
  type InterestState,
} from './interestProfiles';

/** The interests of a pair, as the server tells them to the service that writes new questions and activities for it. */

export type DirectionPolicy = Partial<NeedPriorities> & {
  /** Whether the needs in `allowed` follow from the moods of today, or from what the two have done lately. */
  reason: 'today' | 'history';
  allowed: RecommendationTag[];
};

type GenerationInterests = Omit<InterestProfile, 'collections'> & {
  /** The largest first. */
  collections: { title: string; weight: number }[];
};

const MOST_COLLECTIONS = 6;
/** With fewer participations a profile says too little. */
const FEWEST_SAMPLES = 3;

/** By the pair's main need: which needs new questions for the pair may serve. */
const neighbours: Record<RecommendationTag, readonly RecommendationTag[]> = {
  support: ['support', 'talk', 'warmth'],
  warmth: ['warmth', 'talk', 'flirt'],
  talk: ['talk', 'play', 'novelty'],
  play: ['play', 'novelty', 'talk'],
  novelty: ['novelty', 'play', 'flirt'],
  flirt: ['flirt', 'play', 'novelty'],
};

export function generationActivityInterests(
  state: InterestState,
  timeZone?: string | null,
): Record<Person, GenerationInterests> & { directionPolicy: DirectionPolicy } {
  const profiles = activityInterestProfiles(state, timeZone);
  const told = (profile: InterestProfile): GenerationInterests => ({
    ...profile,
    // No collections for adults: the questions written from these interests also reach the partner, who may have 18+
    // switched off.
    collections: Object.entries(profile.collections)
      .filter(([id]) => !collectionAdult(id))
      .sort(([, a], [, b]) => b - a)
      .slice(0, MOST_COLLECTIONS)
      .flatMap(([id, weight]) => {
        const title = catalogueCollection(id)?.title;
        return title ? [{ title, weight }] : [];
      }),
  });
  return {
    me: told(profiles.me),
    partner: told(profiles.partner),
    directionPolicy: generationDirectionPolicy(state, timeZone, profiles),
  };
}

export function generationDirectionPolicy(
  state: InterestState,
  timeZone?: string | null,
  profiles: InterestProfiles = activityInterestProfiles(state, timeZone),
): DirectionPolicy {
  const moods = persons
    .filter((person) => aiPreferences(state, person).enabled)
    .flatMap((person) => todaysMood(state, person, serverNow(), timeZone) ?? []);
  const needs = matchNeeds(moods);
  if (needs) return { ...needs, reason: 'today', allowed: around(needs) };

  const telling = aiSourceAllowed(state, 'answers')
    ? [profiles.me, profiles.partner].filter(({ samples }) => samples >= FEWEST_SAMPLES)
    : [];
  const [primary, secondary] = recommendationTags
    .map((tag) => ({ tag, score: telling.reduce((sum, { directions }) => sum + (directions[tag] ?? 0), 0) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ tag }) => tag);
  if (!primary) return { reason: 'history', allowed: [...recommendationTags] };
  const favourites = secondary ? { primary, secondary } : { primary };
  return { ...favourites, reason: 'history', allowed: around(favourites) };
}

const around = ({ primary, secondary }: NeedPriorities): RecommendationTag[] => [
  ...new Set([...neighbours[primary], ...(secondary ? [secondary] : [])]),
];
