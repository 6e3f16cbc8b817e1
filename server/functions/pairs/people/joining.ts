import { utcOffset, withTimeZone } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import { readPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { signalPerson } from '@/server/functions/pairs/state/revisions';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState } from '@/server/functions/pairs/state/stateStore';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Services } from '@/server/functions/services';
import { emptyState } from '@/store/emptyState';
import { SERIES } from '@/store/rewards/activitySeries';
import { visitRubies } from '@/store/rewards/rubyAwards';
import { type Belongings, earnedIn, withoutBelongings } from './belongings';
import { hasRoom, packLuggage, withLuggage } from './luggage';
import { createPair, ensurePair, enter, leaveSlot, moveOut, raise } from './membership';
import { noteMeeting } from './newlyMet';
import { copyOwnState } from './ownDialogue';
import { firstReadable, homeOf, isCommonPast, type Place, pastsOfTwo, putAside } from './pasts';
import { isSaidToOne, type Words, withWords, wordsFor } from './words';

/** How two come together, and where they are then. */

/**
 * The person takes the free place beside the one who has invited them. Two who were a pair before go on where their
 * past is, and whoever has one with somebody else leaves it aside: a new partner never sees an old one's.
 */
export async function joinPair(
  services: Services,
  userId: string,
  invitation: { code: string; pairId: string; invitedBy: string },
): Promise<void> {
  const { database, now } = services;
  // Whoever comes has to have a place to which they could go back.
  await database.transaction((db) => ensurePair(services, db, userId));
  const guest = await readPair(services, userId);
  // The answer got lost, and the phone asks again.
  if (guest.turn?.membership.pairId === invitation.pairId) return;
  // Each has accepted the other's invitation at the same moment: they are together.
  if (guest.turn?.membership.partner?.id === invitation.invitedBy) return;
  const host = await readPair(services, invitation.invitedBy).catch(unavailable);
  if (!guest.turn || guest.turn.membership.partner) throw new Refusal('ALREADY_IN_PAIR');
  if (!host.turn || host.turn.membership.partner) throw new Refusal('INVITATION_UNAVAILABLE');

  const turns = [host.turn, guest.turn];
  const common = await firstReadable(
    database,
    await pastsOfTwo(database, host.account.id, userId),
    turns.map(placeOf),
  );
  const isNew = !common;
  const place = common ?? (await ownPlace(database, host.turn, userId));
  const hostSlot = place?.slot ?? 'me';
  const both = [
    { turn: host.turn, slot: hostSlot, other: userId },
    { turn: guest.turn, slot: otherPerson(hostSlot), other: host.account.id },
  ];
  const members = Object.fromEntries(both.map(({ slot, turn }) => [slot, turn.account])) as Record<
    Person,
    Account
  >;
  const movers = both.filter(({ turn }) => turn.membership.pairId !== place?.pairId);

  await database.transaction(async (db) => {
    const time = now();
    await raiseAll(db, time, [...turns.map(placeOf), ...(place ? [place] : [])]);
    const claimed = await db.query(
      `UPDATE invitations SET accepted_by = $2
       WHERE code = $1 AND pair_id = $3 AND accepted_by IS NULL AND expires_at > $4 RETURNING code`,
      [invitation.code, userId, invitation.pairId, time],
    );
    if (claimed.length === 0) throw new Refusal('INVITATION_UNAVAILABLE');
    const arrivals: Arrival[] = [];
    for (const mover of movers) arrivals.push(await setOut(services, db, mover, place, isNew, time));
    const furnish = (state: SharedState) =>
      arrivals.reduce(
        (next, { slot, luggage, words }) =>
          withWords(withLuggage(services, next, members, slot, luggage), words),
        isNew ? withNewRewards(services, state, host.account) : state,
      );
    const pairId = place?.pairId ?? (await createPair(services, db, members, furnish));
    if (place) {
      if (isNew) await copyOwnState(db, place.stateId, hostSlot);
      await changeState(db, place.stored, furnish);
      for (const { slot, turn } of movers) await enter(db, { pairId, slot }, turn.account.id);
    }
    if (isNew) {
      const isSpokenIn = place && host.turn?.membership.isClosed;
      const speaker = arrivals.find(({ words }) => words?.messages.length)?.slot;
      await noteMeeting(db, pairId, time, isSpokenIn ? hostSlot : speaker);
    }
    await db.query('UPDATE invitations SET pair_id = $2 WHERE code = $1', [invitation.code, pairId]);
    await db.query('DELETE FROM invitations WHERE invited_by IN ($1, $2) AND accepted_by IS NULL', [
      host.account.id,
      userId,
    ]);
    // Whoever stays learns of it through the pair. This signal would take the dialogue from their screen before it could
    // say who has come.
    for (const { turn } of movers) await signalPerson(db, turn.account.id, time);
  });
}

type Mover = { turn: PairTurn; slot: Person; other: string };
type Arrival = { slot: Person; luggage: Belongings; words?: Words };

/** Takes somebody out of their pair, with what comes along to where the two meet. */
async function setOut(
  services: Services,
  database: Database,
  { turn, slot, other }: Mover,
  place: Place | undefined,
  isNew: boolean,
  time: number,
): Promise<Arrival> {
  const { account, stored, membership } = turn;
  const isAlone = !isCommonPast(membership);
  const packed = await packLuggage(database, stored, membership.slot, isAlone ? 'all' : 'own');
  const fits = hasRoom(place?.stored, slot, packed);
  if (!fits && isNew) throw new Refusal('PAIR_FULL', 413);
  // Nobody is kept from what is their own: what finds no room there waits at home.
  const luggage = fits ? packed : await packLuggage(database, stored, membership.slot, 'own');
  const words = isNew ? await wordsFor(database, account.id, other, slot) : undefined;
  await moveOut(database, turn, luggage, time, { holdsCopies: isNew });
  if (isNew && !isAlone) await prepareHome(services, database, account, luggage);
  return { slot, luggage, words };
}

/** Who has invited may have deleted their account meanwhile. */
function unavailable(error: unknown): never {
  const gone = error instanceof Refusal && error.status === 401;
  throw gone ? new Refusal('INVITATION_UNAVAILABLE') : error;
}

const placeOf = ({ membership, stored }: PairTurn): Place => ({ ...membership, stored });

/** The pair of somebody who has only talked to themselves there, or to nobody else than who comes. */
async function ownPlace(database: Database, turn: PairTurn, guestId: string): Promise<Place | undefined> {
  const { stateId, companion, isClosed } = turn.membership;
  if (isCommonPast(turn.membership)) return undefined;
  const isOpen = !isClosed || (companion === guestId && (await isSaidToOne(database, stateId, guestId)));
  return isOpen ? placeOf(turn) : undefined;
}

/**
 * Somebody has left a past with another one for a new pair. What they do there is done where they talk to themselves as well, so that
 * has to exist, and to have what is theirs.
 */
async function prepareHome(services: Services, database: Database, account: Account, luggage: Belongings) {
  const home = await homeOf(database, account.id);
  if (!home) {
    const members = { me: account };
    const furnish = (state: SharedState) => withLuggage(services, state, members, 'me', luggage);
    const pairId = await createPair(services, database, members, furnish);
    await leaveSlot(database, account.id, pairId);
    // As if long ago: they come from that past.
    return putAside(database, account.id, { pairId, slot: 'me', holdsCopies: true }, 0);
  }
  const { pairId, slot, stored, holdsCopies } = home;
  await raise(database, pairId, stored, services.now());
  await changeState(database, stored, (state) => {
    const left = holdsCopies ? withoutBelongings(state, slot, 'all') : state;
    return withLuggage(services, left, { [slot]: account }, slot, luggage);
  });
  await database.query('UPDATE pairs_put_aside SET holds_copies = true WHERE pair_id = $1', [pairId]);
}

/** Always in the same order, or two joins at once could wait for each other. */
async function raiseAll(database: Database, now: number, places: Place[]) {
  const byPair = new Map(places.map((place) => [place.pairId, place]));
  for (const pairId of [...byPair.keys()].sort()) {
    await raise(database, pairId, (byPair.get(pairId) as Place).stored, now);
  }
}

/** What two people earn begins when they meet: nobody is greeted by what the other one did or missed alone. */
function withNewRewards({ now }: Services, state: SharedState, { profile }: Account): SharedState {
  // With this mark, the days from before aren't looked up for the new series.
  const fresh = { ...state, ...earnedIn(newSharedState(0)), rewardCounts: { [SERIES]: 1 } };
  return withTimeZone(profile.timezone, () => {
    const { heart, rewardCounts } = visitRubies(
      { ...emptyState, ...fresh, activePerson: 'me' },
      now(),
      utcOffset(now()),
    );
    return { ...fresh, heart, rewardCounts };
  });
}
