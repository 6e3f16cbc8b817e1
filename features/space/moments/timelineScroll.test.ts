/*
 * Checks which month the scrolling reports and how a jump follows its target. A real layout
 * supplies the offsets, while `scrollTo` and `onPeriod` are only recorded, so the list moves just
 * when a test calls `scrolled`.
 */
import type { SavedMoment } from '@/domain/records/moments';
import type { TimelineDay } from '@/domain/space/moments';
import { createTimelineLayout } from './timelineLayout';
import { createTimelineScroll } from './timelineScroll';

const day = (stamp: string | undefined, ...ids: string[]): TimelineDay => ({
  day: stamp,
  moments: ids.map((id) => {
    const saved = { id, source: { kind: 'own' }, answers: {}, paired: false, cover: {} } as SavedMoment;
    return { id, createdAt: 0, media: [], saved };
  }),
});

/** Every card is guessed at 100 with its gap, under a heading of 56. */
function timeline() {
  const around = {
    days: [day('2026-03-08', 'a'), day('2025-12-31', 'b', 'c'), day(undefined, 'd')],
    layout: createTimelineLayout(82),
    scrollTo: jest.fn(),
    onPeriod: jest.fn(),
  };
  return { around, scroll: createTimelineScroll(() => around), onEnd: jest.fn() };
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('the month at the top is told when it changes, and none near the top', () => {
  const { around, scroll } = timeline();
  // The days begin at 0, 156 and 412, and the last ends at 568. At 32 the page still counts as at
  // its top. At 155.6 less than a pixel of the first day is left, so December is told.
  for (const offset of [32, 33, 100, 155.6, 500, 0]) scroll.scrolled(offset);
  expect(around.onPeriod.mock.calls.flat()).toEqual(['2026-03', '2025-12', 'unknown', undefined]);
});

test('a jump goes to the guessed place, follows the real one, and ends once', () => {
  const { around, scroll, onEnd } = timeline();
  scroll.toSavedMoment('c', onEnd);
  // 156 for the first day, 56 for the heading and 100 for "b".
  expect(around.scrollTo).toHaveBeenLastCalledWith(312);
  expect(onEnd).not.toHaveBeenCalled();
  around.layout.measureMoment('c', 100);
  scroll.changed();
  around.layout.measureMoment('b', 250);
  scroll.changed();
  expect(around.scrollTo).toHaveBeenLastCalledWith(462);

  // From there on the list is the person's.
  scroll.scrolled(462);
  // Moving away after the list has reached 462 leaves `reached` set, so the remaining tries don't
  // pull it back.
  scroll.scrolled(400);
  around.scrollTo.mockClear();
  jest.runAllTimers();
  expect(around.scrollTo).not.toHaveBeenCalled();
  expect(onEnd.mock.calls).toEqual([['arrived']]);
});

test('a jump is given up when the moment is never drawn, or is deleted on the way', () => {
  const { around, scroll, onEnd } = timeline();
  scroll.toSavedMoment('c', onEnd);
  jest.runAllTimers();
  // Each try sends the list again, because `scrolled` never confirms the place.
  expect(around.scrollTo).toHaveBeenCalledTimes(6);
  scroll.toSavedMoment('c', onEnd);
  around.days = [];
  scroll.changed();
  jest.runAllTimers();
  expect(onEnd.mock.calls).toEqual([['lost'], ['gone']]);
});
