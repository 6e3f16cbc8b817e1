import type { Person } from '@/domain/base/common';
import { type Profile, readProfile } from './profiles';
import { Refusal } from './refusal';
import type { Caller, Database, Services, Statement } from './services';

/** A user as everything else needs them: who they are, and which pair they are in. */
export type Account = {
  id: string;
  profile: Profile;
  /** Rises whenever this person's pair or role changes. */
  scopeVersion: number;
  membership: Membership | null;
};

export type Membership = {
  pairId: string;
  slot: Person;
  /** Of the pair: rises with everything that either partner should hear of. */
  revision: number;
  membersRevision: number;
  stateId: string;
  /** When the next thing in the pair's state falls due: see `dueWork.ts`. */
  dueAt: number | null;
  partner: { id: string; profile: Profile } | null;
  invitation: Invitation | null;
  /**
   * The user id of the other one of the two, also after that one has left. Null if nobody else was ever in this pair.
   */
  companion: string | null;
  /** Whether a new partner must not see what was said in this pair. Then the two meet in another one. */
  isClosed: boolean;
  /** Whether both people of this pair still have an account. If one of them has left, they may come back. */
  mayReturn: boolean;
  /**
   * Of two who have just met, the one who has said or done something in this pair so far. Null once both have, since
   * then it is their common past: see `newlyMet.ts`.
   */
  doneBy: Person | 'nobody' | null;
  /** When two who have just met did so, in milliseconds since 1970. Null once the pair is their common past. */
  metAt: number | null;
};

export type Invitation = { code: string; expiresAt: number };

type Row = {
  content: string;
  scope: number;
  pair_id: string | null;
  slot: Person;
  revision: number;
  members_revision: number;
  state_id: string;
  due_at: number | null;
  partner_id: string | null;
  partner_content: string;
  companion: string | null;
  had_visitor: boolean;
  may_return: boolean;
  lived_by: Membership['doneBy'];
  met_at: number | null;
  code: string | null;
  expires_at: number;
};

/** The account of whoever calls an operation. Refuses if it was deleted: its tokens stay valid for a while. */
export async function callerAccount(database: Database, userId: string, now: number): Promise<Account> {
  return accountIn(await database.query(...accountOf(userId, now)), userId);
}

/** @param sessionId a session that must not have ended, if it is given */
export const accountOf = (userId: string, now: number, sessionId?: string): Statement => [
  `SELECT profiles.content, account_pair_signals.revision AS scope,
       own.pair_id, own.slot, pair_revisions.revision, pairs.members_revision, pairs.state_id,
       pair_states.due_at, lived_by, met_at, had_visitor, CASE own.slot WHEN 'me' THEN pair_states.partner_id ELSE me_id END AS companion,
       (SELECT count(*) FROM users WHERE users.id IN (me_id, partner_id)) = 2 AS may_return,
       partner.user_id AS partner_id, partner_profile.content AS partner_content,
       open.code, open.expires_at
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
  return {
    id: userId,
    profile: readProfile(row.content),
    scopeVersion: row.scope,
    membership: row.pair_id === null ? null : membershipIn(row, row.pair_id),
  };
}

function membershipIn(row: Row, pairId: string): Membership {
  return {
    pairId,
    slot: row.slot,
    revision: row.revision,
    membersRevision: row.members_revision,
    stateId: row.state_id,
    dueAt: row.due_at,
    partner: row.partner_id ? { id: row.partner_id, profile: readProfile(row.partner_content) } : null,
    invitation: row.code ? { code: row.code, expiresAt: row.expires_at } : null,
    companion: row.companion,
    isClosed: row.had_visitor,
    mayReturn: row.may_return,
    doneBy: row.lived_by,
    metAt: row.met_at,
  };
}

/** Who has sent a request and is still signed in. */
export async function callerOf({ holderOf, database }: Services, request: Request): Promise<Caller | null> {
  const holder = await holderOf(request);
  return holder && !(await sessionHasEnded(database, holder)) ? holder : null;
}

/**
 * Whether the sender's account was deleted. An expired token counts as well, since its signature still proves whose it
 * was.
 */
export async function isGone({ holderOf, database }: Services, request: Request): Promise<boolean> {
  const holder = await holderOf(request, true);
  if (!holder) return false;
  return (await database.query('SELECT FROM users WHERE id = $1', [holder.id])).length === 0;
}

/**
 * Whether a session was ended by a sign-out or a new password, since the signature of its token stays valid. Answers
 * false for a deleted user: their token opens nothing any more, and their phone may need it to repeat the request for
 * the deletion.
 */
export async function sessionHasEnded(database: Database, { id, sessionId }: Caller): Promise<boolean> {
  const ended = await database.query(
    'SELECT FROM users WHERE id = $1 AND NOT EXISTS (SELECT FROM sessions WHERE id = $2)',
    [id, sessionId],
  );
  return ended.length > 0;
}
