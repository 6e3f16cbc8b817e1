import { isRecord } from '@/domain/base/shapes';
import type { SelectionIntent, SelectionProfile } from './types';

/** The needs that an activity can serve. */
export const selectionIntents: readonly SelectionIntent[] = [
  'rest',
  'presence',
  'help',
  'words',
  'hugs',
  'kisses',
  'massage',
  'listening',
  'problem-solving',
  'distraction',
  'humor',
  'novelty',
  'outdoors',
  'surprise',
  'flirt',
  'touch',
  'fantasies',
];

const flags = ['gentle', 'adventure', 'sexual', 'home', 'preparation'] as const;
const fields = new Set<string>(['energy', ...flags, 'intents']);

/**
 * What an activity asks of the pair when it belongs to several collections: the most demanding of them
 * decides, and only the `intents` that all of them have remain. Fields in `own` replace the result's.
 */
export function inheritSelectionProfile(
  profiles: readonly SelectionProfile[],
  own: Partial<SelectionProfile> = {},
): SelectionProfile {
  const [first, ...others] = profiles;
  if (!first) throw new Error('A selection profile needs a collection');

  const result: SelectionProfile = {
    energy: first.energy,
    gentle: profiles.every((profile) => profile.gentle),
    adventure: profiles.some((profile) => profile.adventure),
    sexual: profiles.some((profile) => profile.sexual),
    home: profiles.every((profile) => profile.home),
    preparation: profiles.some((profile) => profile.preparation),
  };
  for (const { energy } of others) if (energy > result.energy) result.energy = energy;
  if (profiles.every((profile) => profile.intents)) {
    result.intents = first.intents?.filter((intent) =>
      others.every((profile) => profile.intents?.includes(intent)),
    );
  }

  Object.assign(result, own);
  if (result.intents) result.intents = [...new Set(result.intents)].sort();
  return result;
}

export function validSelectionIntents(value: unknown): value is SelectionIntent[] {
  return (
    Array.isArray(value) &&
    new Set(value).size === value.length &&
    value.every((intent) => selectionIntents.includes(intent))
  );
}

/** Returns a text for each thing that is wrong with a profile. A `partial` profile may leave fields out. */
export function selectionProfileErrors(profile: unknown, partial = false): string[] {
  if (!isRecord(profile)) return ['нужен объект selectionProfile'];
  const missing = (field: string) => partial && profile[field] === undefined;
  const errors: string[] = [];
  if (!missing('energy') && ![1, 2, 3].includes(profile.energy as number)) errors.push('energy: 1, 2 или 3');
  for (const flag of flags) {
    if (!missing(flag) && typeof profile[flag] !== 'boolean') errors.push(`${flag}: true или false`);
  }
  for (const field of Object.keys(profile)) {
    if (!fields.has(field)) errors.push(`неизвестный параметр ${field}`);
  }
  if (profile.intents !== undefined && !validSelectionIntents(profile.intents)) {
    errors.push('intents: известные уникальные смысловые метки');
  }
  return errors;
}
