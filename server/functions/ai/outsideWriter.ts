import { isRecommendationTag } from '@/domain/moods/moodVocabulary';
import { aiWritingPolicy } from '@/domain/recommendation/selectionConstants';
import { Refusal } from '@/server/functions/refusal';
import type { CardDraft, CardOrder } from './cardOrder';

/** A service that writes cards: it gets an order by POST and answers {"cards": […]}, both as JSON. */
export type OutsideWriter = { address: string; key: string };

/** Phones wait 45 seconds. */
const WAIT = 35_000;

export async function askOutsideWriter(
  order: CardOrder,
  { address, key }: OutsideWriter,
): Promise<CardDraft[]> {
  let response: Response;
  let answer: unknown;
  try {
    response = await fetch(address, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
      body: JSON.stringify({ rules: aiWritingPolicy, ...order }),
      signal: AbortSignal.timeout(WAIT),
    });
    answer = response.ok && (await response.json());
  } catch (error) {
    throw new Refusal(error instanceof SyntaxError ? 'AI_INVALID_RESULT' : 'AI_PROVIDER_UNAVAILABLE');
  }
  if (response.status === 429) throw new Refusal('AI_BUSY');
  if (!response.ok) throw new Refusal('AI_PROVIDER_UNAVAILABLE');
  const cards = (answer as { cards?: unknown } | null)?.cards;
  if (!Array.isArray(cards)) throw new Refusal('AI_INVALID_RESULT');
  return cards.slice(0, order.count).map(readDraft);
}

function readDraft(card: unknown): CardDraft {
  const { title, prompt, kind, direction, effort, adult, sources } = (card ?? {}) as Partial<CardDraft>;
  const isText = (text: unknown, most: number) =>
    typeof text === 'string' && text !== '' && text.length <= most;
  const fits =
    isText(title, 100) &&
    isText(prompt, 500) &&
    (kind === 'question' || kind === 'activity') &&
    isRecommendationTag(direction) &&
    typeof effort === 'number' &&
    typeof adult === 'boolean' &&
    Array.isArray(sources);
  if (!fits) throw new Refusal('AI_INVALID_RESULT');
  return { title, prompt, kind, direction, effort, adult, sources } as CardDraft;
}
