import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { persons } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { listsFor, notesFor, pairLimits, sizeFor } from '@/server/functions/pairs/state/pairSize';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';
import type { StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Members } from './members';

/** What becomes of a pair's state when somebody comes, and whether there is room for what they bring. */

/**
 * Notes somebody's birthday from their profile in a calendar that has none of theirs. It stands before what a partner
 * may have noted of it, and covers that.
 */
export function withBirthday(state: SharedState, members: Members, slot: Person, now: number): SharedState {
  const { birthday, nickname } = members[slot]?.profile ?? {};
  const isNoted = state.sharedEvents.some(
    ({ profileKey, owner = slot }) => profileKey === `birthday:${slot}` && owner === slot,
  );
  if (!birthday || isNoted) return state;
  const event = birthdayEvent([], slot, nickname?.trim() ?? '', birthday);
  const isTaken = state.sharedEvents.some(({ id }) => id === event.id);
  const id = isTaken ? `${event.id}~${slot}` : event.id;
  const own = { ...event, id, owner: slot, reminder: false, reminderFrom: now };
  return { ...state, sharedEvents: [own, ...state.sharedEvents] };
}

/** The birthday of somebody who has just come, and that of the partner if the newcomer has brought a guess of it. */
export const withBirthdays = (
  state: SharedState,
  members: Members,
  newcomer: Person,
  now: number,
): SharedState =>
  persons
    .filter(
      (person) =>
        person === newcomer ||
        state.sharedEvents.some(({ profileKey }) => profileKey === `birthday:${person}`),
    )
    .reduce((next, person) => withBirthday(next, members, person, now), state);

/** Leaves out secret dates whose time has passed while nobody was there to be invited. */
export const withoutPastDates = (state: SharedState, now: number): SharedState => ({
  ...state,
  dateSurprises: state.dateSurprises.filter(
    ({ notifiedAt, scheduledAt }) => notifiedAt !== undefined || scheduledAt > now,
  ),
});

/**
 * In characters of JSON. There is always room for this much: a few entries, such as a birthday, keep nobody from
 * bringing their things.
 */
const LITTLE = 2000;

/**
 * Whether there is room in a pair for what somebody brings. What both can see may take at most half of the partner's
 * free room. So the partner always keeps some, however often somebody comes.
 *
 * @param there the pair before, and `next` its state with all that they bring
 * @param slot where the newcomer is
 */
export function hasRoom(there: StoredState, next: SharedState, slot: Person): boolean {
  const fits = (most: number, lengthIn: (person: Person, state: SharedState) => number) =>
    persons.every((person) => {
      const before = lengthIn(person, there.state);
      const free = Math.max(LITTLE, most - before);
      return lengthIn(person, next) - before <= (person === slot ? free : free / 2);
    });
  return (
    fits(pairLimits.pair, sizeFor) &&
    fits(pairLimits.notes, notesFor) &&
    fits(pairLimits.lists, (person, state) => listsFor(person, there, state))
  );
}
