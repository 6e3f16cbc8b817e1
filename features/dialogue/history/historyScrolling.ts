import { clamp } from '@/domain/base/numbers';
import { type InvertedListHandle, type ListMetrics, NEAR_NEWEST } from '@/platform/views/invertedListTypes';
import { historyScrollY } from './historyRules';

export type HistoryEdge = 'older' | 'newer';

type Around = {
  list: InvertedListHandle | null;
  /** The newest first. */
  rows: readonly { id: string }[];
  /** What lies below the newest. */
  bottom: number;
  active: boolean;
  onReachEdge(direction: HistoryEdge): void;
};

type ScrollTarget = { id: string; animated: boolean; topInset: number; attempts: number };

const RETRY = 90;
const RETRIES = 12;
/** By then the list is at the message. On Android, a page that comes below it sooner would stop it on its way. */
const ARRIVAL = 600;
/** In heights of the viewport: how early the next page is asked for. */
const EDGE = 2.5;
/** A page that is longer than the screen by this much asks for no other until the reader moves on. */
const OVERFLOW = 160;

/**
 * Where the list of the history stands, where it is going, and when it comes to an end of what is loaded. Where it
 * should go is decided by the others (see `scrollFollowing`).
 */
export function createHistoryScrolling(around: () => Around) {
  let metrics: ListMetrics = { offset: 0, viewport: 0, content: 0 };
  /**
   * Where it was put: at the newest end, or at a message. Every look at these would cost further pages, if the reader hadn't to
   * move on first. That shows by the place alone, since a screen reader and the Tab key take the list along without a drag.
   */
  let start = 0;
  let scrollTarget: ScrollTarget | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    clearTimeout(retry);
    scrollTarget = undefined;
  }

  function attempt(target: ScrollTarget): void {
    const { list, rows } = around();
    cancel();
    const index = rows.findIndex(({ id }) => id === target.id);
    if (!list || index < 0) return;
    const top = list.topOf(index);
    const known = top.exact && metrics.viewport > 0;
    if (!known && target.attempts >= RETRIES) return;
    const { viewport, content } = metrics;
    const place = Math.max(0, top.offset + target.topInset - viewport);
    // Beside an end there is nothing to move on to, so that it asks for more at once.
    start = clamp(place, OVERFLOW, content - viewport - OVERFLOW);
    // A row far away is drawn only once the list has come near it.
    list.scrollToOffset(place, known && target.animated);
    scrollTarget = target;
    retry = known
      ? setTimeout(arrive, ARRIVAL)
      : setTimeout(attempt, RETRY, { ...target, attempts: target.attempts + 1 });
  }

  function arrive(): void {
    cancel();
    checkEdges();
  }

  function checkEdges(): void {
    const { active, onReachEdge } = around();
    const { offset, viewport, content } = metrics;
    if (!active || scrollTarget || !viewport || !content) return;
    if (Math.abs(offset - start) <= NEAR_NEWEST && content > viewport + OVERFLOW) return;
    // A short page is near both of its ends, and may go on at either. Once one is asked for, the other has to wait.
    if (historyScrollY(content, viewport, offset) < EDGE * viewport) onReachEdge('older');
    if (offset < EDGE * viewport) onReachEdge('newer');
  }

  function scrollToEnd({ animated = true } = {}): void {
    cancel();
    start = 0;
    around().list?.scrollToOffset(0, animated && metrics.offset <= 2 * metrics.viewport);
  }

  return {
    cancel,
    checkEdges,
    scrollToEnd,
    scrollToMessage: (id: string, animated: boolean, topInset: number) =>
      attempt({ id, animated, topInset, attempts: 0 }),
    /** Whether the end of a message is on the screen, or further up: as exactly as for the newest one. */
    hasReached(id: string): boolean {
      const { list, rows, bottom } = around();
      const index = rows.findIndex((row) => row.id === id);
      if (!list || index < 0) return false;
      // Each ends where the next newer one begins.
      const end = index > 0 ? list.topOf(index - 1) : { offset: bottom, exact: true };
      return end.exact && end.offset + NEAR_NEWEST > metrics.offset + bottom;
    },
    measure(changes: Partial<ListMetrics>): ListMetrics {
      metrics = { ...metrics, ...changes };
      return metrics;
    },
  };
}
