import type { RecommendationTag } from '@/domain/catalogue/types';
import type { generationActivityInterests } from '@/domain/recommendation/generationInterests';
import type { AiSourceSnippet } from '@/domain/records/ai';

/** All that whoever writes new cards for a pair is told. It can be sent as JSON. */
export type CardOrder = {
  /** At most. */
  count: number;
  /** What both partners allow to be used and no card has rested on yet: the newest of it. */
  sources: AiSourceSnippet[];
  interests: ReturnType<typeof generationActivityInterests>;
  /** Both want cards for adults today, and may see them. */
  adult: boolean;
  /** Nobody is too tired for something that takes strength. */
  outings: boolean;
  /** The texts of the newest earlier cards, oldest first: none may come again. */
  earlier: string[];
};

export type CardDraft = {
  title: string;
  prompt: string;
  kind: 'question' | 'activity';
  direction: RecommendationTag;
  /** 1 is light. */
  effort: number;
  adult: boolean;
  /** Ids of the sources that it rests on. Without any it is a general one. */
  sources: string[];
};

/** Whether a card keeps to what was ordered. */
export function suits({ direction, effort, adult }: CardDraft, order: CardOrder): boolean {
  const { allowed } = order.interests.directionPolicy;
  return (adult ? order.adult : allowed.includes(direction)) && (order.outings || effort <= 1);
}
