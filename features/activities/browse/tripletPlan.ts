import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { type BrowseItem, materialItem } from './browseItems';
import {
  authoredBatches,
  editorialBatches,
  findBatch,
  liveSeries,
  randomBatches,
  type TripletBatch,
} from './tripletBatches';
import { type Answering, readTripleSessionId, tripleAnswered, tripleComplete } from './tripletSessions';

/** A collection, divided into batches that a person answers one after the other. Going through all of them is a run. */
export type TripletPlan = {
  /** Empty if the plan isn't for a collection, but for another selection of cards in the activity browser. */
  collectionId: string;
  day: DayStamp;
  /** How often the collection had been completed on that day before this run, so the first run has 0. */
  round: number;
  batches: TripletBatch[];
  /** The materials, batch after batch. */
  items: BrowseItem[];
};

type Run = Pick<TripletPlan, 'day' | 'round' | 'batches'>;

/**
 * The plan for a collection, or undefined if none of its series is still in use. With `round`, the collection begins
 * anew. Without it, the person goes on where they stopped.
 */
export function activityTripletPlan(
  state: Answering,
  collectionId: string,
  now: number = serverNow(),
  round?: number,
): TripletPlan | undefined {
  if (liveSeries(collectionId).length === 0) return undefined;
  const day = dayStamp(now);
  const run =
    round === undefined
      ? currentRun(state, collectionId, day)
      : { day, round, batches: editorialBatches(collectionId) };
  if (run.batches.length === 0) return undefined;
  const materials = run.batches.flatMap(({ materialIds }) =>
    materialIds.flatMap((id) => catalogueMaterial(id) ?? []),
  );
  return { collectionId, ...run, items: materials.map(materialItem) };
}

/** The run to go on with: the first with a batch that was begun and not finished, or else today's latest. */
function currentRun(state: Answering, collectionId: string, today: DayStamp): Run {
  let latest = 0;
  for (const { id, interaction, organizer } of state.scenarioSessions) {
    const named = readTripleSessionId(id);
    if (!named?.batchId.startsWith(`${collectionId}-`)) continue;
    const { batchId, day, round } = named;
    const batch = findBatch(batchId, day, round);
    if (!batch || (interaction === 'one-way' && organizer !== state.activePerson)) continue;
    if (!tripleComplete(state, batch, day, round)) {
      return { day, round, batches: batchesAround(batch, collectionId, day, round) };
    }
    if (day === today) latest = Math.max(latest, round);
  }
  return { day: today, round: latest, batches: editorialBatches(collectionId) };
}

/** All batches of the collection, which is divided in the same way as when `batch` was begun. */
function batchesAround(
  batch: TripletBatch,
  collectionId: string,
  day: DayStamp,
  round: number,
): TripletBatch[] {
  if (batch.id.startsWith(`${collectionId}-random-`)) return randomBatches(collectionId, day, round);
  if (!authoredBatches.includes(batch)) return editorialBatches(collectionId);
  return authoredBatches.filter(
    ({ id, materialIds }) => id.startsWith(`${collectionId}-`) && materialIds.every(catalogueMaterial),
  );
}

/** Where an item of the plan lies: at `index` in `batch`, which has the plan's items from `start` to `end - 1`. */
export type TripletPosition = {
  batch: TripletBatch;
  batchIndex: number;
  start: number;
  end: number;
  index: number;
};

export function tripletPosition(
  plan: Pick<TripletPlan, 'batches'>,
  index: number,
): TripletPosition | undefined {
  let start = 0;
  for (const [batchIndex, batch] of plan.batches.entries()) {
    const end = start + batch.materialIds.length;
    if (index < end) return { batch, batchIndex, start, end, index: index - start };
    start = end;
  }
  return undefined;
}

/** The index of the first item that this person hasn't answered, or else of the last one. */
export function tripletResumeCursor(state: Answering, { batches, day, round, items }: TripletPlan): number {
  const open = batches
    .flatMap((batch) => batch.materialIds.map((_, index) => tripleAnswered(state, batch, day, round, index)))
    .indexOf(false);
  return open >= 0 ? open : Math.max(0, items.length - 1);
}
