import type { Person } from '@/domain/base/common';
import { type Profile, readProfile } from './profiles';
import { Refusal } from './refusal';
import type { Caller, Database, Services, Statement } from './services';

/** What a request has to know of a user: who they are, and in which pair. */
export type Account = {
  id: string;
  profile: Profile;
  /** Rises whenever this person comes into another pair. */
  scopeVersion: number;
  membership: Membership | null;
};

/**
 * How far a pair has come. `docs/pairs.md`, "Whose is a pair", has a table of these.
 *
 * - `open`: it bears one name, and whoever accepts this person's invitation comes in.
 * - `closed`: it bears one name, and nobody else ever gets in.
 * - `met`: two have met, and neither has said or done anything since.
 * - `me`, `partner`: only this one of the two has.
 * - `common`: it is the common past of two people.
 */
export type Stage = 'open' | 'closed' | 'met' | Person | 'common';

/** Somebody's place in the pair in which they are. */
export type Membership = {
  pairId: string;
  slot: Person;
  /** Of the pair: rises with everything that either partner should hear of. */
  revision: number;
  /**
   * Of the pair: rises whenever people who leave it may lose something else than before, for example when a partner has
   * come. Somebody who was about to leave is then told anew what they would lose, and asked again.
   */
  membersRevision: number;
  stateId: string;
  /** When the next thing in the pair's state falls due: see `dueWork.ts`. */
  dueAt: number | null;
  partner: { id: string; profile: Profile } | null;
  invitation: Invitation | null;
  /** The user id of the other one whose name the pair bears, also after that one has left. Null if it bears one name. */
  companion: string | null;
  /** Whether both people of this pair still have an account, so that one who has left may come back. */
  mayReturn: boolean;
  stage: Stage;
  /** Up to this revision, all that came into the dialogue is the host's own. It counts while the stage is `met`. */
  hostsUntil: number | null;
  /** When they last met here, in milliseconds since 1970. Null in a pair that bears one name. */
  lastMet: number | null;
};

export type Invitation = { code: string; expiresAt: number };

/** For somebody who is in no pair, `pairId` is null. The fields of the `Membership` then mean nothing. */
type Row = Pick<Account, 'scopeVersion'> &
  Omit<Membership, 'pairId' | 'partner' | 'invitation'> & {
    content: string;
    pairId: string | null;
    partnerId: string | null;
    partnerContent: string;
    code: string | null;
    expiresAt: number;
  };

/** Somebody's account, with their place in a pair. Refuses if it was deleted: its tokens stay valid for a while. */
export async function readAccount(database: Database, userId: string, now: number): Promise<Account> {
  return accountIn(await database.query(...accountOf(userId, now)), userId);
}

/**
 * The `Stage` of a pair, for a query on `pair_states`. Functions of earlier versions don't write the column `stage`. So
 * it only counts where the names, and `had_visitor`, don't say that somebody was here meanwhile.
 */
export const STAGE = `CASE
  WHEN me_id IS NULL OR partner_id IS NULL
    THEN CASE WHEN stage = 'open' AND NOT had_visitor THEN 'open' ELSE 'closed' END
  WHEN stage IN ('met', 'me', 'partner') THEN stage ELSE 'common' END`;

/** @param sessionId a session that must not have ended, if it is given */
export const accountOf = (userId: string, now: number, sessionId?: string): Statement => [
  `SELECT profiles.content, account_pair_signals.revision AS "scopeVersion",
       pairs.id AS "pairId", pair_revisions.revision, members_revision AS "membersRevision", state_id AS "stateId",
       due_at AS "dueAt", ${STAGE} AS stage, hosts_until AS "hostsUntil", last_met AS "lastMet", own.slot,
       CASE own.slot WHEN 'me' THEN pair_states.partner_id ELSE me_id END AS companion,
       (SELECT count(*) FROM users WHERE users.id IN (me_id, partner_id)) = 2 AS "mayReturn",
       partner.user_id AS "partnerId", partner_profile.content AS "partnerContent",
       open.code, open.expires_at AS "expiresAt"
     FROM profiles
     JOIN account_pair_signals USING (user_id)
     LEFT JOIN pair_members own USING (user_id)
     LEFT JOIN pairs ON pairs.id = own.pair_id
     LEFT JOIN pair_revisions ON pair_revisions.pair_id = own.pair_id
     LEFT JOIN pair_states ON pair_states.id = pairs.state_id
     LEFT JOIN pair_members partner ON partner.pair_id = own.pair_id AND partner.user_id <> own.user_id
     LEFT JOIN profiles partner_profile ON partner_profile.user_id = partner.user_id
     LEFT JOIN LATERAL (
       SELECT code, expires_at FROM invitations
       WHERE pair_id = own.pair_id AND accepted_by IS NULL AND expires_at > $2
       ORDER BY expires_at DESC LIMIT 1
     ) open ON partner.user_id IS NULL
     WHERE profiles.user_id = $1 AND ($3::uuid IS NULL OR EXISTS (SELECT FROM sessions WHERE id = $3))`,
  [userId, now, sessionId ?? null],
];

export function accountIn(rows: unknown[], userId: string): Account {
  const [row] = rows as Row[];
  if (!row) throw new Refusal('UNAUTHORIZED', 401);
  const { content, scopeVersion, pairId, partnerId, partnerContent, code, expiresAt, ...own } = row;
  const partner = partnerId === null ? null : { id: partnerId, profile: readProfile(partnerContent) };
  const invitation = code === null ? null : { code, expiresAt };
  return {
    id: userId,
    profile: readProfile(content),
    scopeVersion,
    membership: pairId === null ? null : { pairId, ...own, partner, invitation },
  };
}

/** Who has sent the request; null if its token isn't valid, or the session has ended. */
export async function callerOf({ holderOf, database }: Services, request: Request): Promise<Caller | null> {
  const holder = await holderOf(request);
  return holder && !(await sessionHasEnded(database, holder)) ? holder : null;
}

/**
 * Whether the sender's account was deleted. An expired token counts as well, since its signature still proves whose it
 * was.
 */
export async function isGone({ holderOf, database }: Services, request: Request): Promise<boolean> {
  const holder = await holderOf(request, { evenExpired: true });
  if (!holder) return false;
  return (await database.query('SELECT FROM users WHERE id = $1', [holder.id])).length === 0;
}

/**
 * Whether a session was ended by a sign-out or a new password. Answers false for a deleted user, whose phone may have
 * to repeat the request for the deletion.
 */
export async function sessionHasEnded(database: Database, { id, sessionId }: Caller): Promise<boolean> {
  const ended = await database.query(
    'SELECT FROM users WHERE id = $1 AND NOT EXISTS (SELECT FROM sessions WHERE id = $2)',
    [id, sessionId],
  );
  return ended.length > 0;
}
