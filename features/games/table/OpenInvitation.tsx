/*
 * One sheet serves both sides of an open invitation, and the owner of the game decides which side
 * is shown. The sender sees how the sending stands and can close the sheet. The invited partner
 * sees the terms and answers with an action to the store. Both sides share one exit: its handle
 * and its check before closing go to the sheet, and its confirmation is drawn among the sheet's
 * children.
 */
import { StyleSheet, View } from 'react-native';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { GameStatusSheet } from '@/features/games/common/GameStatusSheet';
import { useTableExit } from '@/features/games/common/useTableExit';
import { withWagerTerms } from '@/features/games/common/wagerTerms';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { useUnsentInvitation } from './useUnsentInvitation';

type Props = {
  game: TableGame;
  /** The wager that this person has chosen. The invitation may be the partner's, with another wager. */
  ownWager?: string;
  onClose: () => void;
};

/** An invitation to a game that hasn't been answered yet, as its sender or the invited partner sees it. */
export function OpenInvitation({ game, ownWager, onClose }: Props) {
  const { state, dispatch } = useApp();
  const { id, owner, wager } = game;
  // Only an invitation without a time limit asks `useTableExit` for a guarded exit.
  const guarded = !timedGameInvitation(game);
  // This is undefined when there is nothing to report about sending. Otherwise its title and
  // description replace the usual ones, the sheet is set to `still`, and a button to try again
  // appears if there is a `retry`.
  const unsent = useUnsentInvitation(game.id);
  const { closeHandle, beforeClose, requestClose, confirmation } = useTableExit(id, guarded, 'invitation');
  // `as const` keeps the icon as the literal 'clock' and not any string, so the object can be
  // spread into both sheets.
  const sheet = { icon: 'clock', closeHandle, beforeClose, onClose } as const;

  // The hooks above must run for both sides, so this early return can't move before them.
  if (owner === state.activePerson) {
    const guest = memberName(state, otherPerson(owner));
    return (
      <GameStatusSheet
        {...sheet}
        still={unsent !== undefined}
        title={unsent?.title ?? 'Приглашение отправлено'}
        description={
          unsent?.description ?? `${guest} ещё не в игре. Можно дождаться партнёра или выйти из игры.`
        }
      >
        {confirmation}
        <View style={styles.buttons}>
          {unsent?.retry && <Button title="Повторить" onPress={unsent.retry} />}
          <Button prominent title="Закрыть" variant="secondary" onPress={requestClose} />
          <Button title="Отозвать приглашение" variant="ghost" onPress={requestClose} />
        </View>
      </GameStatusSheet>
    );
  }

  // The consent is worked out from the current state at each render and is sent only when the
  // person joins. Declining sends the same type of action with `accept: false` and no consent.
  const adultConsent = adultActivityAllowed(state);
  return (
    <GameStatusSheet
      {...sheet}
      title={`${memberName(state, owner)} приглашает играть`}
      description={withWagerTerms(
        'Каждый играет со своего устройства. Присоединитесь, чтобы начать.',
        wager,
        ownWager,
      )}
    >
      {confirmation}
      <View style={styles.buttons}>
        <Button
          prominent
          title="Присоединиться"
          onPress={() => dispatch({ type: 'TABLE_GAME_JOIN', id, accept: true, adultConsent })}
        />
        <Button
          title="Не сейчас"
          variant="ghost"
          onPress={() => dispatch({ type: 'TABLE_GAME_JOIN', id, accept: false })}
        />
      </View>
    </GameStatusSheet>
  );
}

const styles = StyleSheet.create({
  buttons: { gap: 4 },
});
