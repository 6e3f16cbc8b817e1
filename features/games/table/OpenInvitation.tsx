import { StyleSheet, View } from 'react-native';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { GameStatusSheet } from '@/features/games/common/GameStatusSheet';
import { useTableExit } from '@/features/games/common/useTableExit';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';

/** An invitation without a limit, which the partner answers by hand. */
export function OpenInvitation({ game, onClose }: { game: TableGame; onClose: () => void }) {
  const { state, dispatch } = useApp();
  const { id, owner } = game;
  const { closeHandle, beforeClose, requestClose, confirmation } = useTableExit(id, true, 'invitation');
  const sheet = { icon: 'clock', closeHandle, beforeClose, onClose } as const;

  if (owner === state.activePerson) {
    const guest = memberName(state, otherPerson(owner));
    return (
      <GameStatusSheet
        {...sheet}
        title="Приглашение отправлено"
        description={`${guest} ещё не в игре. Можно дождаться партнёра или выйти из игры.`}
      >
        {confirmation}
        <View style={styles.buttons}>
          <Button prominent title="Закрыть" variant="secondary" onPress={requestClose} />
          <Button title="Отозвать приглашение" variant="ghost" onPress={requestClose} />
        </View>
      </GameStatusSheet>
    );
  }

  const adultConsent = adultActivityAllowed(state);
  return (
    <GameStatusSheet
      {...sheet}
      title={`${memberName(state, owner)} приглашает играть`}
      description="Каждый играет со своего устройства. Присоединитесь, чтобы начать."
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
