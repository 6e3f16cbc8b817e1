/*
 * Takes an invitation from 'open' through 'accepted' to 'completed', with its progress kept in the
 * `invitation` field of one dialogue message. The accepting and confirming steps look that message
 * up by id and pass its event key on, so they need an invitation that was sent before. A step that
 * doesn't fit the present status or person returns the same state object. When the pair ends, what
 * still waits for an answer is filtered out.
 */
import { serverNow } from '@/domain/base/clocks';
import { derivedId } from '@/domain/base/hash';
import { isWritten } from '@/domain/base/shapes';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { cardKind } from '@/domain/dialogue/cardKind';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { dialogueEventKey, messageOf, unsettledMessages, withoutHeld } from '@/domain/dialogue/messages';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatInvitation, ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ActionOf, InvitationAction } from '@/store/actions';
import { dateSurpriseKey } from '@/store/dates/dateSurprises';

/**
 * One partner invites the other to an activity or a date. The other accepts, and afterwards both confirm that
 * it took place, in whatever order.
 */
export function reduceInvitation(state: PairState, action: InvitationAction): PairState {
  // Read once, because the same time goes into the id of a new invitation and into its event.
  const now = action.now ?? serverNow();
  switch (action.type) {
    case 'INVITE':
      return invite(state, action, now);
    case 'INVITE_ACCEPT':
      return accept(state, action.id, now);
    case 'INVITE_COMPLETE':
      return confirm(state, action.id, now);
  }
}

function invite(state: PairState, action: ActionOf<'INVITE'>, now: number): PairState {
  const { activePerson: by } = state;
  const { title } = action;
  // An empty id becomes undefined. Otherwise `??` would stop at '' instead of going on to
  // `dateId`, and '' wouldn't equal the undefined of a stored invitation.
  const gameId = action.gameId || undefined;
  const dateId = action.dateId || undefined;
  const subject = gameId ?? dateId;
  // Exactly one of the two ids has to be given, along with a title.
  if (!isWritten(title) || !isWritten(subject) || (gameId && dateId)) return state;
  // Accepted invitations count too, so nobody can repeat their own before it is completed.
  const open = unsettledMessages(state).filter(
    ({ invitation }) =>
      invitation &&
      invitation.status !== 'completed' &&
      invitation.gameId === gameId &&
      invitation.dateId === dateId,
  );
  if (open.some(({ invitation }) => invitation?.by === by)) return state;
  // The partner has invited this person to the same thing already. To invite them back is to accept.
  const theirs = open.findLast(({ invitation }) => invitation?.status === 'open');
  if (theirs) return accept(state, theirs.id, now);

  // A subject that came as `gameId` may still be a date in the catalogue. This affects only the
  // wording.
  const isDate = Boolean(dateId || catalogueMaterial(subject)?.date);
  return upsertDialogueEvent(
    state,
    { kind: 'invitation', key: invitationId(by, subject, now), status: 'pending' },
    {
      text: voice.invitation(memberName(state), title, isDate),
      actor: by,
      gameId,
      dateId,
      invitation: { title, gameId, dateId, by, status: 'open' },
      notificationFor: otherPerson(by),
    },
    now,
  );
}

/** The id of the message with which a person invites the partner. `subject` is the id of the activity or date. */
export const invitationId = (by: Person, subject: string, now: number): string =>
  `invite:${derivedId(now, ['INVITE', by, subject])}`;

/**
 * Only the partner of the inviter can accept, and only once: a second call finds 'accepted' and
 * changes nothing.
 */
function accept(state: PairState, messageId: string, now: number): PairState {
  const { key, invitation } = findInvitation(state, messageId);
  if (!key || invitation?.status !== 'open' || invitation.by === state.activePerson) return state;
  return upsertDialogueEvent(
    state,
    { kind: 'invitation', key, status: 'accepted' },
    {
      text: voice.invitationAccepted,
      invitation: { ...invitation, status: 'accepted' },
      notificationFor: invitation.by,
    },
    now,
    'latest',
  );
}

/**
 * The first confirmation turns `confirmedBy` from [] into ['me'] and leaves the status 'accepted',
 * which the partner's call needs to get past the check. The second makes it ['me', 'partner'],
 * 'completed' and a 'result'. Confirming twice changes nothing.
 */
function confirm(state: PairState, messageId: string, now: number): PairState {
  const { activePerson: person } = state;
  const { key, invitation } = findInvitation(state, messageId);
  const confirmed = invitation?.confirmedBy ?? [];
  if (!key || invitation?.status !== 'accepted' || confirmed.includes(person)) return state;

  // The person's own confirmation was ruled out above, so one that is already there is the
  // partner's.
  const both = confirmed.length > 0;
  const waiting = voice.invitationParticipation(memberName(state));
  const status = both ? 'completed' : 'accepted';
  return upsertDialogueEvent(
    state,
    { kind: both ? 'result' : 'invitation', key, status },
    {
      text: both ? voice.invitationCompleted : waiting.chat,
      notificationText: both ? undefined : waiting.push,
      invitation: { ...invitation, confirmedBy: [...confirmed, person], status },
      notificationFor: otherPerson(person),
    },
    now,
    'latest',
  );
}

/**
 * Removes messages that wait for an answer when one of the two has left the pair: open invitations, questions about the
 * mood, and invitations to a surprise date that is still to come.
 */
export function withoutOpenCalls(state: PairState, now: number): PairState {
  // A surprise set for exactly `now` counts as past.
  const past = new Set(
    state.dateSurprises.flatMap(({ id, scheduledAt }) => (scheduledAt > now ? [] : dateSurpriseKey(id))),
  );
  const isOpen = (message: ChatMessage) => {
    // The invitation's own status decides, so accepted and completed ones stay.
    if (message.invitation) return message.invitation.status === 'open';
    if (message.systemEvent?.status !== 'pending') return false;
    const kind = cardKind(message);
    // A surprise that is no longer in `dateSurprises` isn't in `past` either, so its pending
    // message counts as open.
    return kind === 'mood-request' || (kind === 'date-surprise' && !past.has(message.targetId ?? ''));
  };
  return withoutHeld(state, isOpen);
}

/**
 * Gives an empty object if there is no such message or it holds no invitation. Callers then stop
 * at `!key`.
 */
function findInvitation(
  state: PairState,
  messageId: string,
): { key?: string | null; invitation?: ChatInvitation } {
  const message = messageOf(state, messageId);
  return message?.invitation ? { key: dialogueEventKey(message), invitation: message.invitation } : {};
}
