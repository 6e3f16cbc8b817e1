import { createWatchedState } from '@/domain/base/watchedState';
import { NEAR_NEWEST } from '@/platform/invertedListTypes';
import type { ChatHistoryHandle, HistoryMetrics } from './ChatHistory';

type Around = {
  history: ChatHistoryHandle | null;
  active: boolean;
  reduced: boolean;
  /** The list doesn't end with the newest message. */
  newer: boolean;
  searching: boolean;
  /** Somebody has just jumped to a message. */
  highlighted: boolean;
};

export type ScrollFollowing = ReturnType<typeof createScrollFollowing>;

/** The button to the newest end shows beyond this distance, and stays until the reader is near that end. */
const FAR = 160;
/** By then a message that was sent has its row. */
const AFTER_SENDING = 100;

/** Whether the history goes along with what is written, or stays where the reader is. */
export function createScrollFollowing(around: () => Around) {
  const view = createWatchedState({ latestButtonShown: false, historyLift: true });
  /** Ever since the dialogue was opened. */
  let stickToNewest = true;
  let followNext = true;
  let nearNewest = true;
  let animateNextScroll = false;
  let reachedNewest = false;
  let last: HistoryMetrics = { y: 0, height: 0, content: 0 };
  let afterSending: ReturnType<typeof setTimeout> | undefined;

  const distance = () => Math.max(0, last.content - last.height - last.y);
  const toEnd = (animated: boolean) =>
    around().history?.scrollToEnd({ animated: animated && !around().reduced });

  function updateLatestButton(): void {
    if (distance() < NEAR_NEWEST) reachedNewest = true;
    const limit = view.get().latestButtonShown ? NEAR_NEWEST : FAR;
    view.change({ latestButtonShown: reachedNewest && distance() > limit });
  }

  /** The reader goes somewhere else. */
  function letGo(): void {
    stickToNewest = followNext = nearNewest = animateNextScroll = false;
    // Every list begins at its newest end, also one that has never said so.
    reachedNewest = true;
  }

  return {
    view,
    letGo,
    toEnd,

    activate(): void {
      stickToNewest = nearNewest = followNext = true;
      animateNextScroll = reachedNewest = false;
      view.change({ latestButtonShown: false });
    },
    deactivate(): void {
      clearTimeout(afterSending);
      nearNewest = followNext = true;
      view.change({ historyLift: true });
    },

    scrolled(metrics: HistoryMetrics): void {
      const upwards = metrics.y < last.y - 2;
      last = metrics;
      if (upwards) followNext = false;
      if (upwards && reachedNewest && distance() >= NEAR_NEWEST) stickToNewest = false;
      // At the end of an older stretch, the page that comes next is to be read and not passed over.
      nearNewest = distance() < NEAR_NEWEST && !around().newer;
      view.change({ historyLift: distance() < NEAR_NEWEST });
      updateLatestButton();
    },

    laidOut(metrics: HistoryMetrics): void {
      last = metrics;
      const { active, highlighted } = around();
      if (active && (stickToNewest || nearNewest) && !highlighted) toEnd(false);
      updateLatestButton();
    },

    resized(metrics: HistoryMetrics): void {
      last = metrics;
      const { active, newer, searching, highlighted } = around();
      const follows = followNext || ((stickToNewest || nearNewest) && !highlighted);
      if (active && !newer && !searching && follows) {
        toEnd(animateNextScroll);
        animateNextScroll = followNext = false;
      }
      updateLatestButton();
    },

    /** @param own one of the new messages is the reader's */
    arrived(own: boolean): void {
      followNext = animateNextScroll = nearNewest || own;
      if (followNext) toEnd(true);
    },

    sent(): void {
      followNext = true;
      clearTimeout(afterSending);
      afterSending = setTimeout(() => (followNext || nearNewest) && toEnd(true), AFTER_SENDING);
    },

    goToLatest(): void {
      // A new list that stands at its end won't scroll, and so never tells that it is there.
      reachedNewest = followNext = nearNewest = true;
      toEnd(true);
    },
  };
}
