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
  /** The reader has just jumped to a message, or waits for the page with that message. */
  highlighted: boolean;
};

export type ScrollFollowing = ReturnType<typeof createScrollFollowing>;

/** The button to the newest end shows from this distance on, and stays until the reader is near that end again. */
const FAR = 160;
/** After so many milliseconds a message that was just sent has its row in the list. */
const AFTER_SENDING = 100;
/** After so many milliseconds a list that scrolls down to a new message has arrived there. */
const GLIDE = 1000;

/**
 * Whether the list scrolls down to new messages, or stays where the reader is. Four parts share the scrolling:
 *
 * - `historyTravel` knows where the reader wants to be, and tells `scrollFollowing` to follow new messages or not to;
 * - `scrollFollowing` decides when the list goes to its newest end;
 * - `historyScrolling` brings the list to that end or to a message, and tells when a further page is needed;
 * - the list keeps whatever is in view in its place when messages are added. But near the newest end, and if `follows`
 *   is set, it scrolls down to them by itself.
 */
export function createScrollFollowing(around: () => Around) {
  const view = createWatchedState({ latestButtonShown: false, newestInView: true, historyLift: true });
  /**
   * "opening" until the list has reached its newest end for the first time, "unmoved" while it stays there, and
   * "reading" once the reader has scrolled or jumped elsewhere.
   */
  let course: 'opening' | 'unmoved' | 'reading' = 'opening';
  /** The reader is at the newest end, or close to it. */
  let atNewest = true;
  /** Whether the list goes to its newest end when it grows the next time, wherever the reader is. */
  let followsNext = true;
  /** Whether the list then scrolls with an animation, as after a new message, or jumps to its end at once. */
  let glidesNext = false;
  let last: HistoryMetrics = { y: 0, height: 0, content: 0 };
  let afterSending: ReturnType<typeof setTimeout> | undefined;
  /**
   * This timer runs while the list scrolls down to a new message. During that time the newest end may be far away,
   * though the reader hasn't left it.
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
    // While `newer` messages still have to be loaded, the end of the list isn't the end of the dialogue. If `atNewest`
    // were true then, the list would scroll past the messages of the next page when they are added.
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

    /** Whether the newest messages are in view, and not just the end of an older page or of the results of a search. */
    showsNewest(): boolean {
      const { newer, searching, highlighted } = around();
      return view.get().newestInView && !newer && !searching && !highlighted;
    },

    /** The reader leaves the newest messages. Until they return, new messages of the partner don't move the list. */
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
      // A new list begins at its newest end, and nothing scrolls.
      if (distance() < NEAR_NEWEST) readerMoved();
      else updateLatestButton();
    },

    resized(metrics: HistoryMetrics): void {
      last = metrics;
      const { active, newer, searching } = around();
      // The list also grows when older messages are measured. That must not pull down a reader who has begun to scroll
      // up. So once the reader has scrolled, the list stays at its end only if it was exactly there.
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
      // This can't wait for `scrolled`: if a new list appears, it begins at its newest end, and nothing scrolls.
      arriveAtNewest();
      followsNext = atNewest = true;
      toEnd(true);
    },
  };
}
