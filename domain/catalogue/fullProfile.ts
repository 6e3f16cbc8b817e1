import type { SelectionIntent, SelectionProfile } from './types';

type Trait = Exclude<keyof SelectionProfile, 'energy' | 'intents'>;

/** A profile with every field: the traits that aren't named don't hold. */
export function fullProfile(
  energy: SelectionProfile['energy'],
  traits: Trait[],
  intents: SelectionIntent[],
): SelectionProfile {
  return {
    energy,
    gentle: traits.includes('gentle'),
    adventure: traits.includes('adventure'),
    sexual: traits.includes('sexual'),
    home: traits.includes('home'),
    preparation: traits.includes('preparation'),
    intents,
  };
}
