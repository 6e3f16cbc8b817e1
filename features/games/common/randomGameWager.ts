import { gameWagers, type WagerCategory, wagerCategories } from '@/features/games/texts/wagers';

type Random = () => number;

const pick = <Item>(items: readonly Item[], random: Random) =>
  items[Math.min(items.length - 1, Math.floor(random() * items.length))];

/** Picks first a category, then one of its wagers, but never the one that is already in the field (`current`). */
export function randomGameWager(
  current: string,
  allowAdult = true,
  random: Random = Math.random,
): { category: WagerCategory; text: string } {
  const allowed = wagerCategories.filter(({ adult }) => allowAdult || !adult);
  const { id: category } = pick(allowed, random) ?? wagerCategories[0];
  return { category, text: randomWager(category, current, random) };
}

export function randomWager(category: WagerCategory, exclude = '', random: Random = Math.random): string {
  const candidates = gameWagers.filter((wager) => wager.category === category && wager.text !== exclude);
  return pick(candidates, random)?.text ?? '';
}
