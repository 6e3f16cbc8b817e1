import { randomInt } from 'node:crypto';
import { readAccount } from '@/server/functions/accounts';
import type { Call, Operation } from '@/server/functions/operation';
import { withPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { foreseeJoining, joinPair } from '@/server/functions/pairs/people/joining';
import { ensurePair } from '@/server/functions/pairs/people/slots';
import { holding, Outdated, tellOutdated, untilUpToDate } from '@/server/functions/pairs/state/revisions';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';
import { invitationOf, snapshot } from '@/server/functions/snapshot';
import { countTry, networkOf, uncountTry } from '@/server/functions/tries';

/** The signs of a code, without those that look alike. */
const ALPHABET = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';
const LENGTH = 6;
const MINUTE = 60_000;
/** In milliseconds. Phones subtract the same number from the end of an invitation to learn when it was made. */
const LIFETIME = 7 * 24 * 60 * MINUTE;

// --- Making an invitation

/** The open invitation of the person's pair, or a new one. */
export const inviteCreate: Operation<'invite_create'> = async ({ services, caller }) => {
  const { database, now } = services;
  const { profile, membership } = await readAccount(database, caller.id, now());
  if (!profile.nickname?.trim()) throw new Refusal('PROFILE_REQUIRED');
  if (!membership) await database.transaction((db) => ensurePair(services, db, caller.id));

  return withPair(services, caller.id, async (account, turn) => {
    if (!turn) throw new Refusal('INVALID_REQUEST');
    // While this phone waited for its turn, another phone of the same person may have made an invitation. So the
    // account is read again.
    const { membership: current } = await readAccount(database, caller.id, now());
    // The person may have left this pair since. The partner who has stayed would then hand out the new invitation as
    // their own.
    if (current?.pairId !== turn.membership.pairId) throw new Outdated();
    if (current.partner) throw new Refusal('PAIR_ALREADY_CONNECTED');
    const invitation = current.invitation ?? (await invite(services, turn));
    const invited = { ...turn, membership: { ...turn.membership, invitation } };
    return {
      ...invitationOf(invited.membership, invitation),
      snapshot: await snapshot(services, account, invited),
    };
  });
};

async function invite({ database, now }: Services, { account, membership, stored }: PairTurn) {
  const expiresAt = now() + LIFETIME;
  for (;;) {
    const code = Array.from({ length: LENGTH }, () => ALPHABET[randomInt(ALPHABET.length)]).join('');
    const [, created = []] = await database
      .atOnce([
        holding(membership.pairId, stored.revision),
        [
          `INSERT INTO invitations (code, pair_id, invited_by, expires_at) VALUES ($1, $2, $3, $4)
           ON CONFLICT DO NOTHING RETURNING code`,
          [code, membership.pairId, account.id, expiresAt],
        ],
      ])
      .catch(tellOutdated);
    if (created.length > 0) return { code, expiresAt };
  }
}

// --- Reading and accepting an invitation

export const invitePreview: Operation<'invite_preview'> = async (call) => {
  const { account, invitation } = await openInvitation(call);
  if (account.membership?.partner) throw new Refusal('ALREADY_IN_PAIR');
  const host = await readAccount(call.services.database, invitation.invitedBy, call.services.now());
  const prospect = await foreseeJoining(call.services, account.id, invitation.invitedBy);
  return { nickname: host.profile.nickname, ...prospect };
};

export const inviteAccept: Operation<'invite_accept'> = async (call) => {
  const { services, caller } = call;
  const { invitation } = await openInvitation(call);
  await untilUpToDate(() => joinPair(services, caller.id, invitation));
  return withPair(services, caller.id, async (current, turn) => snapshot(services, current, turn));
};

/**
 * How many codes one account may try. They are short enough to be guessed, and one opens the way into somebody's
 * private life.
 */
const TRIES = { limit: 20, period: 10 * MINUTE };
/** How many wrong codes may come from one network, whoever sends them. */
const WRONG_FROM_ONE_PLACE = { limit: 100, period: 60 * MINUTE };
/**
 * How many codes each account may still try in a network from which too many wrong ones have come. A whole town may
 * share an address with one who guesses.
 */
const TRIES_THERE = { limit: 6, period: 60 * MINUTE };

type Row = { pair_id: string; invited_by: string; accepted_by: string | null; expires_at: number };

async function openInvitation({ services, caller, body }: Call) {
  const { database, place } = services;
  const now = services.now();
  const account = await readAccount(database, caller.id, now);
  const there = place && `invitations from ${networkOf(place)}`;
  const isQuiet = !there || (await countTry(database, there, { ...WRONG_FROM_ONE_PLACE, now }));
  const own = isQuiet ? TRIES : TRIES_THERE;
  if (!(await countTry(database, `invitation:${caller.id}`, { ...own, now }))) {
    throw new Refusal('TOO_MANY_ATTEMPTS', 429);
  }
  const { code } = body;
  if (typeof code !== 'string') throw new Refusal('INVALID_REQUEST');
  const [row] = /^[2-9A-Z]{6}$/.test(code)
    ? await database.query<Row>('SELECT * FROM invitations WHERE code = $1', [code])
    : [];
  // Older phones don't know this error. They find `INVITATION_UNAVAILABLE` in its name, and show the message for that.
  if (!row) throw new Refusal('INVITATION_UNAVAILABLE_UNKNOWN');
  const mine = row.invited_by === caller.id;
  const open = row.accepted_by === null ? row.expires_at > now : row.accepted_by === caller.id;
  if (!open || mine) throw new Refusal('INVITATION_UNAVAILABLE');
  if (there) await uncountTry(database, there);
  return { account, invitation: { code, pairId: row.pair_id, invitedBy: row.invited_by } };
}
