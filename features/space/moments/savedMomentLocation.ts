import type { TimelineDay } from '@/domain/space/moments';

/** Which day of the timeline holds a saved moment, and under which id. */
export function savedMomentLocation(
  days: readonly TimelineDay[],
  savedId: string,
): { groupIndex: number; id: string } | undefined {
  for (const [groupIndex, { moments }] of days.entries()) {
    const moment = moments.find(({ saved }) => saved?.id === savedId);
    if (moment) return { groupIndex, id: moment.id };
  }
  return undefined;
}
