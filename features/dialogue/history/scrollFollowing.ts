import { createWatchedState } from '@/domain/base/watchedState';
import { NEAR_NEWEST } from '@/platform/views/invertedListTypes';
import type { ChatHistoryHandle, HistoryMetrics } from './ChatHistory';

type Around = {
  history: ChatHistoryHandle | null;
  active: boolean;
  reduced: boolean;
  /** The list doesn't end with the newest message. */
  newer: boolean;
  searching: boolean;
  /** Somebody has just jumped to a message, or waits for its page. */
  highlighted: boolean;
};

export type ScrollFollowing = ReturnType<typeof createScrollFollowing>;

/** The button to the newest end shows beyond this distance, and stays until the reader is near that end. */
const FAR = 160;
/** By then a message that was sent has its row. */
const AFTER_SENDING = 100;
/** By then a list that goes along is at its end. */
const GLIDE = 1000;

/**
 * Whether the history goes along with what is written, or stays where the reader is. Four machines share the scrolling:
 *
 * - `historyTravel` knows where the reader wants to be, and has this one let go or follow;
 * - this one decides when the newest end is to be in view;
 * - `historyScrolling` brings the list to that end or to a message, and tells when a further page is needed;
 * - the list keeps whatever is in view in its place. Near the newest end it goes along by itself if `follows` says so;
 *   in a browser that is the work of `rowScroller`.
 */
export function createScrollFollowing(around: () => Around) {
  const view = createWatchedState({ latestButtonShown: false, newestInView: true, historyLift: true });
  /** The list begins at its newest end, and stays there until the reader goes elsewhere. */
  let course: 'opening' | 'unmoved' | 'reading' = 'opening';
  /** The reader is at the newest end, or close to it. */
  let atNewest = true;
  /** When the history grows next, that leads to the newest end from wherever the reader is. */
  let followsNext = true;
  /** … and smoothly, since it is a message that has just come. */
  let glidesNext = false;
  let last: HistoryMetrics = { y: 0, height: 0, content: 0 };
  let afterSending: ReturnType<typeof setTimeout> | undefined;
  /**
   * Runs while the list goes along with what has come at the newest end. A phone's list keeps the rows in view first, and then
   * glides down: meanwhile the end is far away, though the reader hasn't left it.
   */
  let gliding: ReturnType<typeof setTimeout> | undefined;

  const distance = () => Math.max(0, last.content - last.height - last.y);
  const keepsToNewest = () => (course !== 'reading' || atNewest) && !around().highlighted;
  const toEnd = (animated: boolean) =>
    around().history?.scrollToEnd({ animated: animated && !around().reduced });

  function arriveAtNewest(): void {
    if (course === 'opening') course = 'unmoved';
  }

  function goAlong(): void {
    clearTimeout(gliding);
    gliding = setTimeout(() => {
      stopGliding();
      if (distance() < NEAR_NEWEST) return;
      course = 'reading';
      readerMoved();
    }, GLIDE);
  }
  function stopGliding(): void {
    clearTimeout(gliding);
    gliding = undefined;
  }

  function readerMoved(): void {
    // At the end of an older stretch, the page that comes next is to be read and not passed over.
    atNewest = distance() < NEAR_NEWEST && !around().newer;
    view.change({ historyLift: distance() < NEAR_NEWEST });
    updateLatestButton();
  }

  function updateLatestButton(): void {
    if (distance() < NEAR_NEWEST) arriveAtNewest();
    else if (gliding) return;
    const limit = view.get().latestButtonShown ? NEAR_NEWEST : FAR;
    const opened = course !== 'opening';
    view.change({
      latestButtonShown: opened && distance() > limit,
      newestInView: !opened || distance() < NEAR_NEWEST,
    });
  }

  return {
    view,
    toEnd,

    /** The reader has the newest messages in view. */
    showsNewest(): boolean {
      const { newer, searching, highlighted } = around();
      return view.get().newestInView && !newer && !searching && !highlighted;
    },

    /** The reader goes somewhere else. */
    letGo(): void {
      stopGliding();
      course = 'reading';
      followsNext = glidesNext = atNewest = false;
    },

    activate(): void {
      course = 'opening';
      followsNext = atNewest = true;
      glidesNext = false;
      view.change({ latestButtonShown: false, newestInView: true });
    },
    deactivate(): void {
      clearTimeout(afterSending);
      stopGliding();
      followsNext = atNewest = true;
      view.change({ historyLift: true });
    },

    scrolled(metrics: HistoryMetrics): void {
      const upwards = metrics.y < last.y - 2;
      last = metrics;
      if (distance() < NEAR_NEWEST) stopGliding();
      if (gliding) return;
      if (upwards) followsNext = false;
      if (upwards && course === 'unmoved' && distance() >= NEAR_NEWEST) course = 'reading';
      readerMoved();
    },

    laidOut(metrics: HistoryMetrics): void {
      last = metrics;
      if (around().active && keepsToNewest()) toEnd(false);
      updateLatestButton();
    },

    resized(metrics: HistoryMetrics): void {
      last = metrics;
      const { active, newer, searching } = around();
      // Whoever has moved on a little is not taken back when the rows above them get their height.
      const stays = keepsToNewest() && (course !== 'reading' || distance() < 1);
      if (active && !newer && !searching && (followsNext || stays)) {
        toEnd(glidesNext);
        followsNext = glidesNext = false;
        if (atNewest) goAlong();
      }
      updateLatestButton();
    },

    /** @param own one of the new messages is the reader's */
    arrived(own: boolean): void {
      followsNext = glidesNext = atNewest || own;
      if (atNewest) goAlong();
      if (followsNext) toEnd(true);
    },

    sent(): void {
      followsNext = true;
      clearTimeout(afterSending);
      afterSending = setTimeout(() => (followsNext || atNewest) && toEnd(true), AFTER_SENDING);
    },

    goToLatest(): void {
      // A new list that stands at its end won't scroll, and so never tells that it is there.
      arriveAtNewest();
      followsNext = atNewest = true;
      toEnd(true);
    },
  };
}
