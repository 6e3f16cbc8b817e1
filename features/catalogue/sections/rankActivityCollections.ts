import { serverNow } from '@/domain/base/clocks';
import { catalogueCollection, collectionMaterials } from '@/domain/catalogue/liveCatalogue';
import { persons } from '@/domain/pair/persons';
import type { MaterialReference } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { currentMood } from '@/store/moods/currentMood';
import { moodCandidates } from '@/store/moods/moodCandidates';
import { materialKey } from '@/store/moods/moodMaterials';

/**
 * Puts those collections first of which the largest share of materials suits today's moods. Of two with the same share,
 * the one whose suitable materials have the higher priority comes first.
 */
export function rankActivityCollections<Entry extends { id: string }>(
  state: PairState,
  entries: readonly Entry[],
  now: number = serverNow(),
): readonly Entry[] {
  if (!persons.some((person) => currentMood(state, person, now))) return entries;

  const listed = entries.map((entry) => ({ entry, references: referencesOf(entry) }));
  const all = new Map(listed.flatMap(({ references }) => references.map((one) => [materialKey(one), one])));
  const options = { includeNonsexual: true, useKnownMoods: true };
  const candidates = moodCandidates(state, now, [...all.values()], true, options);
  const priorities = new Map(candidates.map(({ key, priority }) => [key, priority]));

  return listed
    .map(({ entry, references }, index) => {
      const matched = references.flatMap((reference) => priorities.get(materialKey(reference)) ?? []);
      const fit = matched.length / Math.max(1, references.length);
      const priority = matched.reduce((sum, one) => sum + one, 0) / Math.max(1, matched.length);
      return { entry, index, fit, priority };
    })
    .sort((a, b) => b.fit - a.fit || b.priority - a.priority || a.index - b.index)
    .map(({ entry }) => entry);
}

/** The materials of a collection. An entry that is no collection counts as a single material. */
function referencesOf(entry: { id: string }): MaterialReference[] {
  const materials = catalogueCollection(entry.id) ? collectionMaterials(entry.id) : [entry];
  return materials.map(({ id }) => ({ kind: 'game', id }));
}
