import { assignedTask } from '@/domain/activities/dailyTasks';
import { dates } from '@/domain/activities/texts/builtInDates';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { SelectionProfile } from '@/domain/catalogue/types';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { persons } from '@/domain/pair/persons';
import {
  activityInterestProfiles,
  activityInterestWeight,
  materialInterestSignals,
} from '@/domain/recommendation/interestProfiles';
import { nuanceWeights } from '@/domain/recommendation/questionnaireWeights';
import type { RandomSource } from '@/domain/recommendation/randomDraws';
import type { MaterialReference } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { favoriteKey } from '@/store/favourites';
import { currentMood } from '@/store/moods/currentMood';
import { latestChoices, moodCandidates } from '@/store/moods/moodCandidates';
import { materialKey } from '@/store/moods/moodMaterials';
import { isAdultBrowseItem } from './browseAccess';
import { activityItems, type BrowseItem } from './browseItems';

export type RankedItem = {
  item: BrowseItem;
  /** Whether it suits the pair's moods of today. */
  matches: boolean;
  /** The lowest comes first. */
  score: number;
};

const FAVOURITE_BONUS = 35;
/** For a tired pair, activities that take fewer minutes than this are more likely to come early. */
const SHORT_MINUTES = 12;

/**
 * Puts the items in a random order by their weights: an item of twice the weight has twice the chance to come before
 * another. Those that suit the moods come before all others.
 */
export function rankedMixedItems(
  state: PairState,
  now: number,
  random: RandomSource,
  personalize: boolean,
): RankedItem[] {
  const items = activityItems(state).filter((item) => !personalize || isConversation(item));
  const references = new Map(items.map(referenceOf).map((reference) => [materialKey(reference), reference]));
  const options = { includeNonsexual: personalize, useKnownMoods: personalize };
  const suiting = moodCandidates(state, now, [...references.values()], true, options);
  const candidates = new Map(suiting.map((candidate) => [candidate.key, candidate]));

  const tired = persons
    .map((person) => currentMood(state, person, now))
    .some((mood) => mood?.value === 'На нуле' || mood?.need === 'quiet');
  const favourites = new Set(state.favoriteActivities.map(favoriteKey));
  const plans = personalize ? planProfiles(state, now) : [];
  const leftOut = personalize ? refused(state) : tooTiring(state, now, tired);
  const multiplier = personalize ? personalWeight(state, now) : () => 1;

  return items
    .flatMap((item): RankedItem[] => {
      const candidate = candidates.get(materialKey(referenceOf(item)));
      if ((!candidate && !personalize) || leftOut(item)) return [];
      const base =
        (candidate?.priority || 1) +
        (isFavourite(item, favourites) ? FAVOURITE_BONUS : 0) +
        (tired ? Math.max(0, SHORT_MINUTES - minutesOf(item)) : 0) +
        (candidate ? Math.max(0, ...plans.map((plan) => likeness(plan, candidate.profile))) : 0);
      const weight = Math.max(1, base) * multiplier(item);
      return [{ item, matches: Boolean(candidate), score: -Math.log(Math.max(0.000001, random())) / weight }];
    })
    .sort((a, b) => Number(b.matches) - Number(a.matches) || a.score - b.score);
}

const isConversation = (item: BrowseItem) =>
  item.kind === 'game' ? item.section === 'scenarios' : item.kind !== 'date';

/** The reference by which `moodCandidates` and the pair's `moodFeedback` know an item. */
function referenceOf(item: BrowseItem): MaterialReference {
  if (item.kind === 'task') return { kind: 'task', id: `catalog:${item.id}` };
  if (item.kind !== 'question') return { kind: item.kind, id: item.id };
  const { category, sourceGameId } = item.question;
  if (category === 'flirt') return { kind: 'game', id: 'flirt' };
  return { kind: 'game', id: category === 'sex' ? 'intimate' : sourceGameId };
}

function isFavourite(item: BrowseItem, favourites: ReadonlySet<string>): boolean {
  if (item.kind === 'task') return false;
  if (item.kind === 'question')
    return favourites.has(favoriteKey({ kind: 'game', id: item.question.sourceGameId }));
  return favourites.has(favoriteKey(item));
}

/** The number with which the duration on the card begins. An item without one doesn't count as short. */
function minutesOf(item: BrowseItem): number {
  if (item.kind === 'question' || item.kind === 'task') return 3;
  const shown = item.kind === 'game' ? item.info.minutes : dates.find(({ id }) => id === item.id)?.duration;
  const minutes = Number.parseInt(shown ?? '', 10);
  return Number.isNaN(minutes) ? SHORT_MINUTES : minutes;
}

/**
 * The profiles of the pair's own wishes, lists, plans and memories that suit today's moods. Activities with a similar
 * profile get a higher weight.
 */
function planProfiles(state: PairState, now: number): SelectionProfile[] {
  return moodCandidates(state, now, undefined, true, { includeNonsexual: true, useKnownMoods: true })
    .filter(({ ref }) => ['wish', 'check', 'event', 'memory'].includes(ref.kind))
    .map(({ profile }) => profile);
}

function likeness(a: SelectionProfile, b: SelectionProfile): number {
  if (a.sexual !== b.sexual) return 0;
  return (a.gentle && b.gentle ? 6 : 0) + (a.adventure && b.adventure ? 8 : 0) + (a.home === b.home ? 4 : 0);
}

/**
 * Returns a test for the items to leave out: those for adults if the person may not see them, and those for which one
 * of the two has last said that they would like something "different".
 */
function refused(state: PairState): (item: BrowseItem) => boolean {
  const hidesAdult = !adultActivityAllowed(state);
  const choices = latestChoices(state.moodFeedback);
  return (item) => {
    if (hidesAdult && isAdultBrowseItem(item, state)) return true;
    const key = materialKey(referenceOf(item));
    return persons.some((person) => choices.get(`${person}:${key}`) === 'different');
  };
}

/** Finds the tasks to leave out: if today's task is a game, a tired pair is offered only the two lightest tasks. */
function tooTiring(state: PairState, now: number, tired: boolean): (item: BrowseItem) => boolean {
  const today = dayStamp(now);
  const busy = tired && assignedTask(today, state.dailyTasks[today]).kind === 'game';
  return (item) => busy && item.kind === 'task' && item.id !== 'notice' && item.id !== 'evening';
}

/** By how much the questionnaires, and what the pair has done lately, raise or lower the weight of a material. */
function personalWeight(state: PairState, now: number): (item: BrowseItem) => number {
  const profiles = activityInterestProfiles(state);
  const nuanceWeight = nuanceWeights(state, now);
  return (item) => {
    const material = item.kind === 'game' ? catalogueMaterial(item.id) : undefined;
    if (!material) return 1;
    return nuanceWeight(material) * activityInterestWeight(profiles, materialInterestSignals(material));
  };
}
