import type { SelectionIntent, SelectionProfile } from '@/domain/catalogue/types';

/**
 * Profiles of activities that aren't in the catalogue: how much energy each needs, whether it has to be prepared, and
 * so on. The recommendations for a mood go by them.
 */

type Flag = 'gentle' | 'adventure' | 'home' | 'preparation' | 'sexual';

/** Phones compare hashes that are made from the profile as JSON, so the order of its fields may not change. */
export function profile(
  energy: SelectionProfile['energy'],
  flags: readonly Flag[],
  intents: SelectionIntent[],
): SelectionProfile {
  return {
    energy,
    gentle: flags.includes('gentle'),
    adventure: flags.includes('adventure'),
    home: flags.includes('home'),
    preparation: flags.includes('preparation'),
    sexual: flags.includes('sexual'),
    intents,
  };
}

export const restProfile = profile(1, ['gentle', 'home'], ['rest', 'presence', 'distraction']);
export const presenceProfile = profile(1, ['gentle', 'home'], ['presence']);

/** Built-in games by id. One without a profile is never proposed for a mood. */
export const gameProfiles: ReadonlyMap<string, SelectionProfile> = new Map([
  ['tic-tac-toe', profile(1, ['adventure', 'home'], ['humor', 'distraction'])],
  ['wish-cards-dark-1', profile(3, ['adventure', 'home', 'sexual'], ['fantasies', 'flirt'])],
  ['question', profile(1, ['gentle', 'home'], ['listening', 'words'])],
  ['quiz', profile(1, ['gentle', 'home'], ['presence'])],
  ['match', profile(1, ['gentle', 'home'], ['presence'])],
  ['draw', profile(1, ['gentle', 'adventure', 'home'], ['presence', 'novelty'])],
  ['story', profile(2, ['adventure', 'home'], ['novelty'])],
  ['guide', profile(1, ['gentle', 'home'], ['listening', 'problem-solving'])],
  ['compatibility', profile(1, ['gentle', 'home'], ['presence'])],
  ['alive', profile(2, ['adventure', 'home'], ['novelty'])],
  ['intimate', profile(1, ['gentle', 'home', 'sexual'], ['fantasies', 'touch'])],
  ['flirt', profile(1, ['gentle', 'home', 'sexual'], ['flirt'])],
  ['dare', profile(2, ['adventure', 'home', 'sexual'], ['novelty'])],
  ['author-morva', profile(1, ['gentle', 'home'], ['presence'])],
]);

/** The profiles of built-in ideas for dates, by id. Any other idea gets its profile from its words (`textProfile`). */
export const dateProfiles: ReadonlyMap<string, SelectionProfile> = new Map([
  ['date-1', profile(1, ['gentle', 'adventure', 'home', 'preparation'], ['presence', 'novelty'])],
  ['date-2', profile(2, ['adventure'], ['novelty'])],
  ['date-3', profile(3, ['adventure', 'preparation'], ['novelty'])],
  ['date-4', profile(2, ['gentle', 'adventure', 'preparation'], ['presence', 'novelty'])],
  ['date-5', profile(1, ['gentle', 'adventure', 'home', 'preparation'], ['presence', 'novelty'])],
]);

/** The profile of a game that the pair has written itself. */
export function writtenGameProfile(kind: string | undefined, sexual: boolean): SelectionProfile {
  const base =
    kind === 'challenges' ? profile(3, ['adventure', 'preparation'], ['novelty']) : presenceProfile;
  return { ...base, sexual };
}
