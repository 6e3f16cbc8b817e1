import { clamp } from '@/domain/base/numbers';
import { type InvertedListHandle, type ListMetrics, NEAR_NEWEST } from '@/platform/views/invertedListTypes';
import { historyScrollY } from './historyRules';

export type HistoryEdge = 'older' | 'newer';

type Around = {
  list: InvertedListHandle | null;
  /** The newest first. */
  rows: readonly { id: string }[];
  /** The height of the padding below the newest message. */
  bottom: number;
  active: boolean;
  onReachEdge(direction: HistoryEdge): void;
};

type ScrollTarget = { id: string; animated: boolean; topInset: number; attempts: number };

const RETRY = 90;
const RETRIES = 12;
/**
 * After so many milliseconds the list has reached the message to which it scrolls. Only then is a further page asked
 * for: on Android, messages that are added below would stop the list on its way.
 */
const ARRIVAL = 600;
/** In heights of the viewport: how early the next page is asked for. */
const EDGE = 2.5;
/** If the loaded messages are longer than the screen by this much, no others are asked for until the reader scrolls. */
const OVERFLOW = 160;

/**
 * Scrolls the list to a message or to its newest end, and asks for more messages near an end of those that are loaded.
 * Where the list should go is decided by others: see `createScrollFollowing`.
 */
export function createHistoryScrolling(around: () => Around) {
  let metrics: ListMetrics = { offset: 0, viewport: 0, content: 0 };
  /**
   * The offset to which the list was last brought: that of the newest end, or of a message. No further pages are asked
   * for until the reader scrolls away from this offset, since many people only look at these messages and leave.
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
    // If the message is at an end of the loaded ones, `start` is set beside it, so that `checkEdges` asks for more.
    start = clamp(place, OVERFLOW, content - viewport - OVERFLOW);
    // The place of a row that isn't drawn yet is only a guess. Scrolling there makes the list draw the rows around, so
    // that the next attempt can find the exact place.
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
    // On a short page the reader is near both ends, and both are reported.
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
    /** Whether the reader has come down to the end of a message, so that this end is on the screen or above it. */
    hasReached(id: string): boolean {
      const { list, rows, bottom } = around();
      const index = rows.findIndex((row) => row.id === id);
      if (!list || index < 0) return false;
      // Offsets grow upwards from the newest message. A message ends where the next newer one begins.
      const end = index > 0 ? list.topOf(index - 1) : { offset: bottom, exact: true };
      return end.exact && end.offset + NEAR_NEWEST > metrics.offset + bottom;
    },
    measure(changes: Partial<ListMetrics>): ListMetrics {
      metrics = { ...metrics, ...changes };
      return metrics;
    },
  };
}
