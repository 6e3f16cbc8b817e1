import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useNow } from '@/platform/running/useNow';
import { emptyState } from '@/store/emptyState';
import { useApp } from '@/store/storeContext';
import { CatalogueSection, type SectionWays } from './CatalogueSection';
import { catalogueSection, type Section } from './catalogueSections';
import { rankActivityCollections } from './rankActivityCollections';

/** A section in the order that suits today's moods. Adult entries show only if they are allowed for this person. */
export function RankedSection({ id, gutter, ways }: { id: string; gutter: number; ways: SectionWays }) {
  const adultShown = adultActivityAllowed(useApp().state);
  const section = useSection(id);
  const tastes = useTastes();
  const now = useNow();
  if (!section) return null;

  const shown = section.entries.filter(({ adult }) => adultShown || !adult);
  const order = rankActivityCollections(tastes, shown, now).map(({ position }) => position);
  return <CatalogueSection section={section} order={order.join()} gutter={gutter} ways={ways} />;
}

/** A hook of its own, so that the React Compiler memoizes the section apart from the ranking. */
function useSection(id: string): Section | undefined {
  return useCatalogue().read(() => catalogueSection(id));
}

/**
 * Only those parts of the state by which the catalogue is ranked. Ranking weighs every card, so it must not run again
 * with every message.
 */
function useTastes(): PairState {
  const { moods, moodFeedback, favoriteActivities } = useApp().state;
  return { ...emptyState, moods, moodFeedback, favoriteActivities };
}
