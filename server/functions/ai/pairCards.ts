import { randomUUID } from 'node:crypto';
import { aiCardAllowed, aiVisibleCards } from '@/domain/ai/aiCards';
import { aiPreferences, aiSelectionPaused } from '@/domain/ai/aiConsent';
import { aiReferenceAllowed, collectAiSources } from '@/domain/ai/aiSources';
import { dayStamp, withTimeZone } from '@/domain/base/localTime';
import { messagesNamed } from '@/domain/dialogue/messages';
import { isLowMood, moodDayStamp } from '@/domain/moods/moodRules';
import { needTag } from '@/domain/moods/needTags';
import { todaysMoods } from '@/domain/moods/todaysMoods';
import {
  type DirectionPolicy,
  generationActivityInterests,
  generationDirectionPolicy,
} from '@/domain/recommendation/generationInterests';
import { aiSelectionCount, selectionMechanicsVersion } from '@/domain/recommendation/selectionConstants';
import type { AiCard, AiSourceSnippet } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import { perspectiveOf } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { stateFor } from '@/server/functions/pairs/state/sharedState';
import { reading } from '@/server/functions/pairs/state/stateStore';
import { viewerState } from '@/server/functions/pairs/state/viewerState';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';
import { type BadDays, badDays, isHeavy } from './badDays';
import type { CardDraft, CardOrder } from './cardOrder';
import { isGladMessage } from './templateWriter';

/** Cards made for a pair: what they may be made from, how they come into the state, and which sources they had. */

/**
 * Runs `read` on the pair's state as this member sees it, in their time zone. Games that ended long ago are summaries
 * there, as on a phone: what they were played with would be read game by game.
 */
export function readAs<Result>(
  services: Services,
  turn: PairTurn,
  read: (state: PairState) => Result,
): Promise<Result> {
  const { stored, account, membership } = turn;
  return reading(services.database, stored, () =>
    withTimeZone(account.profile.timezone, () => {
      const state = stateFor(stored.state, perspectiveOf(services, turn));
      return read(
        viewerState(state, stored.projections[membership.slot], { now: services.now(), watched: [] }),
      );
    }),
  );
}

/** Refuses unless both partners want selections and neither of them wants to be alone today. */
export function checkWanted(state: PairState): void {
  if (!state.aiSelectionAvailable) throw new Refusal('AI_NOT_CONFIGURED');
  const agreed = aiPreferences(state, 'me').enabled && aiPreferences(state, 'partner').enabled;
  if (!agreed) throw new Refusal('AI_CONSENT_REQUIRED');
  if (aiSelectionPaused(state)) throw new Refusal('AI_SPACE_REQUESTED');
}

/** How many selections a pair gets in a day, with an AI service or without. More would soon repeat themselves. */
export const SELECTIONS_A_DAY = 3;

export function checkDailyLimit({ aiCards }: PairState, now: number): void {
  const today = moodDayStamp(now);
  const times = new Set(aiCards.map(({ createdAt }) => createdAt));
  const made = [...times].filter((time) => moodDayStamp(time) === today);
  if (made.length >= SELECTIONS_A_DAY) throw new Refusal('AI_DAILY_LIMIT');
}

/** When the newest selection was made; 0 if there is none yet. */
export const newestSelection = ({ aiCards }: PairState): number =>
  Math.max(0, ...aiCards.map(({ createdAt }) => createdAt));

/**
 * How many characters of JSON an order may have for its sources, and for earlier cards. An AI service charges for what
 * it reads.
 */
const MOST_SOURCES = 24_000;
const MOST_EARLIER = 8_000;

export function orderCards(state: PairState): CardOrder {
  const used = new Set(state.aiCards.flatMap(({ sources }) => sources).map(keyOf));
  const mayBe = (card: Pick<AiCard, 'adult' | 'effort'>) => suitsBoth(state, { ...anyCard, ...card });
  const bad = badDays(state);
  const isBad = bad.days.has(moodDayStamp());
  const facts = factsOf(state, bad);
  const unused = facts.filter((source) => !used.has(keyOf(source)));
  const newestLast = unused.sort((a, b) => (a.at ?? 0) - (b.at ?? 0));
  const adult = !isBad && mayBe({ adult: true, effort: 1 });
  return {
    count: aiSelectionCount,
    sources: lastOf(newestLast, MOST_SOURCES),
    interests: { ...generationActivityInterests(state), directionPolicy: directionsOf(state, bad, facts) },
    adult,
    outings: !isBad && mayBe({ adult: false, effort: 2 }),
    earlier: lastOf(
      tellableCards(state).flatMap((card) => (adult || !card.adult ? card.prompt : [])),
      MOST_EARLIER,
    ),
  };
}

/** Jokes and flirting wait for a day that is surely a good one, or for somebody to ask for them. */
function directionsOf(
  state: PairState,
  { days, lastWord }: BadDays,
  facts: AiSourceSnippet[],
): DirectionPolicy {
  const policy = generationDirectionPolicy(state);
  const today = moodDayStamp();
  const moods = todaysMoods(state);
  const isAsked =
    policy.reason === 'today' &&
    moods.every((mood) => mood.at > lastWord && (!isLowMood(mood) || needTag(mood.need)));
  if (days.has(today)) {
    if (!isAsked) return { reason: 'today', primary: 'support', allowed: ['support', 'warmth'] };
    const isFlirt = policy.primary === 'flirt';
    return { ...policy, allowed: policy.allowed.filter((direction) => isFlirt || direction !== 'flirt') };
  }
  const isGood =
    moods.some((mood) => mood.at > lastWord) ||
    // An AI service writes the cards. It understands what the two have said, and can tell whether jokes suit them.
    state.aiWriterOutside ||
    facts.some(({ at = 0, ...fact }) => at > lastWord && moodDayStamp(at) === today && isGladMessage(fact));
  return isGood ? policy : { reason: 'history', allowed: ['warmth', 'talk', 'support'] };
}

/** The last items, as many as fit into `most` characters of JSON. */
function lastOf<Item>(items: readonly Item[], most: number): Item[] {
  let length = 0;
  const tooLong = items.findLastIndex((item) => {
    length += JSON.stringify(item).length;
    return length > most;
  });
  return items.slice(tooLong + 1);
}

/** A card may quote its sources, so it goes into a `CardOrder` only while all of them may still be used. */
function tellableCards(state: PairState): AiCard[] {
  const current = new Set(collectAiSources(state).map(keyOf));
  return state.aiCards.filter(
    ({ retired, sources }) =>
      !retired &&
      sources.every((source) =>
        // `collectAiSources` has only the newest messages, and an older one may still be used.
        source.kind === 'chat' ? aiReferenceAllowed(state, source) : current.has(keyOf(source)),
      ),
  );
}

const keyOf = ({ id, token }: Pick<AiSourceSnippet, 'id' | 'token'>) => `${id} ${token}`;

/**
 * The sources that a card may be about. Moods and questionnaires are left out, since they only decide what suits the
 * two, and so are plans that are over, wishes that are fulfilled and all that was said on a bad day. If today is a bad
 * day, the list is empty.
 */
function factsOf(state: PairState, { days }: BadDays = badDays(state)): AiSourceSnippet[] {
  if (days.has(moodDayStamp())) return [];
  const today = dayStamp();
  const over = new Set([
    ...state.wishes.filter(({ done }) => done).map(({ id }) => `wish:${id}`),
    ...state.sharedEvents.filter(({ isoDate }) => isoDate < today).map(({ id }) => `event:${id}`),
  ]);
  return collectAiSources(state).filter(
    ({ id, kind, text, at }) =>
      kind !== 'mood' &&
      kind !== 'nuances' &&
      !over.has(id) &&
      !isHeavy(text) &&
      !(at && days.has(moodDayStamp(at))),
  );
}

const anyCard: AiCard = {
  id: '',
  title: '',
  prompt: '',
  kind: 'question',
  direction: 'talk',
  effort: 1,
  adult: false,
  generic: true,
  createdAt: 0,
  retired: false,
  sources: [],
};

const suitsBoth = (state: PairState, card: AiCard) =>
  aiCardAllowed(state, card, 'me') && aiCardAllowed(state, card, 'partner');

/**
 * Adds the new cards to the pair's state. Writing them may have taken a while: a card whose sources have changed in the
 * meantime, or may no longer be used, is left out.
 */
export function addCards(state: PairState, order: CardOrder, drafts: CardDraft[], now: number): PairState {
  const ordered = new Map(order.sources.map((source) => [source.id, source]));
  const current = new Set(factsOf(state).map(keyOf));
  // Phones show the cards with the latest `createdAt` as the newest selection. So it has to be later than all before.
  const createdAt = Math.max(now, ...state.aiCards.map((card) => card.createdAt + 1));
  const cards = drafts
    .map(({ sources, ...draft }): AiCard => {
      const references = sources.flatMap((id) => ordered.get(id) ?? []);
      return {
        id: `ai-${randomUUID()}`,
        ...draft,
        generic: references.length === 0,
        createdAt,
        retired: false,
        sources: references.map(({ id, kind, token }) => ({ id, kind, token })),
      };
    })
    .filter((card) => card.sources.every((source) => current.has(keyOf(source))) && suitsBoth(state, card));
  if (cards.length === 0) throw new Refusal('AI_CONTEXT_CHANGED');
  return { ...state, aiCards: [...state.aiCards, ...cards] };
}

/** What the cards of one selection rest on, as far as this person may see it now. */
export function explainCards(state: PairState, wanted: unknown) {
  const { createdAt } = state.aiCards.find((card) => card.createdAt === wanted) ?? {};
  if (createdAt === undefined) throw new Refusal('INVALID_REQUEST');
  const cards = aiVisibleCards(state).filter((card) => card.createdAt === createdAt);
  // By itself, `collectAiSources` reads only the newest messages, and a card may rest on an older one.
  const cited = new Set(cards.flatMap(({ sources }) => sources.map(({ id }) => id)));
  const messages = messagesNamed(
    state.messages,
    ...[...cited].map((id) => id.replace('message:', '')),
  ).filter(({ id }) => cited.has(`message:${id}`));
  const texts = new Map(collectAiSources(state, messages).map((source) => [keyOf(source), source.text]));
  return {
    createdAt,
    ruleVersion: selectionMechanicsVersion,
    cards: cards.flatMap(({ id, title, prompt, generic, sources }) => {
      const told = sources.flatMap((source) => {
        const text = texts.get(keyOf(source));
        return text === undefined ? [] : [{ ...source, text }];
      });
      return told.length === sources.length ? [{ id, title, prompt, generic, sources: told }] : [];
    }),
  };
}
