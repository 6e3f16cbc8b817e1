import type { TimelineDay } from '@/domain/space/moments';
import { savedMomentLocation } from './savedMomentLocation';
import type { TimelineLayout } from './timelineLayout';
import { type Period, periodOf } from './timelinePeriods';

/** What the scrolling needs from `TimelineList`. It asks for the current values each time. */
export type ScrollSurroundings = {
  days: TimelineDay[];
  layout: TimelineLayout;
  scrollTo(offset: number): void;
  onPeriod(period: Period | undefined): void;
};

/** "lost": the moment was never drawn, though the list was sent there again and again. */
export type JumpOutcome = 'arrived' | 'gone' | 'lost';

/** Where a jump leads. The offset is only a guess until the moment at that place has been drawn. */
type Place = { offset: number; momentId: string };

type Jump = {
  find(): Place | undefined;
  /** Called once, when the jump has arrived or failed. While it is set, dragging the list doesn't stop the jump. */
  onEnd?: (outcome: JumpOutcome) => void;
  /** Where the list was last sent, and whether it has been there since. */
  sentTo?: number;
  reached?: boolean;
};

/** A page that is scrolled down by no more than this still counts as being at its top. */
const AT_TOP = 32;
const TRIES = 6;
const RETRY = 120;

/** Reports which month is being read, and makes the list jump to a month or a moment. */
export function createTimelineScroll(around: () => ScrollSurroundings) {
  let offset = 0;
  let reported: Period | undefined;
  let jump: Jump | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function visiblePeriod(): Period {
    const { layout, days } = around();
    return periodOf(layout.dayAt(days, offset)?.day);
  }

  function report(): void {
    const period = offset > AT_TOP && around().days.length ? visiblePeriod() : undefined;
    if (period === reported) return;
    reported = period;
    around().onPeriod(period);
  }

  function stop(): void {
    clearTimeout(timer);
    jump = null;
  }

  function end(outcome: JumpOutcome): void {
    const onEnd = jump?.onEnd;
    stop();
    onEnd?.(outcome);
  }

  /**
   * Scrolls to the target of the jump. It is called again and again, since the target moves while the days around it
   * are drawn and turn out higher or lower than guessed.
   */
  function follow(): void {
    if (!jump) return;
    const place = jump.find();
    if (!place) {
      end('gone');
      return;
    }
    const { onEnd, sentTo, reached } = jump;
    const arrived = around().layout.isMeasured(place.momentId);
    if (arrived) jump.onEnd = undefined;
    if (place.offset !== sentTo || !reached) {
      jump.sentTo = place.offset;
      jump.reached = false;
      around().scrollTo(place.offset);
    }
    if (arrived) onEnd?.('arrived');
  }

  function begin(next: Jump): void {
    stop();
    jump = next;
    const attempt = (count: number) => {
      timer = setTimeout(() => (count < TRIES ? attempt(count + 1) : end('lost')), RETRY);
      follow();
    };
    attempt(1);
  }

  return {
    visiblePeriod,
    stop,

    scrolled(to: number): void {
      offset = to;
      if (jump?.sentTo !== undefined && Math.abs(to - jump.sentTo) < 1) jump.reached = true;
      report();
    },

    /** Called when a height has been measured, or the list has got other days. */
    changed(): void {
      follow();
      report();
    },

    /** Called when the person scrolls by hand. */
    dragged(): void {
      if (!jump?.onEnd) stop();
    },

    toTop(): void {
      stop();
      around().scrollTo(0);
    },

    toMonth(month: Period): void {
      begin({
        find() {
          const { days, layout } = around();
          const index = days.findIndex(({ day }) => periodOf(day) === month);
          const first = days[index]?.moments[0];
          return first && { offset: layout.frame(days, index).offset, momentId: first.id };
        },
      });
    },

    toSavedMoment(savedId: string, onEnd: (outcome: JumpOutcome) => void): void {
      begin({
        onEnd,
        find() {
          const { days, layout } = around();
          const { groupIndex = -1, id = '' } = savedMomentLocation(days, savedId) ?? {};
          const day = days[groupIndex];
          return (
            day && {
              offset: layout.frame(days, groupIndex).offset + layout.offsetInDay(day, id),
              momentId: id,
            }
          );
        },
      });
    },
  };
}
