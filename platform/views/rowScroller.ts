import { type InvertedListProps, NEAR_NEWEST } from './invertedListTypes';
import { nextRange, placeRows, type RowPlaces, type RowRange, shiftAt } from './rowPlaces';

type Around = Omit<InvertedListProps<{ id: string }>, 'renderRow'> & {
  range: RowRange;
  draw(range: RowRange): void;
};

/** The keys that scroll the list. Tab does so too, when the next control is out of view. */
const scrollKeys = new Set(['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', 'Tab']);

/**
 * The browser's inverted list is a virtualized one: of thousands of rows only those near the view are drawn.
 * This puts them in their place, within a scroller whose content is as high as if all were there. When a row in
 * view would move, since one above or below it has come, gone or grown, it scrolls by as much before the
 * browser paints (scroll anchoring).
 *
 * A phone's list does the same by itself.
 */
export function createRowScroller(scroller: HTMLElement, around: () => Around) {
  const content = scroller.firstElementChild as HTMLElement;
  const block = content.firstElementChild as HTMLElement;
  const footer = content.lastElementChild as HTMLElement;
  const heights = new Map<string, number>();
  let places: RowPlaces = { ids: [], edges: [0] };
  let told = { viewport: 0, content: 0 };
  /**
   * The offset to which a smooth scroll is going. `arrange` may end that scroll by setting the
   * position, and then begins it again.
   */
  let heading: number | undefined;
  let frame = 0;
  /** What `isAtNewest` returned when the rows were last measured or scrolled. */
  let atNewest = false;
  /** The animation frame in which the rows will be measured, or 0. Until then, `asked` holds a scroll that waits. */
  let measuring = 0;
  let asked: { offset: number; animated: boolean } | undefined;
  /** The animation frame in which the content gets the height in `told`, or 0. */
  let growing = 0;

  // A scroller with a reversed column counts upwards from its bottom, below zero.
  const offsetNow = () => -scroller.scrollTop;
  const isAtNewest = () => around().range.first === 0 && offsetNow() < 1;

  function scrollToOffset(offset: number, animated: boolean): void {
    if (measuring) {
      asked = { offset, animated };
      return;
    }
    grow();
    heading = animated && Math.abs(offset - offsetNow()) >= 1 ? offset : undefined;
    scroller.scrollTo({ top: -offset, behavior: animated ? 'smooth' : 'instant' });
  }

  /**
   * Gives the content its new height. `rowsDrawn` leaves this to the next frame: the list would jump if the browser
   * happened to be scrolling.
   */
  function grow(): void {
    cancelAnimationFrame(growing);
    growing = 0;
    content.style.height = `${told.content}px`;
  }

  /**
   * Called when the list has drawn rows: measures them, and moves rows if needed. At the newest end none has to be
   * moved, so this waits for the next frame: measuring at once would force the browser to lay out the page twice.
   */
  function rowsDrawn(): void {
    if (atNewest && around().range.first === 0) measuring ||= requestAnimationFrame(layOut);
    else {
      arrange();
      growing ||= requestAnimationFrame(grow);
    }
  }

  function layOut(): void {
    arrange();
    grow();
  }

  function arrange(): void {
    cancelAnimationFrame(measuring);
    measuring = 0;
    const then = asked;
    asked = undefined;
    const viewport = scroller.clientHeight;
    // While the list is hidden, its rows have no size to measure.
    if (viewport === 0) return;
    const { rows, range, padding, follows, onViewport, onContent } = around();
    const offset = offsetNow();
    const ids = rows.map(({ id }) => id);
    for (const row of block.children as HTMLCollectionOf<HTMLElement>) {
      heights.set(row.dataset.row ?? '', row.getBoundingClientRect().height);
    }
    const before = places;
    places = placeRows(ids, heights, padding.bottom + footer.offsetHeight);
    const height = Math.max(viewport, (places.edges.at(-1) ?? 0) + padding.top);
    const known = told;
    told = { viewport, content: height };
    block.style.bottom = `${places.edges[range.first]}px`;

    const shift = shiftAt(before, places, offset + padding.bottom);
    if (Math.abs(shift) >= 0.5) {
      const going = heading;
      scrollToOffset(follows && offset < NEAR_NEWEST ? 0 : offset + shift, false);
      if (going !== undefined) scrollToOffset(going && going + shift, true);
    }

    if (viewport !== known.viewport) onViewport(viewport);
    if (height !== known.content) onContent(height);
    atNewest = isAtNewest();
    drawMore();
    if (then) scrollToOffset(then.offset, then.animated);
  }

  /** Rows that are missing in view are drawn at once, and the others around the view one frame later. */
  function drawMore(): void {
    const { range, windowSize, draw } = around();
    const offset = offsetNow();
    const next = nextRange(places, range, offset, told.viewport, windowSize);
    cancelAnimationFrame(frame);
    if (places.ids.length === 0 || (next.first === range.first && next.last === range.last)) return;
    const gapBelow = range.first > 0 && (places.edges[range.first] ?? 0) > offset;
    const gapAbove = (places.edges[range.last + 1] ?? Infinity) < offset + told.viewport;
    if (gapBelow || (gapAbove && next.last > range.last)) draw(next);
    else frame = requestAnimationFrame(() => draw(next));
  }

  function grab(byFinger: boolean): void {
    heading = undefined;
    around().onDrag(byFinger);
  }

  const listening = new AbortController();
  const passively = { passive: true, signal: listening.signal };
  const settle = () => {
    if (measuring) layOut();
  };
  const scrolled = () => {
    settle();
    atNewest = isAtNewest();
    if (heading !== undefined && Math.abs(heading - offsetNow()) < 1) heading = undefined;
    around().onScroll({ ...told, offset: offsetNow() });
    drawMore();
  };
  scroller.addEventListener('scroll', scrolled, passively);
  scroller.addEventListener('wheel', () => grab(false), passively);
  scroller.addEventListener('keydown', ({ key }) => scrollKeys.has(key) && grab(false), passively);
  // By `pointercancel` a browser says that a finger has begun to scroll.
  scroller.addEventListener('pointercancel', () => grab(true), passively);
  const sizes = new ResizeObserver(layOut);
  for (const element of [scroller, block, footer]) sizes.observe(element);

  return {
    rowsDrawn,
    scrollToOffset,
    topOf(index: number) {
      settle();
      const { first, last } = around().range;
      return {
        offset: places.edges[index + 1] ?? 0,
        exact: told.viewport > 0 && index >= first && index <= last,
      };
    },
    stop(): void {
      listening.abort();
      sizes.disconnect();
      cancelAnimationFrame(frame);
      cancelAnimationFrame(measuring);
      cancelAnimationFrame(growing);
    },
  };
}
