import { type RandomSource, randomIndex } from '@/domain/recommendation/randomDraws';
import type { CardDrawState } from '@/domain/records/games';

export const newCardDraw = (): CardDrawState => ({ remaining: [], last: null });

/** Each card comes once before any comes again, and never the same one twice in a row. */
export function drawCard(
  { remaining, last }: CardDrawState,
  count: number,
  random: RandomSource = Math.random,
): { index: number; state: CardDrawState } {
  const pile = remaining.length ? remaining : [...Array(count).keys()];
  const candidates = pile.length > 1 ? pile.filter((card) => card !== last) : pile;
  const index = candidates[randomIndex(candidates.length, random)] ?? 0;
  return { index, state: { remaining: pile.filter((card) => card !== index), last: index } };
}
