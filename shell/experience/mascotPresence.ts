import { createWatchedState } from '@/domain/base/watchedState';
import { pulledToRevealMascot, returnedToMascotEdge } from '@/host/tabs/mascotGestures';
import type { PageId } from '@/shell/navigation/tabs';
import { MASCOT_SIZE } from '@/shell/series/mascotSize';

/** A list that is scrolled no further than this counts as being at its top. */
const EDGE = 8;

type Point = { pageX: number; pageY: number };

export type MascotPresence = ReturnType<typeof createMascotPresence>;

/** The floating mascot steps aside while a list is read or when it is swiped away, and comes back at the top. */
export function createMascotPresence() {
  const state = createWatchedState({
    mascotDismissed: false,
    atTop: { games: true, play: true, space: true } as Record<PageId, boolean>,
    /**
     * By page, the height at which the controls end that the mascot mustn't cover. It is `Infinity` until the page
     * reports it. The page `space` never does: `SPACE_CONTROLS` holds there.
     */
    controlsEnd: { games: Infinity, play: Infinity } as Partial<Record<PageId, number>>,
  });
  const lastOffsets = { games: 0, play: 0, space: 0 };
  let pullStart: Point | undefined;

  const scrolls = (page: PageId) => (offset: number) => {
    if (returnedToMascotEdge(lastOffsets[page], offset, EDGE)) state.change({ mascotDismissed: false });
    lastOffsets[page] = offset;
    const { atTop } = state.get();
    if (atTop[page] !== offset <= EDGE) state.change({ atTop: { ...atTop, [page]: offset <= EDGE } });
  };

  const ends = (page: PageId) => (end: number) => {
    const { controlsEnd } = state.get();
    // A hidden page has no size.
    if (end > 0 && controlsEnd[page] !== end) state.change({ controlsEnd: { ...controlsEnd, [page]: end } });
  };

  return {
    view: state.get,
    subscribe: state.subscribe,
    dismiss: () => state.change({ mascotDismissed: true }),
    /** By page, called with the offset to which its main list is scrolled. */
    scrolled: { games: scrolls('games'), play: scrolls('play'), space: scrolls('space') },

    /** By page, called with the height at which its first controls end. */
    laidOut: { games: ends('games'), play: ends('play'), space: ends('space') },

    // The mascot comes back when a list is scrolled to its top. Some lists are too short to scroll, so it also comes
    // back when a finger pulls down at the top.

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

// These heights grow with the font size that the person has set in the system.
/** On a screen that is lower than this, the mascot is smaller and has no caption. */
const SMALL = 700;
/** Stands in for `controlsEnd` on the page `space` («Наше»), which doesn't report where the buttons at its top end. */
const SPACE_CONTROLS = 290;
/** The room that the caption needs above the mascot. */
const CAPTION = 44;

type Room = {
  height: number;
  fontScale: number;
  /** The distance from the top of the screen to the mascot's lower edge. */
  foot: number;
  /** The height at which the first controls of the page end. */
  controlsEnd?: number;
};

/** Whether the mascot fits below the first controls of a page, and whether it is smaller then or lacks its caption. */
export function mascotRoom({ height, fontScale, foot, controlsEnd }: Room) {
  const letters = Math.max(1, fontScale);
  const free = foot - (controlsEnd ?? SPACE_CONTROLS * letters);
  const small = height < SMALL * letters;
  return {
    fits: free >= MASCOT_SIZE.compact,
    compact: small || free < MASCOT_SIZE.usual,
    caption: !small && free >= MASCOT_SIZE.usual + CAPTION * letters,
  };
}
