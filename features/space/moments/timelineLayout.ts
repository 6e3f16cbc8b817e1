import type { TimelineDay, TimelineMoment } from '@/domain/space/moments';
import { answerRows } from './story';

export const HEADING_HEIGHT = 56;
export const MOMENT_GAP = 18;

/** The guessed height of a heading in a story card, and of an answer of a line or two. */
const TEXT_BLOCK = 76;

export type TimelineLayout = ReturnType<typeof createTimelineLayout>;

/**
 * The timeline draws only the days near the screen. The layout tells where every day stands, also one that was never
 * drawn: heights are guessed until they are measured. So the timeline can go to a month years ago without drawing all
 * days in between.
 */
export function createTimelineLayout(coverHeight: number) {
  let heading = HEADING_HEIGHT;
  const measured = new Map<string, number>();
  let known: { days: ArrayLike<TimelineDay>; tops: number[] } | null = null;

  function heightOf({ id, saved, media }: TimelineMoment): number {
    const height = measured.get(id);
    if (height !== undefined) return height;
    const cover = media.length || saved?.cover ? coverHeight : 0;
    const texts = saved ? answerRows(saved).length + Number(saved.paired) + Number(Boolean(saved.title)) : 0;
    return cover + texts * TEXT_BLOCK + MOMENT_GAP;
  }

  /** A day with very many moments comes in several parts. Only the first, which has no `part`, has a heading. */
  const dayHeight = ({ part, moments }: TimelineDay) =>
    moments.reduce((sum, moment) => sum + heightOf(moment), part ? 0 : heading);

  /** The offset at which each day begins, and one more: the offset at which the last day ends. */
  function topsOf(days: ArrayLike<TimelineDay>): number[] {
    if (known?.days !== days) {
      let top = 0;
      known = { days, tops: [0, ...Array.from(days, (day) => (top += dayHeight(day)))] };
    }
    return known.tops;
  }

  return {
    /** @param height of the moment's card, together with the gap below it */
    measureMoment(id: string, height: number): void {
      measured.set(id, height);
      known = null;
    },
    measureHeading(height: number): void {
      heading = height;
      known = null;
    },
    isMeasured: (id: string) => measured.has(id),

    /** The place of a day, as a `FlatList` wants it from `getItemLayout`. */
    frame(days: ArrayLike<TimelineDay> | null | undefined, index: number) {
      const [offset = 0, end = offset] = topsOf(days ?? []).slice(index, index + 2);
      return { index, offset, length: end - offset };
    },

    /** The distance from the top of a day to the top of one of its moments. */
    offsetInDay(day: TimelineDay, id: string): number {
      const place = day.moments.findIndex((moment) => moment.id === id);
      return dayHeight({ ...day, moments: day.moments.slice(0, place) });
    },

    /**
     * The day at the top edge of the list. A list rounds its offsets. So if only the last pixel of a day is still in
     * sight, the next day counts.
     */
    dayAt(days: TimelineDay[], offset: number): TimelineDay | undefined {
      const tops = topsOf(days);
      return days.find((_, index) => (tops[index + 1] ?? 0) > offset + 1) ?? days.at(-1);
    },
  };
}
