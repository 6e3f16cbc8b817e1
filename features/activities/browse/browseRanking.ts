import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { recommendationTags } from '@/domain/moods/moodVocabulary';
import { persons } from '@/domain/pair/persons';
import { nuancesRecommendationContext } from '@/domain/recommendation/questionnaireWeights';
import type { RandomSource } from '@/domain/recommendation/randomDraws';
import { recommendationOrder } from '@/domain/recommendation/recommendationOrder';
import type { MoodValue } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { currentMood } from '@/store/moods/currentMood';
import { moodContext } from '@/store/moods/moodCandidates';
import { activityItems, type BrowseItem } from './browseItems';
import { rankedMixedItems } from './rankedMixedItems';

/** The order of the two sections, "mixed" and "spark", that begin with what suits the pair's moods of today. */

const strongMoods: readonly MoodValue[] = ['Хочу секса', 'Хочу нежности', 'Хочу приключений', 'Скучаю'];
const tagNeeds: readonly string[] = [...recommendationTags, 'space'];
const SEEN_FOR = 7 * 24 * 60 * 60 * 1000;

/** Whether one of the two has a mood or need that only `rankedMixedItems` considers, and not `recommendationOrder`. */
function moodsDecide(state: PairState, now: number): boolean {
  return persons.some((person) => {
    const mood = currentMood(state, person, now);
    if (!mood) return false;
    return (
      strongMoods.includes(mood.value) || (mood.need ? !tagNeeds.includes(mood.need) : Boolean(mood.care))
    );
  });
}

function itemsOfKeys(state: PairState, keys: string[]): BrowseItem[] {
  const items = new Map(activityItems(state).map((item) => [item.key, item]));
  return keys.flatMap((key) => items.get(key) ?? []);
}

export function mixedItems(
  state: PairState,
  now: number = serverNow(),
  random: RandomSource = Math.random,
  personalize = false,
): BrowseItem[] {
  if (moodsDecide(state, now))
    return rankedMixedItems(state, now, random, personalize).map(({ item }) => item);
  return itemsOfKeys(state, recommendationOrder(state, now, random, { strict: !personalize, personalize }));
}

/** The cards of the section "spark": first those that suit the moods, and among these those not seen lately. */
export function sparkItems(
  state: PairState,
  now: number = serverNow(),
  random: RandomSource = Math.random,
): BrowseItem[] {
  const recent = state.activitySpark.recent[state.activePerson];
  if (!moodsDecide(state, now)) {
    const seen = recent.map(({ key }) => key);
    return itemsOfKeys(state, recommendationOrder(state, now, random, { seen, personalize: true }));
  }
  const lately = new Map(recent.filter(({ at }) => at >= now - SEEN_FOR).map(({ key, at }) => [key, at]));
  // A card that wasn't seen within `SEEN_FOR` gets a time before all others, so that it comes first. Cards with the
  // same time keep the order of `rankedMixedItems`.
  const seenAt = ({ key }: BrowseItem) => lately.get(key) ?? now - SEEN_FOR - 1;
  return rankedMixedItems(state, now, random, true)
    .sort((a, b) => Number(b.matches) - Number(a.matches) || seenAt(a.item) - seenAt(b.item))
    .map(({ item }) => item);
}

/** Returns a text that changes whenever the cards of a section need a new order. */
export function browseContext(state: PairState, section: string, now: number = serverNow()): string {
  if (section !== 'mixed' && section !== 'spark') return dayStamp(now);
  const moods = `${state.activePerson}:${moodContext(state, now)}`;
  return section === 'mixed' ? moods : `${moods}:${JSON.stringify(nuancesRecommendationContext(state))}`;
}
