/*
 * Draws the sheet around a match that is being played, or that the partner has declined.
 * `TableSheet` settles the frame: header, footer and the way out. `Table` picks the body, first by
 * the status and then by which of `tic` and `truth` the game holds. The finish button of truth or
 * dare and the sheet's own closing both go through `useTableExit`, so they share one confirmation.
 */
import { StyleSheet } from 'react-native';
import type { TableGame } from '@/domain/records/games';
import { ActivityFavoriteButton } from '@/features/activities/frame/ActivityFavoriteButton';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { LostConnection } from '@/features/games/common/LostConnection';
import { useTableExit } from '@/features/games/common/useTableExit';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { deviceModeLabel } from '@/store/games/tableGameRules';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { TicTacToe } from './TicTacToe';
import { TruthOrDare, TruthOrDareButtons } from './TruthOrDare';

/** The sheet on which tic-tac-toe and truth or dare are played. */
export function TableSheet({ game, onClose }: { game: TableGame; onClose: () => void }) {
  const { id, gameId, status, tic, truth } = game;
  // A decided tic-tac-toe match is no longer under way, although its status can still be 'playing'
  // while another match is possible. Without `tic`, the status alone counts.
  const underWay = status === 'playing' && !tic?.result;
  useUnfinished(() => underWay);
  // A match on two phones goes on when a person leaves the sheet, so they aren't asked whether to end it.
  const guarded = !timedGameInvitation(game) && underWay;
  // The four parts belong together: the sheet takes `closeHandle` and `beforeClose`, the footer
  // takes `requestClose`, and `confirmation` has to be rendered in the body, or the question would
  // have no place to appear.
  const { closeHandle, beforeClose, requestClose, confirmation } = useTableExit(id, guarded);
  const ofCards = gameId !== 'tic-tac-toe';
  return (
    <ActivitySheet
      standard
      scene
      title={game.title}
      headerButtonSize={44}
      headerRight={ofCards && <ActivityFavoriteButton item={{ kind: 'game', id: gameId }} />}
      headerBottom={
        ofCards && (
          <Txt size={13} color={C.muted} style={styles.mode}>
            {deviceModeLabel(game.mode)}
          </Txt>
        )
      }
      footer={
        status === 'declined' ? (
          <Button title="Готово" onPress={onClose} />
        ) : (
          truth && <TruthOrDareButtons game={game} truth={truth} onFinish={requestClose} />
        )
      }
      closeHandle={closeHandle}
      beforeClose={beforeClose}
      onClose={onClose}
    >
      {confirmation}
      {game.mode === 'two-devices' && <LostConnection />}
      <Table game={game} />
    </ActivitySheet>
  );
}

function Table({ game }: { game: TableGame }) {
  const { status, tic, truth } = game;
  // This has to come before the checks below, because a declined game can still hold `truth`, and
  // would otherwise be drawn as if it went on.
  if (status === 'declined') {
    return (
      <Card style={styles.declined}>
        <Txt size={22} weight="serif">
          В другой раз.
        </Txt>
        {truth && <Txt color={C.muted}>{`Пройдено карточек: ${truth.completed}`}</Txt>}
      </Card>
    );
  }
  if (tic) return <TicTacToe game={game} tic={tic} />;
  if (truth) return <TruthOrDare game={game} truth={truth} />;
  // Reached by a game that holds neither `tic` nor `truth`; the board replaces this text once the
  // record has one of them.
  return <Txt color={C.muted}>Подключаем игру…</Txt>;
}

const styles = StyleSheet.create({
  mode: { textAlign: 'center', paddingBottom: 8 },
  declined: { padding: 22, gap: 6 },
});
