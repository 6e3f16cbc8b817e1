/*
 * Shows a table game's invitation as a shared entry with a tile, a title and one line on how
 * things stand. That line is chosen in order: an expired invitation, then the result of standing,
 * then the invitation itself. The same line goes into the accessibility label, so what is read out
 * matches what is shown.
 */
import { StyleSheet } from 'react-native';
import { activityInfo } from '@/domain/activities/activityInfo';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { eventCardSurface } from '@/features/dialogue/bubbles/messageLook';
import { SharedEntryCard, SharedEntryMedia } from '@/features/dialogue/sharedEntries/SharedEntryCard';
import { useInvitationExpired } from '@/features/games/table/useInvitationExpired';
import { tableGameOf } from '@/store/games/gameInvitations';
import { awaitedPlayer, tableFinished, tableTurn } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { MessageHighlightContent } from '@/ui/kit/messageHighlight';
import { messagePressProps } from '@/ui/kit/messagePress';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { EventCardProps } from './DialogueSummaryCard';

/** The invitation to a table game, such as noughts and crosses. */
export function SharedGameInvitationCard({ message, onOpen, onMenu }: EventCardProps) {
  const { state } = useApp();
  const { title } = activityInfo(message.gameId ?? 'tic-tac-toe');
  // The owner of the table invitation goes before the actor of the message, and 'me' is the last
  // resort.
  const inviter = message.tableInvitation?.owner ?? message.actor ?? 'me';
  const game = tableGameOf(state, message);
  // The hook has to run on every render, so a missing game is passed as null and not skipped.
  const expired = useInvitationExpired(game ?? null);
  // Expiry outranks the status of the game. Without a game this is undefined, and so it is when
  // standing has nothing to tell; in both cases the excerpt falls back to who invites.
  const over = game && (expired ? 'Приглашение истекло' : standing(state, game));
  const excerpt = over ?? `${memberName(state, inviter)} приглашает в игру`;
  // The cross is placed absolutely in a corner of the tile, and its font scaling is off so that
  // large system letters don't make it outgrow that place.
  const tile = (
    <SharedEntryMedia kind="game">
      <Icon name="grid" size={28} color={C.sageDark} />
      <Txt size={16} weight="bold" allowFontScaling={false} style={styles.cross}>
        ×
      </Txt>
    </SharedEntryMedia>
  );
  return (
    <GlassPressable
      role="button"
      aria-label={`${title}. ${excerpt}`}
      onPress={() => onOpen()}
      {...messagePressProps(onMenu, true)}
      style={styles.card}
    >
      <MessageHighlightContent surfaceStyle={styles.card}>
        <SharedEntryCard
          kind="game"
          singleLine
          title={title}
          excerpt={excerpt}
          leading={tile}
          message={message}
        />
      </MessageHighlightContent>
    </GlassPressable>
  );
}

/** What has become of the invitation and its game. Undefined as long as the partner still has to answer. */
function standing(state: PairState, game: TableGame): string | undefined {
  if (game.status === 'declined') return 'Приглашение отклонено';
  // This stands before the check for 'playing', so a game that meets both conditions reads as
  // finished and not as somebody's turn.
  if (tableFinished(game)) {
    // If the game now waits for the reader, it is the partner who wants another round. Otherwise
    // the card only says that the round has been played.
    const isAsked = awaitedPlayer(game) === state.activePerson;
    return isAsked
      ? `${memberName(state, otherPerson(state.activePerson))} хочет ещё партию`
      : 'Партия сыграна';
  }
  if (game.status === 'playing') {
    const turn = tableTurn(game);
    return turn === state.activePerson ? 'Твой ход' : `Ходит ${memberName(state, turn)}`;
  }
  if (game.status !== 'closed') return undefined;
  // A game closed with one participant was never joined, so the invitation counts as withdrawn.
  // With two, the game itself is over.
  return game.participants.length < 2 ? 'Приглашение отозвано' : 'Игра закончена';
}

/**
 * The radius follows the spread, so it wins over one from eventCardSurface.
 */
const styles = StyleSheet.create({
  card: { ...eventCardSurface, alignSelf: 'center', maxWidth: '100%', borderRadius: 18 },
  cross: { position: 'absolute', right: 8, bottom: 6, lineHeight: 18 },
});
