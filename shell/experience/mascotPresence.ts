import { createWatchedState } from '@/domain/base/watchedState';
import { pulledToRevealMascot, returnedToMascotEdge } from '@/host/tabs/mascotGestures';
import type { PageId } from '@/shell/navigation/tabs';

/** A list that is scrolled no further than this counts as being at its top. */
const EDGE = 8;

type Point = { pageX: number; pageY: number };

export type MascotPresence = ReturnType<typeof createMascotPresence>;

/** The floating mascot steps aside while a list is read or when it is swiped away, and comes back at the top. */
export function createMascotPresence() {
  const state = createWatchedState({
    mascotDismissed: false,
    atTop: { games: true, play: true, space: true } as Record<PageId, boolean>,
  });
  const lastOffsets = { games: 0, play: 0, space: 0 };
  let pullStart: Point | undefined;

  const scrolls = (page: PageId) => (offset: number) => {
    if (returnedToMascotEdge(lastOffsets[page], offset, EDGE)) state.change({ mascotDismissed: false });
    lastOffsets[page] = offset;
    const { atTop } = state.get();
    if (atTop[page] !== offset <= EDGE) state.change({ atTop: { ...atTop, [page]: offset <= EDGE } });
  };

  return {
    view: state.get,
    subscribe: state.subscribe,
    dismiss: () => state.change({ mascotDismissed: true }),
    /** What the main list of each page reports to. */
    scrolled: { games: scrolls('games'), play: scrolls('play'), space: scrolls('space') },

    // A list that is too short to scroll is pulled instead.

    touch(page: PageId, { pageX, pageY }: Point): void {
      pullStart = state.get().atTop[page] ? { pageX, pageY } : undefined;
    },
    move({ pageX, pageY }: Point): void {
      if (!pullStart || !pulledToRevealMascot(pageX - pullStart.pageX, pageY - pullStart.pageY)) return;
      pullStart = undefined;
      state.change({ mascotDismissed: false });
    },
    release(): void {
      pullStart = undefined;
    },
  };
}
