import { dayStamp } from '@/domain/base/localTime';
import { ageFromBirthday } from '@/domain/pair/adultContent';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Profile } from '@/server/functions/profiles';
import { emptyState } from '@/store/emptyState';

/** Settings that each partner has for themselves, although `PairState` has only one field for each. */
export type Switches = Pick<PairState, 'notificationsEnabled' | 'reminders'>;

/** What depends on who asks, or comes from the profiles. */
type Personal =
  | keyof Switches
  | 'activePerson'
  | 'selfName'
  | 'partnerName'
  | 'profileAges'
  | 'aiSelectionAvailable'
  | 'aiWriterOutside'
  | 'chatPage';

/** The state of a pair as it is stored: the same for both. */
export type SharedState = Omit<PairState, Personal> & { switches: Record<Person, Switches> };

/** What `stateFor` adds to the shared state for one of the two: who they are, and what depends on that. */
export type Perspective = {
  slot: Person;
  profiles: Partial<Record<Person, Profile>>;
  aiSelections: boolean;
  aiWriterOutside?: boolean;
};

/** The state that the reducers know, with this member as the one who acts. */
export function stateFor(
  shared: SharedState,
  { slot, profiles, aiSelections, aiWriterOutside }: Perspective,
): PairState {
  const { switches, ...state } = shared;
  const { me, partner } = profiles;
  return {
    ...state,
    ...switches[slot],
    activePerson: slot,
    selfName: me?.nickname ?? '',
    partnerName: partner?.nickname ?? '',
    profileAges: { me: ageFromBirthday(me?.birthday), partner: ageFromBirthday(partner?.birthday) },
    aiSelectionAvailable: aiSelections && Boolean(me && partner),
    ...(aiWriterOutside && { aiWriterOutside }),
  };
}

/** What is to be stored after a reducer has changed the state of a member. What hasn't changed is the same object. */
export function sharedOf(before: SharedState, state: PairState): SharedState {
  const {
    activePerson: slot,
    notificationsEnabled,
    reminders,
    selfName: _self,
    partnerName: _partner,
    profileAges: _ages,
    aiSelectionAvailable: _available,
    aiWriterOutside: _outside,
    chatPage: _page,
    ...shared
  } = state;
  const own = before.switches[slot];
  const switched = own.notificationsEnabled !== notificationsEnabled || own.reminders !== reminders;
  return {
    ...shared,
    switches: switched
      ? { ...before.switches, [slot]: { notificationsEnabled, reminders } }
      : before.switches,
  };
}

export function newSwitches(): Switches {
  const { notificationsEnabled, reminders } = emptyState;
  return { notificationsEnabled, reminders };
}

export function newSharedState(now: number): SharedState {
  const {
    activePerson: _slot,
    notificationsEnabled: _enabled,
    reminders: _reminders,
    selfName: _self,
    partnerName: _partner,
    aiSelectionAvailable: _available,
    ...empty
  } = emptyState;
  return {
    ...empty,
    hydrated: true,
    switches: { me: newSwitches(), partner: newSwitches() },
    moodDay: dayStamp(now),
    calendarStartedAt: now,
    heart: { basis: 0, at: now, seenAt: now },
  };
}
