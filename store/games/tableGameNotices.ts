/*
 * Keeps the dialogue message of a table game in step with the game, using a key made from the
 * game's id so that updates reach the same message. Games with a timed invitation keep a message
 * that reads as an invitation, and quiet moves change only its status. For the others, kind,
 * status and text are all worked out anew from the game at each call. The helpers below only read
 * the game and the state; `announce` returns the state with the message written.
 */
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { placeOfEvent } from '@/domain/dialogue/messages';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import type { TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { TableGameAction } from '@/store/actions';
import { aliasScores } from './aliasGame';
import { PARTNER_JOINED, tableGameKey, timedGameInvitation } from './gameInvitations';
import { awaitedPlayer, tableFinished, tableTurn } from './tableGameRules';

/** Writes or updates the game's message in the dialogue. If the partner is waited for, their notification says so. */
export function announce(
  state: PairState,
  game: TableGame,
  now: number,
  notificationFor: Person | undefined,
  actionType: TableGameAction['type'],
): PairState {
  const key = tableGameKey(game.id);
  const links = { gameId: game.gameId, targetId: key, notificationFor };
  // Without the first comparison, a call with nobody to notify would count as awaited whenever
  // `awaitedPlayer` finds nobody either.
  const isAwaited = notificationFor !== undefined && notificationFor === awaitedPlayer(game);
  // Once a match is over, waiting for the partner means that a rematch is wanted, not a move.
  const wanted = tableFinished(game) ? 'партнёр хочет ещё партию' : 'твой ход';
  const call = isAwaited ? `${game.title} · ${wanted}.` : undefined;
  // `fields` is spread after `links`, so it can replace `notificationFor`, even with undefined.
  // The last argument is "latest" only if the partner is waited for.
  const write = (event: Pick<SystemEvent, 'kind' | 'status'>, fields: Partial<ChatMessage>) =>
    upsertDialogueEvent(
      state,
      { ...event, key },
      { ...links, ...fields },
      now,
      isAwaited ? 'latest' : 'preserve',
    );

  if (!timedGameInvitation(game)) {
    return write(
      { kind: isDecided(game) ? 'result' : 'invitation', status: eventStatus(game) },
      { text: noticeText(state, game), actor: state.activePerson, notificationText: call },
    );
  }

  const joining = actionType === 'TABLE_GAME_JOIN';
  const declined = game.status === 'declined';
  // The message is an invitation to tic-tac-toe. It is news that somebody invites, joins or waits for the other.
  const isNews = joining || isAwaited || game.status === 'invited';
  // An update that isn't news may change an existing message but must not create one, so without a
  // message the state stays as it is.
  if (!isNews && placeOfEvent(state, key) < 0) return state;
  // When there is no news, `actor` and `notificationFor` are explicitly undefined, which overrides
  // the person in `links`. On joining, the notice about the partner takes the place of the call to
  // move.
  return write(
    {
      kind: 'invitation',
      status: declined ? 'declined' : game.status === 'invited' ? 'pending' : 'accepted',
    },
    {
      text: declined
        ? noticeText(state, game)
        : `${game.title}\n${memberName(state, game.owner)} приглашает в игру`,
      tableInvitation: { owner: game.owner },
      actor: isNews ? game.owner : undefined,
      notificationFor: isNews ? notificationFor : undefined,
      notificationText: joining && !declined ? PARTNER_JOINED : call,
    },
  );
}

function isDecided({ alias, tic, status }: TableGame): boolean {
  // A draw is a result too, since "draw" is a non-empty text. A declined game isn't decided, so
  // its message remains an invitation.
  return Boolean(tic?.result) || alias?.phase === 'complete' || status === 'closed';
}

/**
 * The order matters: a completed alias game stays "completed" after it is closed, whereas a closed
 * match of tic-tac-toe becomes "cancelled" even if it has a result.
 */
function eventStatus({ alias, tic, status }: TableGame): SystemEvent['status'] {
  if (alias?.phase === 'complete') return 'completed';
  if (status === 'declined') return 'declined';
  if (status === 'closed') return 'cancelled';
  if (tic?.result) return 'completed';
  return status === 'playing' ? 'accepted' : 'pending';
}

function noticeText(state: PairState, game: TableGame): string {
  const { alias, tic, title, status, wager } = game;
  const name = (person: Person) => memberName(state, person);

  // Without a winner, even a completed alias game falls through to the sentences by status at the
  // end.
  if (alias?.phase === 'complete' && alias.winner) {
    const { me, partner } = aliasScores(alias);
    const lines = [
      `${title} · ${name('me')}: ${me} · ${name('partner')}: ${partner}`,
      `Победа: ${name(alias.winner)}`,
    ];
    // The wager is carried out by the one who lost.
    if (wager) lines.push(`${name(otherPerson(alias.winner))} выполняет: ${wager}`);
    return lines.join('\n');
  }
  if (game.mode === 'one-device' && !alias) {
    if (tic?.result === 'draw') return `${title} · ничья`;
    // On one phone the marks stand for fixed persons: X is "me" and O is "partner".
    if (tic?.result) return `${title} · победа: ${name(tic.result === 'X' ? 'me' : 'partner')}`;
    return `${title} · ${status === 'closed' ? 'игра закончена' : 'на одном устройстве'}`;
  }
  switch (status) {
    case 'invited':
      return `${name(game.owner)} приглашает: ${title}.`;
    case 'declined':
      return `Приглашение в «${title}» отклонено.`;
    case 'closed':
      return `${title} · игра закончена.`;
    // Only "playing" is left here, so there is a turn to name.
    default:
      return `${title} · ходит ${name(tableTurn(game))}.`;
  }
}
