import type { Person } from '@/domain/base/common';
import { withTimeZone } from '@/domain/base/localTime';
import { retellMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { PairState } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import { type SharedState, sharedOf, stateFor } from '@/server/functions/pairs/state/sharedState';
import type { Services } from '@/server/functions/services';

/** Who is in a pair, by their slots. */
export type Members = Partial<Record<Person, Account>>;

/** Changes the state as one of the members does, by their clock. */
export function changedAs(
  { settings }: Services,
  state: SharedState,
  members: Members,
  slot: Person,
  change: (state: PairState) => PairState,
): SharedState {
  const profiles = { me: members.me?.profile, partner: members.partner?.profile };
  const perspective = { slot, profiles, aiSelections: settings.aiSelections };
  return withTimeZone(profiles[slot]?.timezone ?? 'UTC', () =>
    sharedOf(state, change(stateFor(state, perspective))),
  );
}

/**
 * Brings the cards about «Мои тонкости» in the dialogue up to date with the answers that are there now.
 *
 * @param slot of the one who has just come, or who was left
 */
export const withNuancesRetold = (
  services: Services,
  state: SharedState,
  members: Members,
  slot: Person,
): SharedState =>
  changedAs(services, state, members, slot, (current) => retellMyNuances(current, services.now()));
