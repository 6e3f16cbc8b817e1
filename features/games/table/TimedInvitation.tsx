import type { ComponentProps } from 'react';
import { StyleSheet, View } from 'react-native';
import { memberName, otherPerson } from '@/domain/pair/persons';
import { GameStatusSheet } from '@/features/games/common/GameStatusSheet';
import { TimeBar } from '@/features/games/common/TimeBar';
import { useNow } from '@/platform/running/useNow';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import { GAME_INVITATION_TTL, gameInvitationExpiresAt } from '@/store/games/gameInvitations';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { OpenInvitation } from './OpenInvitation';
import { useInvitationExpired } from './useInvitationExpired';
import { useUnsentInvitation } from './useUnsentInvitation';

type Props = ComponentProps<typeof OpenInvitation> & { onRetry?: () => void };

/** An invitation with a time limit. Its sender sees this until the partner joins. Once time is up, both see it. */
export function TimedInvitation({ onRetry, ...invitation }: Props) {
  const { game, onClose } = invitation;
  const { state, dispatch } = useApp();
  const unsent = useUnsentInvitation(game.id, gameInvitationExpiresAt(game));
  const expired = useInvitationExpired(game);
  // The partner may write a message before they join. If the person opens it, this sheet has to come back afterwards.
  useUnfinished(() => !expired);
  if (!expired && game.owner !== state.activePerson) return <OpenInvitation {...invitation} />;
  const withdraw = () => {
    dispatch({ type: 'TABLE_GAME_CLOSE', id: game.id, discard: true });
    onClose();
  };
  return (
    <GameStatusSheet
      {...(expired ? tooLate : (unsent ?? sentTo(memberName(state, otherPerson(game.owner)))))}
      icon="clock"
      iconInTitle
      still={expired || unsent !== undefined}
      onClose={onClose}
    >
      {(dismissThen) => (
        <>
          {!unsent && !expired && <Countdown until={gameInvitationExpiresAt(game)} />}
          <View style={styles.buttons}>
            {expired && onRetry && (
              <Button prominent title="Пригласить снова" onPress={() => dismissThen(onRetry)} />
            )}
            {!expired && unsent?.retry && <Button title="Повторить" onPress={unsent.retry} />}
            <Button
              title="Свернуть"
              prominent={!expired}
              variant={expired ? 'ghost' : 'primary'}
              onPress={() => dismissThen(onClose)}
            />
            {!expired && game.owner === state.activePerson && (
              <Button title="Отозвать приглашение" variant="ghost" onPress={() => dismissThen(withdraw)} />
            )}
          </View>
        </>
      )}
    </GameStatusSheet>
  );
}

const tooLate = {
  title: 'Приглашение больше не действует',
  description: 'Можно отправить новое приглашение.',
};

const sentTo = (guest: string) => ({
  title: 'Приглашение отправлено',
  description: `${guest} может открыть приглашение в диалоге. Экран ожидания можно свернуть.`,
});

/** A component of its own, so that nothing else is drawn again every second. */
function Countdown({ until }: { until: number }) {
  // The invitation has the time of the server, whose clock may be ahead. Never show more than the full ten minutes.
  const left = Math.min(GAME_INVITATION_TTL, Math.max(0, until - useNow(1000)));
  const seconds = Math.ceil(left / 1000);
  return (
    <View style={styles.countdown}>
      <Txt role="timer" size={15} weight="medium" style={styles.time}>
        {`Действует ещё ${voiceTime(seconds)}`}
      </Txt>
      <TimeBar left={left / GAME_INVITATION_TTL} />
    </View>
  );
}

const styles = StyleSheet.create({
  countdown: { gap: 8 },
  time: { fontVariant: ['tabular-nums'] },
  buttons: { marginTop: 6, gap: 4 },
});
