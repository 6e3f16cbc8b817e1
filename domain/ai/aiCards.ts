import type { PoolQuestion } from '@/domain/activities/questionCategories';
import { serverNow } from '@/domain/base/clocks';
import type { QuestionCategoryId, RecommendationTag } from '@/domain/catalogue/types';
import { moodWantsSpace } from '@/domain/moods/moodRules';
import { isLowMood } from '@/domain/moods/needTags';
import { todaysMoods } from '@/domain/moods/todaysMoods';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { AiCard } from '@/domain/records/ai';
import type { PairState, Person } from '@/domain/records/pairState';
import { aiPreferences } from './aiConsent';
import { aiReferenceAllowed, collectAiSources } from './aiSources';

export type AiCardRules = Pick<
  PairState,
  | 'activePerson'
  | 'selfName'
  | 'partnerName'
  | 'aiPreferences'
  | 'moods'
  | 'sharedEvents'
  | 'profileAges'
  | 'activitySpark'
>;

/**
 * Whether a person may see a card now.
 *
 * @param both whether the partner, too, must be allowed to see a card for adults
 */
export function aiCardAllowed(
  state: AiCardRules,
  card: AiCard,
  person: Person = state.activePerson,
  both = false,
  timeZone?: string | null,
): boolean {
  if (card.retired || !aiPreferences(state, person).enabled) return false;
  if (!card.sources.length && !card.generic) return false;
  if (!card.sources.every((source) => aiReferenceAllowed(state, source, timeZone))) return false;

  const moods = todaysMoods(state, serverNow(), timeZone);
  if (moods.some(moodWantsSpace)) return false;
  if (card.adult) {
    const wanted = moods.filter(({ value, need }) => need === 'flirt' || value === 'Хочу секса');
    if (wanted.length < 2 || !adultContentAllowed(state, person)) return false;
    if (both && !adultContentAllowed(state, otherPerson(person))) return false;
  }
  return card.effort <= 1 || !moods.some(isLowMood);
}

export const aiVisibleCards = (state: AiCardRules & Partial<Pick<PairState, 'aiCards'>>): AiCard[] =>
  (state.aiCards ?? []).filter((card) => aiCardAllowed(state, card));

/**
 * Retires, for good, the cards whose sources an action has changed. A message counts as changed only when it is
 * deleted: `collectAiSources` returns just the newest messages, and a card stays when its message is no longer among
 * them. `store/actionMeanings.ts` says after which actions this runs.
 */
export function invalidateAiCards(
  _previous: PairState,
  next: PairState,
  action: { type: string; id?: unknown },
): PairState {
  if (!next.aiCards?.some(({ retired }) => !retired)) return next;
  const tokens = new Map(collectAiSources(next).map(({ id, token }) => [id, token]));
  const deleted = action.type === 'MESSAGE_DELETE' ? `message:${action.id}` : undefined;
  const outdated = (card: AiCard) =>
    card.sources.some(
      (source) =>
        !aiReferenceAllowed(next, source) ||
        (source.kind === 'chat' ? source.id === deleted : tokens.get(source.id) !== source.token),
    );

  const aiCards = next.aiCards.map((card) =>
    !card.retired && outdated(card) ? { ...card, retired: true } : card,
  );
  return aiCards.some((card, index) => card !== next.aiCards[index]) ? { ...next, aiCards } : next;
}

const categories: Record<RecommendationTag, QuestionCategoryId> = {
  support: 'care',
  warmth: 'us',
  talk: 'us',
  play: 'humor',
  novelty: 'plans',
  flirt: 'us',
};

export function aiBrowseQuestion(card: AiCard): PoolQuestion {
  const question: PoolQuestion = {
    id: card.id,
    sourceGameId: card.id,
    prompt: card.prompt,
    category: card.adult ? 'flirt' : categories[card.direction],
  };
  if (card.kind !== 'activity') return question;
  return { ...question, answerFormat: 'action', actionLabel: 'Мы сделали' };
}
