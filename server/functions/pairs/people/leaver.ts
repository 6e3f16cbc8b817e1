import { messagesNamed } from '@/domain/dialogue/messages';
import { otherPerson } from '@/domain/pair/persons';
import type { Note } from '@/domain/records/notes';
import type { PairState, Person } from '@/domain/records/pairState';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { Missing } from '@/server/functions/pairs/state/reading';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import type { Services } from '@/server/functions/services';
import { dateSessionKey, endDatesLeftBehind } from '@/store/dates/dateSessions';
import { withoutOpenCalls } from '@/store/dialogue/invitations';
import { guessGameKey, tableGameKey } from '@/store/games/gameInvitations';
import { isPrivate } from '@/store/privateEntries';
import { reducer } from '@/store/reducer';
import { changedAs, type Members, withNuancesRetold } from './members';

/** What becomes of a pair's state when one of the two leaves it and the other one stays. */

/** The private notes of the one who leaves. Cards about them may stand in the dialogue from when they were shared. */
export const privateNotes = ({ notes }: SharedState, leaving: Person): Note[] =>
  orDamaged(() => notes.filter((note) => isPrivate(note) && note.owner === leaving));

/**
 * The state without all that would wait there for a person who has gone.
 *
 * @param leaving the slot of the one who has left
 * @param formerName stands from now on under what they have written; none for an account that is deleted
 */
export function withoutLeaver(
  services: Services,
  state: SharedState,
  members: Members,
  leaving: Person,
  formerName?: string,
): SharedState {
  const left = withNuancesRetold(services, state, members, otherPerson(leaving));
  return withGamesEnded(services, members, leaving, {
    ...left,
    formerNames: { ...left.formerNames, [leaving]: formerName },
    moods: { ...left.moods, [leaving]: null },
    // These proposals of what the two could do together were made for the moods of both.
    moodProposals: left.moodProposals.map((proposal) =>
      proposal.status === 'pending' || proposal.status === 'accepted'
        ? { ...proposal, status: 'expired' }
        : proposal,
    ),
  });
}

/** Leaves nothing of what a guest has set or read, so that the next one finds the dialogue as it was. */
export function withoutTraces(state: SharedState): SharedState {
  type OfEach = Record<string, Record<Person, unknown>>;
  const [current, fresh] = [state, newSharedState(0)] as unknown as [OfEach, OfEach];
  const own = Object.entries(fresh).flatMap(([name, value]) =>
    Object.hasOwn(Object(value), 'partner') ? [[name, { ...current[name], partner: value.partner }]] : [],
  );
  // The host has set reminders for the guest's birthday, maybe, which has gone along.
  const ids = new Set(state.sharedEvents.map(({ id }) => id));
  const me = Object.entries(state.calendarPreferences.me).filter(([id]) => ids.has(id));
  const calendarPreferences = { me: Object.fromEntries(me), partner: {} };
  const counts = Object.entries(state.rewardCounts).filter(([key]) => !key.split(':').includes('partner'));
  return {
    ...state,
    ...Object.fromEntries(own),
    calendarPreferences,
    rewardCounts: Object.fromEntries(counts),
  };
}

/**
 * Ends the games on two phones, the open invitations and the dates that are under way. They would wait for a move for
 * ever, and stand in the way of new ones. Nobody wins, owes a wish or is paid.
 */
function withGamesEnded(
  services: Services,
  members: Members,
  leaving: Person,
  shared: SharedState,
): SharedState {
  const now = services.now();
  const ended = (current: PairState) => {
    const { actions, cards } = closings(shared, now);
    // Asks for all their messages at once. Otherwise this would begin anew for each of them (`reading.ts`).
    messagesNamed(current.messages, ...cards);
    const closed = actions.reduce<PairState>(reducer, current);
    return endDatesLeftBehind(withoutOpenCalls(closed, now), now);
  };
  try {
    // The games end in the name of the one who stays, since the other one has gone.
    return changedAs(services, shared, members, otherPerson(leaving), ended);
  } catch (error) {
    if (error instanceof Missing) throw error;
    // A game that can't be read is left as it is, so that it keeps nobody from leaving.
    services.log(`The games of a pair that somebody leaves could not be ended: ${error}`);
    return shared;
  }
}

function closings({ tableGames, guessGames, dateSessions }: SharedState, now: number) {
  const tables = tableGames.filter(
    ({ mode, status }) => mode === 'two-devices' && (status === 'invited' || status === 'playing'),
  );
  const guesses = guessGames.filter(({ mode, endedAt }) => mode === 'two-devices' && endedAt === undefined);
  const dates = dateSessions.filter(({ endedAt }) => endedAt === undefined);
  return {
    actions: [
      ...tables.map(({ id }) => ({ type: 'TABLE_GAME_CLOSE', id, discard: true, now }) as const),
      ...guesses.map(({ id }) => ({ type: 'GUESS_CLOSE', id, now }) as const),
    ],
    cards: [
      ...tables.map(({ id }) => tableGameKey(id)),
      ...guesses.map(({ id }) => guessGameKey(id)),
      ...dates.map(({ id }) => dateSessionKey(id)),
    ],
  };
}
