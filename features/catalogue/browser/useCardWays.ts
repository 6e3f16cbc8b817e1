import { useDeferredValue, useState } from 'react';
import { sameContent } from '@/domain/base/sameContent';
import type { PairState } from '@/domain/records/pairState';
import { useCatalogue } from '@/host/state/useCatalogue';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { type Deal, renderKey } from './dealing';
import { type DeckControls, deckNavigation } from './deckNavigation';
import { deckView } from './deckView';

/** All that the navigation of a card is made from. */
export type Table = {
  state: PairState;
  deal: Deal;
  allowed: ReadonlySet<string>;
  controls: DeckControls;
  now: number;
};

type Ways = ReadonlyMap<string, CardNavigation>;

/**
 * The navigation of the card on top and of the two next to it, by `renderKey`. It is worked out anew only after a swipe
 * has been drawn.
 */
export function useCardWays(table: Table): Ways {
  const catalogue = useCatalogue();
  const settled = useDeferredValue(table);
  const [steady] = useState(createSteadyWays);
  return steady(catalogue.read(() => cardWays(settled)));
}

function cardWays({ state, deal, allowed, controls, now }: Table): Ways {
  const viewFrom = (cursor: number) =>
    deckView(state, { ...deal, cursor }, allowed, { started: true, categoryIntro: false });
  const { position, previous, next } = viewFrom(deal.cursor);
  return new Map(
    [previous, position, next].flatMap((place = -1) => {
      const item = deal.queue[place];
      return item ? [[renderKey(item), deckNavigation(state, deal, viewFrom(place), controls, now)]] : [];
    }),
  );
}

/** Keeps the old object for a card whose navigation has the same content, so that the card isn't drawn again. */
function createSteadyWays() {
  let last: Ways = new Map();
  return (ways: Ways): Ways => {
    last = new Map(
      [...ways].map(([key, way]) => {
        const before = last.get(key);
        return [key, before && sameContent(before, way) ? before : way];
      }),
    );
    return last;
  };
}
