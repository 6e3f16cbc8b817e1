import { answeredMaterialIds } from '@/domain/activities/answeredQuestions';
import { serverNow } from '@/domain/base/clocks';
import {
  catalogueCollections,
  catalogueMaterial,
  catalogueMaterials,
  collectionMaterials,
  materialAdult,
  materialSelectionProfile,
} from '@/domain/catalogue/liveCatalogue';
import { saidOnce } from '@/domain/catalogue/saidOnce';
import type { IndexedMaterial, RecommendationTags } from '@/domain/catalogue/types';
import { recommendationFits } from '@/domain/moods/moodRules';
import { matchNeeds, type NeedPriorities } from '@/domain/moods/needTags';
import { todaysMoods } from '@/domain/moods/todaysMoods';
import { type AdultRules, adultActivityAllowed } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import {
  activityInterestProfiles,
  activityInterestWeight,
  type InterestState,
  materialInterestSignals,
} from './interestProfiles';
import { nuanceWeights } from './questionnaireWeights';
import { type RandomSource, shuffled, weightedRecommendationPick } from './randomDraws';

/**
 * Which activities a pair is offered, and in which order. With the same `seededDraws` and without `personalize`, two
 * phones come to the same order. So how many random numbers are drawn, and for what, may not change.
 */

export type OrderState = InterestState & AdultRules & Pick<PairState, 'moodFeedback' | 'personalNuances'>;

export type OrderOptions = {
  /** What the pair needs second most today counts as its first need. */
  swapped?: boolean;
  /** Keys of activities that the order leaves out. */
  without?: readonly string[];
  /** Keys of activities that the person has seen. They come after the new ones, in this order. */
  seen?: readonly string[];
  /**
   * Activities that suit the questionnaires and what both have done lately tend to come earlier. Those that the active
   * person has answered come last.
   */
  personalize?: boolean;
  /** Only what suits the needs and moods of today. */
  strict?: boolean;
};

export const materialKey = ({ id }: { id: string }): string => `game:${id}`;
const materialIdOf = (key: string) => key.slice('game:'.length);

/** What the pair needs most today, and what comes second. */
export function recommendationPriorities(
  state: Pick<PairState, 'moods'>,
  now: number = serverNow(),
  swapped = false,
): NeedPriorities | null {
  const needs = matchNeeds(todaysMoods(state, now));
  return swapped && needs?.secondary ? { primary: needs.secondary, secondary: needs.primary } : needs;
}

/**
 * Keys of materials, each once. First comes what answers today's needs, then, unless `strict`, what only suits the
 * moods, then everything else. In each of these groups, what the person has already seen comes last.
 */
export function recommendationOrder(
  state: OrderState,
  now: number = serverNow(),
  random: RandomSource = Math.random,
  { swapped, without = [], seen = [], personalize, strict }: OrderOptions = {},
): string[] {
  const weights = personalize === true ? personalWeights(state, now) : new Map<string, number>();
  const weightOf = (key: string) => weights.get(key) ?? 1;

  const keys = new Set(offeredKeys(state));
  for (const key of without) keys.delete(key);
  const answered = personalize
    ? answeredMaterialIds(state, now).flatMap((id) => {
        const key = materialKey({ id });
        return keys.delete(key) ? key : [];
      })
    : [];
  const known = seen.filter((key) => keys.delete(key));
  const needs = recommendationPriorities(state, now, swapped);
  const suitable = drawSuitable(suitableGroups(state, now, keys, weightOf), needs, weightOf, random);
  if (strict === true) return suitable;
  for (const key of suitable) keys.delete(key);
  const distance = distanceFromToday(state, now, needs);
  const others = [...shuffledByWeight([...keys], weightOf, random), ...known].map((key) => ({
    key,
    distance: distance(key),
  }));
  const order = [
    ...suitable,
    ...others.sort((a, b) => a.distance - b.distance).map(({ key }) => key),
    ...answered,
  ];
  // Activities that repeat another one's text come last, where hardly anybody gets.
  return [...new Set([...saidOnce(order, materialIdOf), ...order])];
}

function personalWeights(state: OrderState, now: number): Map<string, number> {
  const profiles = activityInterestProfiles(state);
  const nuanceWeight = nuanceWeights(state, now);
  return new Map(
    catalogueMaterials.map((material) => [
      materialKey(material),
      nuanceWeight(material) * activityInterestWeight(profiles, materialInterestSignals(material)),
    ]),
  );
}

/**
 * The keys of all activities in the catalogue, except those that one of the two has rejected. Those for adults are left
 * out as well unless the active person may see them.
 */
function offeredKeys(state: OrderState): string[] {
  const adultAllowed = adultActivityAllowed(state);
  // The last answer counts, of each person and for each material.
  const feedback = new Map(
    state.moodFeedback.map((entry) => [`${entry.person}:${entry.materialKey}`, entry.choice]),
  );
  const rejected = (key: string) =>
    // Feedback is stored under "kind:id:itemId". An activity has no item id, so its key there ends in a colon.
    feedback.get(`me:${key}:`) === 'different' || feedback.get(`partner:${key}:`) === 'different';
  return catalogueMaterials
    .filter((material) => adultAllowed || !materialAdult(material))
    .map(materialKey)
    .filter((key) => !rejected(key));
}

/** 0 for what answers the first need of today, 1 for what suits the moods without their needs, 2 for the rest. */
function distanceFromToday(state: OrderState, now: number, needs: NeedPriorities | null) {
  const moods = todaysMoods(state, now);
  const moodsAlone = moods.map(({ value }) => ({ value }));
  const answers = (material: IndexedMaterial) =>
    !needs || materialInterestSignals(material).directions.includes(needs.primary);
  return (key: string): number => {
    const material = catalogueMaterial(materialIdOf(key));
    if (!material) return 2;
    const profile = materialSelectionProfile(material);
    if (recommendationFits(moods, profile) && answers(material)) return 0;
    return recommendationFits(moodsAlone, profile) ? 1 : 2;
  };
}

/** A collection with those of its activities that haven't been picked yet. */
type Group = { tags: RecommendationTags; keys: Set<string>; weight: number };

const isOpen = ({ keys }: Group): boolean => keys.size > 0;

type WeightOf = (key: string) => number;

function meanWeight(keys: ReadonlySet<string>, weightOf: WeightOf): number {
  let sum = 0;
  for (const key of keys) sum += weightOf(key);
  return sum / keys.size;
}

/** The collections that say which needs they answer, each with those of its activities that suit today's moods. */
function suitableGroups(
  state: OrderState,
  now: number,
  available: ReadonlySet<string>,
  weightOf: WeightOf,
): Group[] {
  const moods = todaysMoods(state, now);
  return catalogueCollections.flatMap(({ id, recommendationTags: tags }) => {
    if (!tags) return [];
    const materials = collectionMaterials(id).filter(
      (material) =>
        available.has(materialKey(material)) && recommendationFits(moods, materialSelectionProfile(material)),
    );
    const keys = new Set(materials.map(materialKey));
    return keys.size > 0 ? [{ tags, keys, weight: meanWeight(keys, weightOf) }] : [];
  });
}

/**
 * Picks a random collection and one of its materials, until the collections that answer the needs are empty.
 * With two needs, three of four materials come from collections that answer both.
 */
function drawSuitable(
  groups: readonly Group[],
  needs: NeedPriorities | null,
  weightOf: WeightOf,
  random: RandomSource,
): string[] {
  const candidates = needs ? answering(needs, groups) : groups;
  const exact = candidates.filter(
    ({ tags }) => tags.primary === needs?.primary && tags.secondary === needs?.secondary,
  );
  const others = candidates.filter((group) => !exact.includes(group));

  const drawn: string[] = [];
  let bag: boolean[] = [];
  for (let open = candidates; open.length > 0; open = open.filter(isOpen)) {
    // The `bag` is also filled for a pair with a single need, which doesn't use it. That takes numbers from `random`,
    // and the later draws have to get the same ones as on a phone with an older version.
    if (needs && bag.length === 0) bag = shuffled([true, true, true, false], random);
    const preferred = needs?.secondary ? (bag.shift() ? exact : others).filter(isOpen) : open;

    const group = weightedRecommendationPick(
      preferred.length > 0 ? preferred : open,
      ({ weight }) => weight,
      random,
    );
    const key = weightedRecommendationPick([...group.keys], weightOf, random);
    drawn.push(key);
    for (const each of groups) {
      if (each.keys.delete(key)) each.weight = meanWeight(each.keys, weightOf);
    }
  }
  return drawn;
}

/**
 * The collections whose first tag is the pair's first need. If there are none, those that have it as their second tag.
 */
function answering({ primary }: NeedPriorities, groups: readonly Group[]): readonly Group[] {
  const leading = groups.filter(({ tags }) => tags.primary === primary);
  return leading.length > 0 ? leading : groups.filter(({ tags }) => tags.secondary === primary);
}

/** A weighted shuffle (Efraimidis–Spirakis), in which heavier keys tend to come first. */
function shuffledByWeight(keys: readonly string[], weightOf: WeightOf, random: RandomSource): string[] {
  if (keys.every((key) => weightOf(key) === 1)) return shuffled(keys, random);
  return keys
    .map((key) => ({ key, score: -Math.log(Math.max(0.000001, random())) / weightOf(key) }))
    .sort((a, b) => a.score - b.score)
    .map(({ key }) => key);
}
