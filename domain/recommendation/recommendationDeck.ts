import { skippedAnswer } from '@/domain/activities/answers';
import { serverNow } from '@/domain/base/clocks';
import { remembered } from '@/domain/base/remembered';
import { fieldsOf } from '@/domain/base/shapes';
import { catalogueCollections, catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { CatalogueCollection } from '@/domain/catalogue/types';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { todaysMood } from '@/domain/moods/todaysMoods';
import { persons } from '@/domain/pair/persons';
import type { DateSession } from '@/domain/records/dates';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { activityInterestsContext } from './interestProfiles';
import { nuanceCatalogueContext, nuancesRecommendationContext } from './questionnaireWeights';
import type { RandomSource } from './randomDraws';
import {
  materialKey,
  type OrderState,
  recommendationOrder,
  recommendationPriorities,
} from './recommendationOrder';
import { selectionMechanicsVersion } from './selectionConstants';

/**
 * One order of activities, kept on the device while a person goes through it. Drawing anew on every change of the
 * pair's state would shuffle the cards under their finger.
 */
export type RecommendationDeck = {
  /** The day, moods and so on for which the deck was made. When they change, the later cards are drawn anew. */
  context: string;
  /** The interests of the two when the queue was drawn. When they change, the later cards are drawn anew. */
  interests: string;
  /** The keys of the activities, in the order in which their cards are shown. */
  queue: string[];
  /** The place in `queue` of the card that is shown. */
  cursor: number;
  /** The keys of the cards shown so far. */
  viewed: string[];
  startedAt: number;
  /** Ids of the `CompletionReceipt`s for what this deck has shown and the pair has then completed. */
  completed: string[];
  /** Ids of the receipts from the 24 hours before the deck was made. They don't count as completed here. */
  baseline: string[];
  /** What the pair needs second most today comes first now, since two activities of the deck were completed. */
  swapped: boolean;
  /** The key of the card that a person has begun to answer. */
  begun?: string;
};

type DeckState = OrderState & Pick<PairState, 'activitySpark'>;

// What changes a deck of activities: the day, the moods, and what the pair has completed

/** A device stores this text with the deck and compares it later, so the order of the entries has to stay. */
export function recommendationContext(state: DeckState, now: number = serverNow()): string {
  const moods = persons.map((person) => {
    const mood = todaysMood(state, person, now);
    return mood ? [mood.value, mood.need ?? '', mood.care ?? ''] : null;
  });
  const entries = [selectionMechanicsVersion, state.activePerson, moodDayStamp(now), ...moods].map(textOf);
  const nuances = [nuanceCatalogueContext(), nuancesRecommendationContext(state)].map(textOf);
  return `[${[...entries, collectionTags(catalogueCollections), ...nuances].join()}]`;
}

const textOf = (entry: unknown): string => JSON.stringify(entry);

const collectionTags = remembered((collections: readonly CatalogueCollection[]) =>
  JSON.stringify(
    collections.map(({ id, recommendationTags: tags }) => [
      id,
      tags ? { primary: tags.primary, secondary: tags.secondary } : null,
    ]),
  ),
);

export type CompletionReceipt = {
  id: string;
  /** The key of the material, as `materialKey` makes it. */
  key: string;
  at: number;
};

export const completionReceipts = (state: ReceiptState): CompletionReceipt[] => receiptLists(state).flat();

type ReceiptState = Pick<PairState, 'activePerson' | 'scenarioSessions' | 'dateSessions'>;

/** Each list stays the same object until the sessions or dates change, so `receiptsSince` needn't filter it again. */
const receiptLists = (state: ReceiptState): CompletionReceipt[][] => [
  sessionReceipts[state.activePerson](state.scenarioSessions),
  dateReceipts(state.dateSessions ?? []),
];

const sessionReceiptsFor = (reader: Person) =>
  remembered((sessions: readonly ScenarioSession[]): CompletionReceipt[] =>
    sessions
      .filter((session) => sessionCompleted(session, reader))
      .map(({ id, gameId, rewardGameId, createdAt, endedAt }) => ({
        id: `scenario:${id}`,
        key: `game:${rewardGameId ?? gameId}`,
        at: endedAt ?? createdAt,
      })),
  );

const sessionReceipts = { me: sessionReceiptsFor('me'), partner: sessionReceiptsFor('partner') };

const dateReceipts = remembered((dates: readonly DateSession[]): CompletionReceipt[] =>
  dates
    .filter(({ endedAt }) => endedAt)
    .map(({ id, materialId, createdAt, endedAt }) => ({
      id: `date:${id}`,
      key: `game:${materialId}`,
      at: endedAt ?? createdAt,
    })),
);

function sessionCompleted(session: ScenarioSession, reader: Person): boolean {
  const { endedAt, cancelledAt, agreementDeclinedAt, cards, answers, interaction, organizer } = session;
  if (!endedAt || cancelledAt || agreementDeclinedAt || cards.length === 0) return false;
  const oneWay = interaction === 'one-way';
  if (oneWay && organizer !== reader) return false;
  return cards.every(({ id }) =>
    (oneWay ? [reader] : persons).every((person) => {
      const answer = answers[id]?.[person];
      return answer && answer !== skippedAnswer;
    }),
  );
}

// Making a deck of activities, and bringing it up to date

/** Opens the deck that the device has stored, or a new one. */
export function prepareRecommendationDeck(
  state: DeckState,
  stored: unknown,
  startedAt: number = serverNow(),
  random: RandomSource = Math.random,
): RecommendationDeck {
  if (!isDeck(stored)) return newDeck(state, startedAt, random);
  const context = recommendationContext(state, startedAt);
  if (stored.context !== context && !(hasBegun(stored) && isSameDay(stored.context, context))) {
    return newDeck(state, startedAt, random);
  }
  return updateRecommendationDeck(state, withListed(stored), startedAt, random);
}

const hasBegun = ({ queue, cursor, begun }: RecommendationDeck): boolean =>
  begun !== undefined && queue[cursor] === begun;

/** Compares what `recommendationContext` puts first: the version of the rules, the person and the day. */
function isSameDay(context: string, other: string): boolean {
  const [a, b] = [context, other].map((text) => readList(text).slice(0, 3).join());
  return a === b;
}

function readList(text: string): unknown[] {
  try {
    const list = JSON.parse(text);
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

/** The deck without activities that have left the catalogue. */
function withListed(stored: RecommendationDeck): RecommendationDeck {
  const listed = new Set(catalogueMaterials.map(materialKey));
  const queue = [...new Set(stored.queue)].filter((key) => listed.has(key));
  const shown = stored.queue[stored.cursor];
  const cursor = shown === undefined ? 0 : Math.max(0, queue.indexOf(shown));
  return { ...stored, queue, cursor };
}

function isDeck(value: unknown): value is RecommendationDeck {
  const { queue, cursor, startedAt, viewed, baseline, completed, swapped } = fieldsOf(value);
  return (
    [queue, viewed, baseline, completed].every(isTextList) &&
    Number.isInteger(cursor) &&
    (cursor as number) >= 0 &&
    Number.isFinite(startedAt) &&
    typeof swapped === 'boolean'
  );
}

const isTextList = (value: unknown): boolean =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string');

/** What the person has seen, the longest ago first. */
const recentKeys = ({ activitySpark, activePerson }: DeckState): string[] =>
  (activitySpark.recent[activePerson] ?? []).map(({ key }) => key);

/** @param kept keys of cards that the caller keeps from an earlier deck, so the new queue leaves them out */
function newDeck(
  state: DeckState,
  startedAt: number,
  random: RandomSource,
  kept: readonly string[] = [],
): RecommendationDeck {
  return {
    context: recommendationContext(state, startedAt),
    interests: activityInterestsContext(state),
    queue: recommendationOrder(state, startedAt, random, {
      without: kept,
      seen: recentKeys(state),
      personalize: true,
    }),
    cursor: 0,
    viewed: [],
    startedAt,
    completed: [],
    baseline: completionReceipts(state)
      .filter(({ at }) => at > startedAt - CLOCKS_DIFFER)
      .map(({ id }) => id),
    swapped: false,
  };
}

/** The deck after its `context` has changed. The current card stays, and so do those before it. */
function dealtAnew(
  state: DeckState,
  deck: RecommendationDeck,
  now: number,
  random: RandomSource,
): RecommendationDeck {
  const { queue, cursor, viewed, begun } = withListed(deck);
  if (!viewed.length) return newDeck(state, now, random);
  const kept = queue.slice(0, cursor + 1);
  const fresh = newDeck(state, now, random, [...viewed, ...kept]);
  return { ...fresh, queue: [...kept, ...fresh.queue], cursor, viewed, ...(begun && { begun }) };
}

/** A receipt from the partner's phone may be dated up to a day before the deck, although it came after. */
const CLOCKS_DIFFER = 24 * 60 * 60 * 1000;

const receiptsSince = remembered(({ baseline, startedAt }: RecommendationDeck) => {
  const known = new Set(baseline);
  return remembered((receipts: readonly CompletionReceipt[]) =>
    receipts.filter(({ id, at }) => at > startedAt - CLOCKS_DIFFER && !known.has(id)),
  );
});

/**
 * Brings a deck up to date. This runs on every change of the pair's state, and nearly always there is nothing
 * to do: then it gives back the same deck.
 */
export function updateRecommendationDeck(
  state: DeckState,
  deck: RecommendationDeck,
  now: number = serverNow(),
  random: RandomSource = Math.random,
): RecommendationDeck {
  if (deck.context !== recommendationContext(state, now)) return dealtAnew(state, deck, now, random);

  const { viewed } = deck;
  const shown = receiptLists(state)
    .flatMap((receipts) => receiptsSince(deck)(receipts))
    .filter(({ key }) => viewed.includes(key));
  const completed = [...new Set([...deck.completed, ...shown.map(({ id }) => id)])];
  const swapping =
    !deck.swapped && completed.length >= 2 && Boolean(recommendationPriorities(state, now)?.secondary);
  const interests = activityInterestsContext(state);
  if (!swapping && interests === deck.interests) {
    return completed.length === deck.completed.length ? deck : { ...deck, completed };
  }

  const swapped = deck.swapped || swapping;
  const kept = deck.queue.slice(0, deck.cursor + 1);
  const rest = recommendationOrder(state, now, random, {
    swapped,
    personalize: true,
    without: [...viewed, ...kept],
    seen: recentKeys(state),
  });
  return { ...deck, interests, queue: [...kept, ...rest], completed, swapped };
}
