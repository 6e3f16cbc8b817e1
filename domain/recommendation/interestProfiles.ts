import { skippedAnswer } from '@/domain/activities/answers';
import { isQuestionCategory } from '@/domain/activities/questionCategories';
import { scenarioStepRevealed } from '@/domain/activities/questionSteps';
import { type AiCardRules, aiCardAllowed } from '@/domain/ai/aiCards';
import { isAiCardId } from '@/domain/ai/aiSources';
import { remembered } from '@/domain/base/remembered';
import {
  catalogueCollection,
  catalogueMaterial,
  materialQuestionCategory,
  materialSelectionProfile,
} from '@/domain/catalogue/liveCatalogue';
import type {
  IndexedMaterial,
  QuestionCategoryId,
  RecommendationTag,
  SelectionIntent,
} from '@/domain/catalogue/types';
import { recommendationTags } from '@/domain/moods/moodVocabulary';
import { myNuancesGameId } from '@/domain/questionnaire/questionnaire';
import type { DateSession } from '@/domain/records/dates';
import type { GuessGame, TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import {
  interestExplorationShare,
  interestHistoryLimit,
  interestSelectionWeight,
} from './selectionConstants';

/**
 * What a person has done lately is a weak sign of what they like. It makes similar activities come up a
 * little more often.
 */

export type InterestSignals = {
  directions: readonly RecommendationTag[];
  methods: readonly SelectionIntent[];
  effort: number;
  adult: boolean;
  /** Ids of the collections that hold the activity. Absent when it isn't from the catalogue. */
  collections?: readonly string[];
};

/** What a person's latest activities were like: for each direction, method and so on, its share from 0 to 1. */
export type InterestProfile = {
  samples: number;
  directions: Partial<Record<RecommendationTag, number>>;
  methods: Partial<Record<SelectionIntent, number>>;
  effort: Record<number, number>;
  collections: Record<string, number>;
  adult: number;
};

export type InterestProfiles = Record<Person, InterestProfile>;

export type InterestState = AiCardRules &
  Pick<PairState, 'aiCards' | 'scenarioSessions' | 'dateSessions' | 'tableGames' | 'guessGames'>;

// What an activity is about

const directionOfCategory: Record<QuestionCategoryId, RecommendationTag> = {
  care: 'support',
  us: 'talk',
  habits: 'talk',
  plans: 'novelty',
  values: 'talk',
  humor: 'play',
  flirt: 'flirt',
  sex: 'flirt',
};

export const materialInterestSignals = remembered((material: IndexedMaterial): InterestSignals => {
  const { energy, intents = [], sexual } = materialSelectionProfile(material);
  const directions = new Set<RecommendationTag>();
  for (const id of material.collectionIds) {
    const { primary, secondary } = catalogueCollection(id)?.recommendationTags ?? {};
    if (primary) directions.add(primary);
    if (secondary) directions.add(secondary);
  }
  if (directions.size === 0)
    directions.add(directionOfCategory[materialQuestionCategory(material)] ?? 'talk');
  return {
    directions: [...directions],
    methods: intents,
    effort: energy,
    adult: sexual,
    collections: material.collectionIds,
  };
});

// What a person has taken part in

type Part = {
  /** The person chose or started it. */
  selected: boolean;
  signals: InterestSignals;
};

type Participation = Part & { id: string; at: number };

/** What the person has taken part in lately, newest first. */
function participations(state: InterestState, person: Person, timeZone?: string | null): Participation[] {
  return [
    ...latest('scenario', state.scenarioSessions, (session) => sessionPart(state, session, person, timeZone)),
    ...latest('date', state.dateSessions ?? [], (date) => datePart(date, person)),
    ...latest('guess', state.guessGames, (game) => guessGamePart(state, game, person)),
    ...latest('table', played[person](state.tableGames), ({ game }) => tableGamePart(state, game, person)),
  ]
    .filter(({ at }) => at > 0 && Number.isFinite(at))
    .sort(newestFirst)
    .slice(0, interestHistoryLimit);
}

const newestFirst = (a: { id: string; at: number }, b: { id: string; at: number }): number =>
  b.at - a.at || a.id.localeCompare(b.id);

type Timed = { id: string; createdAt: number; endedAt?: number };

const timeOf = ({ endedAt, createdAt }: Timed): number => endedAt ?? createdAt;

/** Memoized: sorting years of sessions on every change of the pair's state would be felt. */
const sorted = remembered((items: readonly Timed[]) =>
  [...items].sort((a, b) => timeOf(b) - timeOf(a) || a.id.localeCompare(b.id)),
);

/** What the person has last taken part in, of one kind. `participations` drops all beyond `interestHistoryLimit`. */
function latest<Item extends Timed>(
  kind: string,
  items: readonly Item[],
  partOf: (item: Item) => Part | undefined,
): Participation[] {
  const found: Participation[] = [];
  for (const item of sorted(items) as Item[]) {
    const part = partOf(item);
    if (!part) continue;
    found.push({
      id: `${kind}:${item.id}`,
      at: timeOf(item),
      selected: part.selected,
      signals: part.signals,
    });
    if (found.length === interestHistoryLimit) break;
  }
  return found;
}

function sessionPart(
  state: InterestState,
  session: ScenarioSession,
  person: Person,
  timeZone?: string | null,
): Part | undefined {
  const { gameId, cards, invitedBy } = session;
  if (gameId === myNuancesGameId || session.cancelledAt || session.agreementDeclinedAt) return undefined;
  if (session.interaction === 'one-way' && (session.organizer ?? invitedBy) !== person) return undefined;
  const answered = cards.filter(({ id }) => {
    const answer = session.answers[id]?.[person];
    return answer?.trim() && answer !== skippedAnswer && scenarioStepRevealed(session, id);
  });
  if (answered.length === 0) return undefined;

  const invited = invitedBy === person;
  const material =
    catalogueMaterial(gameId) ??
    catalogueMaterial(session.catalogueId) ??
    catalogueMaterial(session.sourceQuestionId);
  if (material) {
    if (!session.endedAt && (material.date || material.format === 'scenario')) return undefined;
    return { selected: invited && !session.taskDay, signals: materialInterestSignals(material) };
  }

  const card = state.aiCards?.find(({ id }) => answered.some((each) => each.id === id));
  if (card) {
    if (!aiCardAllowed(state, card, person, false, timeZone)) return undefined;
    const { direction, effort, adult } = card;
    return { selected: false, signals: { directions: [direction], methods: [], effort, adult } };
  }

  const category = session.activityKind === 'question' ? session.questionCategory : undefined;
  if (!isQuestionCategory(category) || cards.some(({ id }) => isAiCardId(id))) return undefined;
  const adult = category === 'flirt' || category === 'sex';
  const directions = [directionOfCategory[category]];
  return { selected: invited, signals: { directions, methods: [], effort: 1, adult } };
}

function datePart(date: DateSession, person: Person): Part | undefined {
  const material = date.endedAt ? catalogueMaterial(date.materialId) : undefined;
  return material && { selected: date.startedBy === person, signals: materialInterestSignals(material) };
}

const gameSignals = (adult: boolean): InterestSignals => ({
  directions: adult ? ['flirt', 'play'] : ['play'],
  methods: [adult ? 'flirt' : 'humor'],
  effort: 1,
  adult,
});

function tableGamePart(state: InterestState, game: TableGame, person: Person): Part | undefined {
  if (game.detailsPending || !game.participants.includes(person)) return undefined;
  // A game on one phone counts only for its owner, and only on the owner's phone: the partner's doesn't know of it.
  const owned = game.owner === person;
  if (game.mode === 'one-device' && !(owned && person === state.activePerson)) return undefined;
  return { selected: owned, signals: gameSignals(game.gameId.startsWith('wish-cards-')) };
}

/** The table games, each with the time of the person's last move. A round of tic-tac-toe counts as a move of both. */
const playedBy = (person: Person) =>
  remembered((games: readonly TableGame[]) =>
    games.map((game) => {
      const moves = [...(game.truth?.history ?? []), ...(game.wish?.history ?? [])];
      const own = moves.filter(({ by, skipped }) => by === person && !skipped);
      const last = [...(game.ticHistory ?? []), ...own].reduce((time, { at }) => Math.max(time, at), 0);
      return { id: game.id, createdAt: last, game };
    }),
  );

const played = { me: playedBy('me'), partner: playedBy('partner') };

function guessGamePart(state: InterestState, game: GuessGame, person: Person): Part | undefined {
  const { first, mode } = game;
  if (game.detailsPending || game.stage !== 'complete' || !game.endedAt) return undefined;
  if (mode !== 'two-devices' && first !== state.activePerson) return undefined;
  return { selected: first === person, signals: gameSignals(game.adult) };
}

// What a person likes, and how this changes what is proposed

/** Added to the total weight that the shares are divided by, so that a few participations don't count as a habit. */
const RESERVE = 4;

export function activityInterestProfiles(state: InterestState, timeZone?: string | null): InterestProfiles {
  return {
    me: profileOf(participations(state, 'me', timeZone)),
    partner: profileOf(participations(state, 'partner', timeZone)),
  };
}

function profileOf(parts: readonly Participation[]): InterestProfile {
  const directions: Sums<RecommendationTag> = new Map();
  const methods: Sums<SelectionIntent> = new Map();
  const effort: Sums<number> = new Map();
  const collections: Sums<string> = new Map();
  let adult = 0;
  let total = RESERVE;
  for (const { selected, signals } of parts) {
    const weight = selected ? interestSelectionWeight : 1;
    total += weight;
    divide(weight, signals.directions, directions);
    divide(weight, signals.methods, methods);
    divide(weight, signals.collections ?? [], collections);
    divide(weight, [signals.effort], effort);
    if (signals.adult) adult += weight;
  }
  return {
    samples: parts.length,
    directions: shares(directions, total),
    methods: shares(methods, total),
    effort: shares(effort, total),
    collections: shares(collections, total),
    adult: shareOf(adult, total),
  };
}

type Sums<Key> = Map<Key, number>;

function divide<Key>(weight: number, keys: readonly Key[], sums: Sums<Key>): void {
  for (const key of keys) sums.set(key, (sums.get(key) ?? 0) + weight / keys.length);
}

function shares<Key extends string | number>(sums: Sums<Key>, total: number): Record<Key, number> {
  const result = {} as Record<Key, number>;
  for (const [key, sum] of sums) result[key] = shareOf(sum, total);
  return result;
}

const shareOf = (sum: number, total: number): number => Math.round((sum / total) * 1000) / 1000;

/** How much more often an activity comes up because of what both have done: from 1 to 3.25. */
export function activityInterestWeight(profiles: InterestProfiles, signals: InterestSignals): number {
  const known = [profiles.me, profiles.partner].filter(({ samples }) => samples > 0);
  if (known.length === 0) return 1;
  const affinity = known.reduce((sum, profile) => sum + affinityTo(profile, signals), 0) / known.length;
  return interestExplorationShare + (1 - interestExplorationShare) * (1 + 3 * affinity);
}

function affinityTo(profile: InterestProfile, signals: InterestSignals): number {
  const { directions, methods, effort, collections = [] } = signals;
  return Math.min(
    1,
    0.6 * highest(profile.directions, directions) +
      0.2 * highest(profile.collections, collections) +
      0.1 * highest(profile.methods, methods) +
      0.1 * highest(profile.effort, [effort]),
  );
}

const highest = <Key extends string | number>(shares: Partial<Record<Key, number>>, keys: readonly Key[]) =>
  keys.reduce((best, key) => Math.max(best, shares[key] ?? 0), 0);

/**
 * The interests of the two as a text. A device stores it with its `RecommendationDeck`, and draws the later cards anew
 * when it has changed.
 */
export function activityInterestsContext(state: InterestState): string {
  const { me, partner } = activityInterestProfiles(state);
  return JSON.stringify(
    [me, partner].map(({ samples, directions, collections, methods, effort, adult }) => [
      samples,
      recommendationTags.map((tag) => directions[tag] ?? 0),
      collections,
      methods,
      effort,
      adult,
    ]),
  );
}
