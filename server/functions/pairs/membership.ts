import type { Person } from '@/domain/base/common';
import { withTimeZone } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { otherPerson } from '@/domain/pair/persons';
import { type Account, callerAccount, type Membership } from '@/server/functions/accounts';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Services } from '@/server/functions/services';
import { reducer } from '@/store/reducer';
import { packBelongings, unpackBelongings, withoutBelongings } from './belongings';
import { readPair } from './changePair';
import { orDamaged } from './damage';
import { endGamesLeftBehind } from './gamesLeftBehind';
import { hadPartner, pairWithHistory } from './history';
import { type MadeAlone, packMadeAlone, withMadeAlone } from './madeAlone';
import type { PairTurn } from './pairTurn';
import { nextRevision, Outdated, raiseRevision, signalPerson } from './revisions';
import { newSharedState, type SharedState, sharedOf, stateFor } from './sharedState';
import { changeState, createState, loadState, reading, type StoredState } from './stateStore';
import { deleteStrandedEntries } from './strandedEntries';

/**
 * Who is in which pair. A person whose set-up is done always has one.
 *
 * Whoever joins a pair puts their former one aside, and gets it back when they leave. What they made there before
 * they ever had a partner comes along. Whoever stays keeps the history, but a new partner begins a new one: nobody
 * reads what was written to somebody else.
 */

// --- A pair of one

/** Gives a person a pair of their own, unless they have one. */
export async function ensurePair(services: Services, database: Database, userId: string): Promise<void> {
  // Two phones of one person may ask for it at the same time.
  await database.query('SELECT FROM profiles WHERE user_id = $1 FOR UPDATE', [userId]);
  const account = await callerAccount(database, userId, services.now());
  if (!account.membership) await createPair(database, account, newStateOf(services, account), services.now());
}

const newStateOf = ({ now }: Services, { profile }: Account): SharedState =>
  withTimeZone(profile.timezone, () => newSharedState(now()));

async function createPair(database: Database, { id: userId }: Account, state: SharedState, now: number) {
  const pairId = crypto.randomUUID();
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, $2)', [pairId, now]);
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [pairId, now]);
  const stateId = await createState(database, pairId, state, now);
  await enter(database, { pairId, slot: 'me', userId });
  await putToUse(database, pairId, stateId, now);
}

async function enter(
  database: Database,
  { pairId, slot, userId }: { pairId: string; slot: Person; userId: string },
) {
  const entered = await database.query(
    `INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, $2, $3)
     ON CONFLICT DO NOTHING RETURNING slot`,
    [pairId, slot, userId],
  );
  // Another phone of theirs has accepted another invitation at the same time.
  if (entered.length === 0) throw new Outdated();
  await database.query('UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]);
}

/** Both phones take the dialogue of this state for a new one, whatever they have seen before. */
async function putToUse(database: Database, pairId: string, stateId: string, revision: number) {
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, stateId]);
  await database.query(
    `UPDATE pair_states SET dialogue_revision = $3,
       me_id = coalesce((SELECT user_id FROM pair_members WHERE pair_id = $2 AND slot = 'me'), me_id),
       partner_id = coalesce((SELECT user_id FROM pair_members WHERE pair_id = $2 AND slot = 'partner'), partner_id)
     WHERE id = $1`,
    [stateId, pairId, revision],
  );
}

// --- Joining

/**
 * The person takes the free place beside the one who has invited them. Only where the two were a pair before, and
 * the one who invites had left it, is it the other way round: they go on where their history is.
 */
export async function joinPair(
  services: Services,
  userId: string,
  invitation: { code: string; pairId: string; invitedBy: string },
): Promise<void> {
  const { database, now } = services;
  const invited = await readPair(services, userId);
  // The answer got lost, and the phone asks again.
  if (invited.turn?.membership.pairId === invitation.pairId) return;
  // Each has accepted the other's invitation at the same moment: they are together.
  if (invited.turn?.membership.partner?.id === invitation.invitedBy) return;
  const inviting = await readPair(services, invitation.invitedBy).catch(unavailable);
  if (invited.turn?.membership.partner) throw new Refusal('ALREADY_IN_PAIR');
  if (!inviting.turn || inviting.turn.membership.partner) throw new Refusal('INVITATION_UNAVAILABLE');

  const isBackwards =
    invited.turn !== null &&
    (await pairWithHistory(database, invited, inviting)) === invited.turn.membership.pairId;
  const host = (isBackwards && invited.turn) || inviting.turn;
  const { account, turn: former } = isBackwards ? inviting : invited;
  const { pairId, slot: hostSlot } = host.membership;
  const slot = otherPerson(hostSlot);

  await database.transaction(async (db) => {
    const revision = await raiseAll(db, now(), host, former);
    const claimed = await db.query(
      `UPDATE invitations SET accepted_by = $2, pair_id = $5
       WHERE code = $1 AND pair_id = $3 AND accepted_by IS NULL AND expires_at > $4 RETURNING code`,
      [invitation.code, userId, invitation.pairId, now(), pairId],
    );
    if (claimed.length === 0) throw new Refusal('INVITATION_UNAVAILABLE');
    await db.query('DELETE FROM invitations WHERE pair_id = $1 AND accepted_by IS NULL', [pairId]);
    if (former) {
      await leaveSlot(db, former);
      await db.query(
        'INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at) VALUES ($1, $2, $3, $4)',
        [former.membership.pairId, account.id, former.membership.slot, now()],
      );
    }
    const { before, withHost } = await stateForBoth(services, db, host, account.id, revision);
    const brought = former && (await packed(db, former));
    const made = former && (await madeAloneIn(db, former));
    await changeState(db, before, revision, (stored) => {
      const state = withHost(stored);
      const joined = brought ? unpackBelongings(state, slot, brought) : state;
      return withBirthday(services, made ? withMadeAlone(joined, slot, made) : joined, slot, account);
    });
    await enter(db, { pairId, slot, userId: account.id });
    await putToUse(db, pairId, before.id, revision);
    // The one who stays learns of it through the pair. This signal would take the dialogue from their screen before
    // it could say who has come.
    await signalPerson(db, account.id, now());
  });
}

/** Nothing when somebody else has ever been in this pair: what was made there is theirs as well. */
async function madeAloneIn(database: Database, turn: PairTurn): Promise<MadeAlone | undefined> {
  const { stored, membership } = turn;
  if (await hadPartner(database, membership.pairId)) return undefined;
  return reading(database, stored, () => orDamaged(() => packMadeAlone(stored.state, membership.slot)));
}

/** Who has invited may have deleted their account meanwhile. */
function unavailable(error: unknown): never {
  const gone = error instanceof Refusal && error.status === 401;
  throw gone ? new Refusal('INVITATION_UNAVAILABLE') : error;
}

const packed = (database: Database, { stored, membership }: Pick<PairTurn, 'stored' | 'membership'>) =>
  reading(database, stored, () => orDamaged(() => packBelongings(stored.state, membership.slot)));

async function raise(database: Database, pairId: string, stored: StoredState, now: number) {
  const to = nextRevision(stored.revision, now);
  await raiseRevision(database, pairId, { from: stored.revision, to });
  stored.revision = to;
}

/** Answers the new revision of the first. */
async function raiseAll(database: Database, now: number, first: PairTurn, second: PairTurn | null) {
  // Always in the same order, or two joins at once could wait for each other.
  const turns = second ? [first, second] : [first];
  turns.sort((a, b) => (a.membership.pairId < b.membership.pairId ? -1 : 1));
  for (const turn of turns) {
    await raise(database, turn.membership.pairId, turn.stored, now);
  }
  return first.stored.revision;
}

/**
 * The state that these two go on with. Where somebody else was before, their history is put away: it waits for
 * them, as the one of a former partner who comes back has waited.
 */
async function stateForBoth(
  services: Services,
  database: Database,
  { account: host, membership, stored }: PairTurn,
  joinerId: string,
  revision: number,
): Promise<{ before: StoredState; withHost: (state: SharedState) => SharedState }> {
  const { pairId, slot } = membership;
  const rows = await database.query<{ id: string; me_id: string | null; partner_id: string | null }>(
    'SELECT id, me_id, partner_id FROM pair_states WHERE pair_id = $1',
    [pairId],
  );
  const states = rows.map(({ id, me_id: me, partner_id: partner }) => ({ id, users: { me, partner } }));
  const former = states.find(({ id }) => id === stored.id)?.users[otherPerson(slot)];
  if (!former || former === joinerId) return { before: stored, withHost: (state) => state };

  const belongings = await packed(database, { membership, stored });
  await changeState(database, stored, revision, (state) => withoutBelongings(state, slot));
  const theirs = states.find(({ users }) => users[slot] === host.id && users[otherPerson(slot)] === joinerId);
  const id = theirs?.id ?? (await createState(database, pairId, newStateOf(services, host), revision));
  const before = (await loadState(database, id)) as StoredState;
  const withHost = (shared: SharedState) => {
    const state = unpackBelongings(shared, slot, belongings);
    return theirs ? state : withBirthday(services, state, slot, host);
  };
  return { before, withHost };
}

/** The calendar of a new pair lacks the birthdays that the set-up wrote into the earlier ones. */
function withBirthday(
  { now, settings }: Services,
  shared: SharedState,
  slot: Person,
  { profile }: Account,
): SharedState {
  const { birthday, nickname, timezone } = profile;
  if (!birthday) return shared;
  const event = birthdayEvent(shared.sharedEvents, slot, nickname?.trim() ?? '', birthday);
  return withTimeZone(timezone, () => {
    const perspective = { slot, profiles: { [slot]: profile }, aiSelections: settings.aiSelections };
    const state = stateFor(shared, perspective);
    return sharedOf(shared, reducer(state, { type: 'EVENT_SAVE', event, now: now() }));
  });
}

// --- Leaving

/**
 * The one who leaves takes along what is theirs, and the partner who stays keeps the rest.
 *
 * @param turn with a copy of the state that nobody goes on with
 */
export async function leavePair(services: Services, database: Database, turn: PairTurn): Promise<void> {
  const { now } = services;
  const { account } = turn;
  const belongings = await packed(database, turn);
  await stayWithout(services, database, turn);

  const [aside] = await database.query<{ pair_id: string; slot: Person; state_id: string }>(
    `DELETE FROM pairs_put_aside USING pairs WHERE pairs.id = pair_id AND pair_id =
       (SELECT pair_id FROM pairs_put_aside WHERE user_id = $1 ORDER BY put_aside_at DESC LIMIT 1)
     RETURNING pair_id, slot, state_id`,
    [account.id],
  );
  const former = aside && (await loadState(database, aside.state_id));
  if (former) {
    await raise(database, aside.pair_id, former, now());
    await changeState(database, former, former.revision, (state) =>
      orDamaged(() => {
        const back = unpackBelongings(state, aside.slot, belongings, true);
        // Who joined during the set-up has written their birthday only into the pair that they leave.
        const dated = back.sharedEvents.some(({ profileKey }) => profileKey === `birthday:${aside.slot}`);
        return dated ? back : withBirthday(services, back, aside.slot, account);
      }),
    );
    await enter(database, { pairId: aside.pair_id, slot: aside.slot, userId: account.id });
  } else {
    const fresh = newStateOf(services, account);
    const state = orDamaged(() =>
      withBirthday(services, unpackBelongings(fresh, 'me', belongings), 'me', account),
    );
    await createPair(database, account, state, now());
  }
  await signalPerson(database, account.id, now());
}

async function stayWithout(services: Services, database: Database, turn: PairTurn) {
  const { stored, membership } = turn;
  await raise(database, membership.pairId, stored, services.now());
  await changeState(database, stored, stored.revision, (shared) => {
    const left = orDamaged(() => {
      const state = withoutBelongings(shared, membership.slot);
      // Nobody shall be asked out by somebody who has gone.
      const dateSurprises = state.dateSurprises.filter(
        ({ createdBy, notifiedAt }) => createdBy !== membership.slot || notifiedAt !== undefined,
      );
      return { ...state, dateSurprises };
    });
    return endGamesLeftBehind(services, turn, left);
  });
  await leaveSlot(database, turn);
}

/**
 * The way out of a pair whose state can't be read. It stays as it is, for somebody to repair, and the person
 * begins anew with nothing.
 */
export async function abandonPair(
  services: Services,
  database: Database,
  account: Account,
  membership: Membership,
): Promise<void> {
  const now = services.now();
  const { pairId, revision: from } = membership;
  await raiseRevision(database, pairId, { from, to: nextRevision(from, now) });
  await leaveSlot(database, { account, membership });
  await createPair(
    database,
    account,
    withBirthday(services, newStateOf(services, account), 'me', account),
    now,
  );
  await signalPerson(database, account.id, now);
}

async function leaveSlot(
  database: Database,
  { account, membership: { pairId } }: Pick<PairTurn, 'account' | 'membership'>,
) {
  await database.query('DELETE FROM pair_members WHERE user_id = $1', [account.id]);
  await database.query('UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]);
  await database.query('DELETE FROM invitations WHERE pair_id = $1', [pairId]);
}

// --- Deleting an account

/**
 * Deletes a person with all that is theirs alone. Answers the paths of files that nobody can see any more.
 * What a partner still has stays, with the pictures in it.
 *
 * @param turn with a copy of the state that nobody goes on with
 */
export async function deleteAccount(
  services: Services,
  database: Database,
  { id: userId }: Account,
  turn: PairTurn | null,
): Promise<string[]> {
  if (turn?.membership.partner) await stayWithout(services, database, turn);
  // Somebody may be accepting an invitation at this moment. Whichever comes second looks again.
  else if (turn) await raise(database, turn.membership.pairId, turn.stored, services.now());
  await deleteStrandedEntries(database, userId, services.now());
  const pairsOfTheirs = `SELECT pair_id FROM pair_members WHERE user_id = $1
    UNION SELECT pair_id FROM pairs_put_aside WHERE user_id = $1`;
  const lost = await database.query<{ id: string }>(
    `SELECT pair_states.id FROM pair_states JOIN pairs ON pairs.id = pair_id
     WHERE pair_id IN (${pairsOfTheirs})
       OR ($1 IN (me_id, partner_id) AND pairs.state_id <> pair_states.id)`,
    [userId],
  );
  const lostIds = lost.map(({ id }) => id);
  const candidates = await database.query<{ path: string; owner_id: string }>(
    `SELECT path, owner_id FROM media WHERE owner_id = $1
       OR (path = ANY($2::text[]) AND NOT EXISTS (SELECT FROM users WHERE id = owner_id))`,
    [userId, await mediaIn(database, lost)],
  );
  // Whoever has sent a picture to one partner may have sent the same to another.
  const kept = await database.query<{ id: string }>(
    `SELECT id FROM pair_states
     WHERE (me_id = ANY($1::uuid[]) OR partner_id = ANY($1::uuid[])) AND id <> ALL($2::uuid[])`,
    [candidates.map(({ owner_id: ownerId }) => ownerId), lostIds],
  );
  const seen = new Set(await mediaIn(database, kept));
  const paths = candidates.map(({ path }) => path).filter((path) => !seen.has(path));

  await database.query('DELETE FROM media WHERE path = ANY($1::text[])', [paths]);
  await database.query(`DELETE FROM pairs WHERE id IN (${pairsOfTheirs})`, [userId]);
  await database.query('DELETE FROM pair_states WHERE id = ANY($1::uuid[])', [lostIds]);
  await database.query('DELETE FROM users WHERE id = $1', [userId]);
  return paths;
}

async function mediaIn(database: Database, states: { id: string }[]): Promise<string[]> {
  const rows = await database.query<{ path: string }>(
    `SELECT DISTINCT match[1] AS path FROM (
       SELECT content FROM state_fields WHERE state_id = ANY($1::uuid[])
       UNION ALL SELECT content FROM messages WHERE state_id = ANY($1::uuid[])
     ) texts, regexp_matches(content, 'brenta-file:remote/([A-Za-z0-9_./-]+)', 'g') match`,
    [states.map(({ id }) => id)],
  );
  return rows.map(({ path }) => path);
}
