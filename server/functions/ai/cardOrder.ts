import type { RecommendationTag } from '@/domain/catalogue/types';
import type { generationActivityInterests } from '@/domain/recommendation/generationInterests';
import type { AiSourceSnippet } from '@/domain/records/ai';

/** What new cards for a pair are made from. If an outside service writes the cards, it gets this as JSON. */
export type CardOrder = {
  /** How many cards to write at most. */
  count: number;
  /** The newest texts that both partners allow to be used and from which no card was made yet. */
  sources: AiSourceSnippet[];
  interests: ReturnType<typeof generationActivityInterests>;
  /** Both want cards for adults today, and may see them. */
  adult: boolean;
  /** Whether cards that take some strength suit both today: neither has a low mood, and nothing sad was said lately. */
  outings: boolean;
  /** The texts of the newest earlier cards, oldest first: none may come again. */
  earlier: string[];
};

export type CardDraft = {
  title: string;
  prompt: string;
  kind: 'question' | 'activity';
  direction: RecommendationTag;
  /** How much strength the card takes. 1 is light. One that takes more is written only if the order has `outings`. */
  effort: number;
  adult: boolean;
  /** The ids of the texts from which the card was made. A general card has none. */
  sources: string[];
};

export function suits({ direction, effort, adult }: CardDraft, order: CardOrder): boolean {
  const { allowed } = order.interests.directionPolicy;
  return (adult ? order.adult : allowed.includes(direction)) && (order.outings || effort <= 1);
}
