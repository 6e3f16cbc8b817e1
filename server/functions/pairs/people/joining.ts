import { utcOffset } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import { hasRubies } from '@/domain/rewards/rubies';
import { readPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { raiseStored } from '@/server/functions/pairs/state/revisions';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState, reading } from '@/server/functions/pairs/state/stateStore';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Services } from '@/server/functions/services';
import { withoutBrokenSeries } from '@/store/rewards/activitySeries';
import { visitRubies } from '@/store/rewards/rubyAwards';
import { signed } from './belongings';
import { goTo } from './journey';
import { changedAs, type Members } from './members';
import { firstReadable, pairsOfTwo, type ReadPlace, setStage } from './places';
import { createPair, ensurePair } from './slots';

/** How two come together: a guest accepts the invitation of a host. */

export type Prospect = {
  /** What the guest would leave behind: words and answers to themselves, or all that they had with another partner. */
  staysBehind?: 'talk' | 'history';
  /** The two have a common past, and would go on there. */
  isReunion?: true;
};

/** What a guest is told before they accept an invitation. */
export async function foreseeJoining(
  services: Services,
  userId: string,
  invitedBy: string,
): Promise<Prospect> {
  const earlier = await pairsOfTwo(services.database, userId, invitedBy);
  const reunion = earlier.some(({ stage }) => stage === 'common') ? { isReunion: true as const } : {};
  const { turn } = await readPair(services, userId);
  if (!turn || earlier.some(({ pairId }) => pairId === turn.membership.pairId)) return reunion;
  const { stored, membership } = turn;
  if (membership.stage === 'common') return { staysBehind: 'history', ...reunion };
  const hasSpoken = await reading(services.database, stored, () =>
    // An answer to a question is the application's message, with its author as the `actor`.
    stored.state.messages.some(({ from, actor = from }) => actor === membership.slot),
  );
  return hasSpoken ? { staysBehind: 'talk', ...reunion } : reunion;
}

const placeOf = ({ membership, stored }: PairTurn): ReadPlace => ({ ...membership, stored });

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
  const { turn: host } = await readPair(services, invitation.invitedBy).catch(unavailable);
  // Read after the host, so that the two are found together if this was accepted by another request meanwhile.
  const { turn: guest } = await readPair(services, userId);
  if (guest?.membership.partner?.id === invitation.invitedBy) return;
  // The answer got lost, and the phone asks again when the host has left already.
  if (guest?.membership.pairId === invitation.pairId) return;
  if (!guest || guest.membership.partner) throw new Refusal('ALREADY_IN_PAIR');
  if (!host || host.membership.partner) throw new Refusal('INVITATION_UNAVAILABLE');

  const from = [host, guest].map(placeOf);
  const earlier = await firstReadable(database, await pairsOfTwo(database, host.account.id, userId), from);
  await database.transaction(async (db) => {
    const time = now();
    await raiseAll(db, earlier ? [...from, earlier] : from, time);
    const claimed = await db.query(
      `UPDATE invitations SET accepted_by = $2
       WHERE code = $1 AND pair_id = $3 AND accepted_by IS NULL AND expires_at > $4 RETURNING code`,
      [invitation.code, userId, invitation.pairId, time],
    );
    if (claimed.length === 0) throw new Refusal('INVITATION_UNAVAILABLE');
    const place = earlier ?? (await placeForStrangers(db, host, time));
    const guestSlot = otherPerson(place.slot);
    const members: Members = { [place.slot]: host.account, [guestSlot]: guest.account };
    for (const turn of [host, guest]) {
      const traveller = { account: turn.account, place: placeOf(turn) };
      const slot = turn === host ? place.slot : guestSlot;
      if (traveller.place.pairId !== place.pairId)
        await goTo(services, db, traveller, { ...place, slot }, members);
    }
    await changeState(db, place.stored, (state) => withPartnerGreeted(services, state, members));
    if (!earlier) await setStage(db, place.stateId, 'met');
    await db.query(
      'UPDATE pair_states SET hosts_until = coalesce(hosts_until, $2), last_met = $3 WHERE id = $1',
      [place.stateId, place.stored.revision, time],
    );
    await db.query('UPDATE invitations SET pair_id = $2 WHERE code = $1', [invitation.code, place.pairId]);
    await db.query('DELETE FROM invitations WHERE invited_by IN ($1, $2) AND accepted_by IS NULL', [
      host.account.id,
      userId,
    ]);
  });
}

/** The host may have deleted their account since they have invited. */
function unavailable(error: unknown): never {
  const gone = error instanceof Refusal && error.status === 401;
  throw gone ? new Refusal('INVITATION_UNAVAILABLE') : error;
}

/** Raises the revisions of these pairs, always in the same order, so that two joins can't wait for each other. */
async function raiseAll(database: Database, places: ReadPlace[], now: number) {
  const byPair = new Map(places.map((place) => [place.pairId, place]));
  for (const pairId of [...byPair.keys()].sort()) {
    await raiseStored(database, pairId, (byPair.get(pairId) as ReadPlace).stored, now);
  }
}

/** Where two meet for the first time: in the host's own dialogue if it is open, and otherwise in a new pair. */
async function placeForStrangers(database: Database, host: PairTurn, now: number): Promise<ReadPlace> {
  const own = placeOf(host);
  if (own.stage !== 'open') return createPair(database, host.account, 'met', now);
  await changeState(database, own.stored, (state) => signed(state, own.slot));
  return own;
}

/** The two begin without a series that one of them has broken. */
function withPartnerGreeted(services: Services, state: SharedState, members: Members): SharedState {
  const now = services.now();
  return changedAs(services, state, members, 'me', (current) =>
    // A pair can earn rubies from its first visit on. The meeting counts as one.
    withoutBrokenSeries(hasRubies(current) ? current : visitRubies(current, now, utcOffset(now)), now),
  );
}
