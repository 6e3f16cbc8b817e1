import type { DayStamp } from '@/domain/base/common';
import {
  catalogueCollections,
  catalogueMaterial,
  collectionMaterials,
} from '@/domain/catalogue/liveCatalogue';
import { type CatalogueSeries, catalogueSeries } from '@/domain/catalogue/series';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { seededDraws, shuffled } from '@/domain/recommendation/randomDraws';

/** Materials that a person answers in a row, usually three. Only a series of the catalogue has a title. */
export type TripletBatch = { id: string; title?: string; materialIds: string[] };

/** Series of three, picked by hand. Their ids are the collection's, "-batch-" and a number. None at present. */
export const authoredBatches: readonly TripletBatch[] = [];

export const liveSeries = (collectionId: string): CatalogueSeries[] =>
  catalogueSeries.filter((series) => !series.retired && series.collectionId === collectionId);

/** Whether any of the materials can be part of a series of three: scenarios and dates are too long for that. */
const hasShortOnes = (materials: readonly IndexedMaterial[]) =>
  materials.some(({ format, date }) => format !== 'scenario' && !date);

function seriesBatch({ id, title, materialIds }: CatalogueSeries): TripletBatch {
  return { id, title, materialIds: [...materialIds] };
}

function singleBatch(collectionId: string, materialId: string): TripletBatch {
  return { id: `${collectionId}-single-${materialId}`, materialIds: [materialId] };
}

/** The series of a collection, then each of its other materials alone. */
export function editorialBatches(collectionId: string): TripletBatch[] {
  const materials = collectionMaterials(collectionId);
  if (!hasShortOnes(materials)) return [];
  const ids = materials.map(({ id }) => id);
  const series = liveSeries(collectionId).filter(
    ({ materialIds }) => materialIds.length > 1 && materialIds.every((id) => ids.includes(id)),
  );
  const used = new Set(series.flatMap(({ materialIds }) => materialIds));
  return [
    ...series.map(seriesBatch),
    ...ids.filter((id) => !used.has(id)).map((id) => singleBatch(collectionId, id)),
  ];
}

/** Both phones have to divide a collection into the same threes, so neither the seed nor the generator may change. */
export function randomBatches(collectionId: string, day: DayStamp, round: number): TripletBatch[] {
  const materials = collectionMaterials(collectionId);
  if (!catalogueCollections.some(({ id }) => id === collectionId) || !hasShortOnes(materials)) return [];
  const ids = shuffled(materials, seededDraws(`${collectionId}:${day}:${round}`)).map(({ id }) => id);
  return Array.from({ length: Math.floor(ids.length / 3) }, (_, index) => ({
    id: `${collectionId}-random-${index}`,
    materialIds: ids.slice(3 * index, 3 * index + 3),
  }));
}

export function findBatch(batchId: string, day: DayStamp, round: number): TripletBatch | undefined {
  const named = ({ id }: { id: string }) => id === batchId;
  const series = catalogueSeries.find(named);
  if (series) return seriesBatch(series);
  const singles = catalogueCollections.flatMap(({ id, materialIds }) =>
    batchId.startsWith(`${id}-single-`)
      ? materialIds.filter(catalogueMaterial).map((materialId) => singleBatch(id, materialId))
      : [],
  );
  const cut = catalogueCollections.find(({ id }) => batchId.startsWith(`${id}-random-`));
  return [...singles, ...(cut ? randomBatches(cut.id, day, round) : []), ...authoredBatches].find(named);
}
