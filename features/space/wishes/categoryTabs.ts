import type { Wish } from '@/domain/records/wishes';
import { categoryKey, wishCategories } from '@/domain/space/wishes';

export type CategoryTab = { id: string; title: string };

export const ALL_WISHES = 'all';

function tabOf(category: string): string {
  const key = categoryKey(category);
  return key ? `category:${key}` : 'none';
}

/**
 * The most categories that get a tab, since all tabs are drawn at once. The wishes of the other categories are under
 * «Все».
 */
const MOST = 100;

/** The tabs above the wishes. There are none while no wish has a category. */
export function categoryTabs(wishes: Wish[]): CategoryTab[] {
  const named = wishCategories(wishes)
    .slice(0, MOST)
    .map((title) => ({ id: tabOf(title), title }));
  if (named.length === 0) return [];
  const others = wishes.some(({ category }) => !categoryKey(category));
  return [
    { id: ALL_WISHES, title: 'Все' },
    ...named,
    ...(others ? [{ id: 'none', title: 'Без категории' }] : []),
  ];
}

export function wishesOfTab(wishes: Wish[], tab: string): Wish[] {
  return tab === ALL_WISHES ? wishes : wishes.filter(({ category }) => tabOf(category) === tab);
}
