import { serverNow } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueSeries } from '@/domain/catalogue/series';
import type { BrowseItem } from '@/features/activities/browse/browseItems';
import type { TripletBatch } from '@/features/activities/browse/tripletBatches';
import { type TripletPlan, tripletPosition } from '@/features/activities/browse/tripletPlan';
import {
  type Answering,
  tripleAnswered,
  tripleSessionId,
} from '@/features/activities/browse/tripletSessions';

/**
 * Puts the cards of each series next to each other, at the place of the first one. Returns nothing if the items contain
 * no complete series.
 */
export function seriesBrowsePlan(
  items: readonly BrowseItem[],
  now: number = serverNow(),
): TripletPlan | undefined {
  const games = new Map(items.flatMap((item) => (item.kind === 'game' ? [[item.id, item] as const] : [])));
  const seriesOf = new Map(
    catalogueSeries
      .filter(({ retired, materialIds }) => !retired && materialIds.every((id) => games.has(id)))
      .flatMap((series) => series.materialIds.map((id) => [id, series] as const)),
  );
  if (seriesOf.size === 0) return undefined;

  const batches: TripletBatch[] = [];
  const planned: BrowseItem[] = [];
  for (const item of items) {
    const series = item.kind === 'game' ? seriesOf.get(item.id) : undefined;
    if (!series) {
      batches.push({
        id: `browse-single-${item.key}`,
        materialIds: [item.kind === 'game' ? item.id : item.key],
      });
      planned.push(item);
    } else if (!batches.includes(series)) {
      batches.push(series);
      planned.push(...series.materialIds.flatMap((id) => games.get(id) ?? []));
    }
  }
  return { collectionId: '', day: dayStamp(now), round: 0, batches, items: planned };
}

/** The series in which a card lies, and which of its cards the person has answered. A card alone is no series. */
export function seriesAt(state: Answering, plan: TripletPlan | undefined, position: number) {
  const place = plan && position >= 0 ? tripletPosition(plan, position) : undefined;
  if (!plan || !place || place.batch.materialIds.length < 2) return undefined;
  const { batch } = place;
  const completed = batch.materialIds.map((_, index) =>
    tripleAnswered(state, batch, plan.day, plan.round, index),
  );
  return { ...place, completed };
}

/** Once a card of a series is answered, the person can swipe forward only up to the first unanswered card. */
export function canLeaveSeriesForward(
  state: Answering,
  plan: TripletPlan | undefined,
  position: number,
  target: number,
): boolean {
  const series = seriesAt(state, plan, position);
  if (!series?.completed.includes(true)) return true;
  const open = series.completed.indexOf(false);
  return open < 0 || target <= series.start + open;
}

/** The id of the session in which a material of a series is answered. Undefined if it gets an ordinary session. */
export function plannedSessionId(plan: TripletPlan, materialId: string, person: Person): string | undefined {
  const position = plan.items.findIndex((item) => item.kind === 'game' && item.id === materialId);
  const place = position < 0 ? undefined : tripletPosition(plan, position);
  if (!place || (!plan.collectionId && place.batch.materialIds.length < 2)) return undefined;
  return tripleSessionId(place.batch, plan.day, plan.round, place.index, person);
}
