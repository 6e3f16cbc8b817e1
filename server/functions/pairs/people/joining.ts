import { utcOffset, withTimeZone } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import { readPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { raiseStored, signalPerson } from '@/server/functions/pairs/state/revisions';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState, reading } from '@/server/functions/pairs/state/stateStore';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Services } from '@/server/functions/services';
import { emptyState } from '@/store/emptyState';
import { SERIES } from '@/store/rewards/activitySeries';
import { visitRubies } from '@/store/rewards/rubyAwards';
import { type Belongings, earnedIn, readBelongings, withoutBelongings } from './belongings';
import { createPair, ensurePair, enter, type Members, moveOut, putAside } from './membership';
import { hasRoom, withNewcomer } from './newcomer';
import { noteMeeting } from './newlyMet';
import { copyOwnDialogue } from './ownDialogue';
import { firstReadable, isCommonPast, type Place, pastsOfTwo, waitingDialogueOf } from './pasts';
import { isAllSaidTo, type Words, withLateWords, withWords, wordsFor } from './words';

/**
 * How two come together: a guest accepts the invitation of a host. If they were in a pair before, and both said or did
 * something there, they go on in that pair (`reunite`). Otherwise they meet as strangers (`meet`).
 */

// --- What guests are told before they accept an invitation

export type Prospect = {
  /** What the guest would leave behind: words that aren't for the host, or all that they had with another partner. */
  staysBehind?: 'talk' | 'history';
  /** The two were in a pair before, and would go on there. */
  isReunion?: true;
};

export async function foreseeJoining(
  services: Services,
  userId: string,
  invitedBy: string,
): Promise<Prospect> {
  const { database } = services;
  const pasts = await pastsOfTwo(database, userId, invitedBy);
  const reunion = pasts.length > 0 ? { isReunion: true as const } : {};
  const { turn } = await readPair(services, userId);
  if (!turn || pasts.some(({ pairId }) => pairId === turn.membership.pairId)) return reunion;
  const { stored, membership } = turn;
  if (isCommonPast(membership)) return { staysBehind: 'history', ...reunion };
  // The guest may have written to this host when the two were together before. These messages come into the new pair.
  const words = await wordsFor(database, userId, invitedBy, membership.slot);
  const comesAlong = new Set([...words.messages, ...words.scenarioSessions].map(({ id }) => id));
  const isLeftBehind = await reading(database, stored, () => {
    const { messages, scenarioSessions } = stored.state;
    const own = messages.filter(({ from }) => from === membership.slot);
    return [...own, ...scenarioSessions].some(({ id }) => !comesAlong.has(id));
  });
  return isLeftBehind ? { staysBehind: 'talk', ...reunion } : reunion;
}

// --- Bringing host and guest into one pair

type Joiner = {
  turn: PairTurn;
  /** Whether they are going to be "me" or "partner" in the pair of the two. */
  slot: Person;
  otherId: string;
};

type Two = [host: Joiner, guest: Joiner];

/**
 * Carries out that a guest (`userId`) accepts the invitation of a host: brings the two into one pair. If one of their
 * pairs has changed meanwhile, this throws `Outdated`, and the caller begins anew (`untilUpToDate`).
 */
export async function joinPair(
  services: Services,
  userId: string,
  invitation: { code: string; pairId: string; invitedBy: string },
): Promise<void> {
  const { database, now } = services;
  // The guest needs a pair to which they could go back.
  await database.transaction((db) => ensurePair(services, db, userId));
  const { turn: guest } = await readPair(services, userId);
  // The guest is there already: the answer got lost, and the phone asks again.
  if (guest?.membership.pairId === invitation.pairId) return;
  // Each has accepted the other's invitation at the same moment, and they are together.
  if (guest?.membership.partner?.id === invitation.invitedBy) return;
  const { turn: host } = await readPair(services, invitation.invitedBy).catch(unavailable);
  if (!guest || guest.membership.partner) throw new Refusal('ALREADY_IN_PAIR');
  if (!host || host.membership.partner) throw new Refusal('INVITATION_UNAVAILABLE');

  const turns = [host, guest];
  const pasts = await pastsOfTwo(database, host.account.id, userId);
  const common = await firstReadable(database, pasts, turns.map(placeOf));
  // The pair in which the two are going to be. If there is none yet, `meet` makes a new one.
  const place = common ?? (await dialogueOpenTo(database, host, userId));
  const hostSlot = place?.slot ?? 'me';
  const two: Two = [
    { turn: host, slot: hostSlot, otherId: userId },
    { turn: guest, slot: otherPerson(hostSlot), otherId: host.account.id },
  ];

  await database.transaction(async (db) => {
    const time = now();
    await raiseAll(db, time, [...turns.map(placeOf), ...(place ? [place] : [])]);
    const claimed = await db.query(
      `UPDATE invitations SET accepted_by = $2
       WHERE code = $1 AND pair_id = $3 AND accepted_by IS NULL AND expires_at > $4 RETURNING code`,
      [invitation.code, userId, invitation.pairId, time],
    );
    if (claimed.length === 0) throw new Refusal('INVITATION_UNAVAILABLE');
    const pairId = common
      ? await reunite(services, db, two, common, time)
      : await meet(services, db, two, place, time);
    await db.query('UPDATE invitations SET pair_id = $2 WHERE code = $1', [invitation.code, pairId]);
    await db.query('DELETE FROM invitations WHERE invited_by IN ($1, $2) AND accepted_by IS NULL', [
      host.account.id,
      userId,
    ]);
    // Only the phones of those who change pairs are told to drop what they show and load the new pair. Somebody who was
    // in this pair already keeps the dialogue on their screen.
    for (const { turn } of comingTo(pairId, two)) await signalPerson(db, turn.account.id, time);
  });
}

/** The host may have deleted their account since they have invited. */
function unavailable(error: unknown): never {
  const gone = error instanceof Refusal && error.status === 401;
  throw gone ? new Refusal('INVITATION_UNAVAILABLE') : error;
}

const placeOf = ({ membership, stored }: PairTurn): Place => ({ ...membership, stored });

/** The host's present pair, if this guest may join it. */
async function dialogueOpenTo(
  database: Database,
  host: PairTurn,
  guestId: string,
): Promise<Place | undefined> {
  const { stateId, companion, isClosed } = host.membership;
  if (isCommonPast(host.membership)) return undefined;
  const isOpen = !isClosed || (companion === guestId && (await isAllSaidTo(database, stateId, guestId)));
  return isOpen ? placeOf(host) : undefined;
}

/** Raises the revisions of these pairs, always in the same order, so that two joins can't wait for each other. */
async function raiseAll(database: Database, now: number, places: Place[]) {
  const byPair = new Map(places.map((place) => [place.pairId, place]));
  for (const pairId of [...byPair.keys()].sort()) {
    await raiseStored(database, pairId, (byPair.get(pairId) as Place).stored, now);
  }
}

/** Those of the two who aren't in this pair yet. */
const comingTo = (pairId: string | undefined, two: Two) =>
  two.filter(({ turn }) => turn.membership.pairId !== pairId);

const membersOf = (two: Two) =>
  Object.fromEntries(two.map(({ slot, turn }) => [slot, turn.account])) as Record<Person, Account>;

/** Puts into a pair whoever of the two isn't there yet. Answers its id. */
async function bringTogether(
  database: Database,
  two: Two,
  place: Place,
  furnish: (state: SharedState) => SharedState,
): Promise<string> {
  const { pairId, stored } = place;
  await changeState(database, stored, furnish);
  for (const { slot, turn } of comingTo(pairId, two))
    await enter(database, { pairId, slot }, turn.account.id);
  return pairId;
}

// --- When the two go on in the pair that they had before

/** The two go on in the pair that they had before (`past`). They bring what they have made elsewhere since. */
async function reunite(
  services: Services,
  database: Database,
  two: Two,
  past: Place,
  time: number,
): Promise<string> {
  // Messages from one to the other that had arrived only after the two had parted. They were stored in the dialogue
  // that their author has alone, and come into the pair now.
  const late: Words[] = [];
  for (const { turn, slot, otherId } of two) {
    late.push(await wordsFor(database, turn.account.id, otherId, slot));
  }
  const arrivals: { slot: Person; belongings: Belongings }[] = [];
  for (const { turn, slot } of comingTo(past.pairId, two)) {
    const { stored, membership } = turn;
    const extent = isCommonPast(membership) ? 'own' : 'all';
    const all = await readBelongings(database, stored, membership.slot, extent);
    // What is somebody's own always comes along. If there is no room for the rest, it waits in the pair from which they
    // come.
    const belongings = hasRoom(past.stored, slot, all)
      ? all
      : await readBelongings(database, stored, membership.slot, 'own');
    await moveOut(database, turn, belongings, time);
    arrivals.push({ slot, belongings });
  }
  return bringTogether(database, two, past, (state) => {
    const joined = arrivals.reduce(
      (next, { slot, belongings }) => withNewcomer(services, next, membersOf(two), slot, belongings),
      state,
    );
    return late.reduce<SharedState>(withLateWords, joined);
  });
}

// --- When the two meet as strangers

/**
 * The two meet in the host's present pair if the guest may join it (`dialogueOpenTo`), and otherwise in a new one.
 * Whoever changes pairs brings copies of their things. The old pair stays as it is, so that they can go back to it if
 * the two part.
 */
async function meet(
  services: Services,
  database: Database,
  two: Two,
  hostsDialogue: Place | undefined,
  time: number,
): Promise<string> {
  const [host] = two;
  const arrivals: { slot: Person; belongings: Belongings; words: Words }[] = [];
  for (const { turn, slot, otherId } of comingTo(hostsDialogue?.pairId, two)) {
    const { account, stored, membership } = turn;
    const hasPast = isCommonPast(membership);
    const belongings = await readBelongings(database, stored, membership.slot, hasPast ? 'own' : 'all');
    // The refusal undoes the whole transaction, so both stay in the pairs in which they were.
    if (!hasRoom(hostsDialogue?.stored, slot, belongings)) throw new Refusal('PAIR_FULL', 413);
    const words = await wordsFor(database, account.id, otherId, slot);
    await putAside(database, account.id, { ...membership, holdsCopies: !hasPast }, time);
    if (hasPast) await prepareOwnDialogue(services, database, account, belongings);
    arrivals.push({ slot, belongings, words });
  }
  const furnish = (state: SharedState) =>
    arrivals.reduce(
      (next, { slot, belongings, words }) =>
        withWords(withNewcomer(services, next, membersOf(two), slot, belongings), words),
      withNewRewards(services, state, host.turn.account),
    );

  if (hostsDialogue) await copyOwnDialogue(database, hostsDialogue.stateId, host.slot);
  const pairId = hostsDialogue
    ? await bringTogether(database, two, hostsDialogue, furnish)
    : await createPair(services, database, membersOf(two), furnish);
  // `hostsDialogue` is only set if this guest may join it. If it is closed to others (`isClosed`), the guest may do so
  // because the host has said something to them before.
  const hasHostSpoken = hostsDialogue && host.turn.membership.isClosed;
  // The one of the two who brings earlier messages to the other. If both do, it is the host, who comes first in
  // `arrivals`.
  const speaker = arrivals.find(({ words }) => words.messages.length > 0)?.slot;
  await noteMeeting(database, pairId, time, hasHostSpoken ? host.slot : speaker);
  return pairId;
}

/**
 * For somebody who comes from the pair with an earlier partner: prepares a dialogue in which they are alone, with their
 * belongings. Until they and the new partner have both said or done something, what they do is also done there. So they
 * still have it if the two part (`ownDialogue.ts`).
 */
async function prepareOwnDialogue(
  services: Services,
  database: Database,
  account: Account,
  belongings: Belongings,
): Promise<void> {
  const own = await waitingDialogueOf(database, account.id);
  if (!own) {
    const members: Members & { me: Account } = { me: account };
    const pairId = await createPair(services, database, members, (state) =>
      withNewcomer(services, state, members, 'me', belongings),
    );
    // `pastBefore` finds the pair from which somebody has come by the time at which it was put aside. It has to find
    // the pair with the earlier partner and not this one, so this one gets the time 0.
    return putAside(database, account.id, { pairId, slot: 'me', holdsCopies: true }, 0);
  }
  const { pairId, slot, stored, holdsCopies } = own;
  await raiseStored(database, pairId, stored, services.now());
  await changeState(database, stored, (state) => {
    // With `holdsCopies`, the belongings in `own` are outdated copies: the pair with an earlier partner has the current
    // ones.
    const left = holdsCopies ? withoutBelongings(state, slot, 'all') : state;
    return withNewcomer(services, left, { [slot]: account }, slot, belongings);
  });
  // The pair with the new partner gets the same belongings. So those in this dialogue count as copies, and are deleted
  // when their owner next brings newer ones. A known limitation: this also deletes entries that `reunite` has left only
  // here, since there was no room for them in the pair to which their owner went.
  await database.query('UPDATE pairs_put_aside SET holds_copies = true WHERE pair_id = $1', [pairId]);
}

/** The rewards begin anew when two people meet: neither finds what the other one has earned or missed alone. */
function withNewRewards({ now }: Services, state: SharedState, { profile }: Account): SharedState {
  // Without `SERIES`, the pair's series of active days would be worked out from the dates of its messages, also of
  // those that the host has written before the two met.
  const fresh = { ...state, ...earnedIn(newSharedState(0)), rewardCounts: { [SERIES]: 1 } };
  return withTimeZone(profile.timezone, () => {
    // A pair can earn rubies from its first visit on. The meeting counts as one.
    const { heart, rewardCounts } = visitRubies(
      { ...emptyState, ...fresh, activePerson: 'me' },
      now(),
      utcOffset(now()),
    );
    return { ...fresh, heart, rewardCounts };
  });
}
