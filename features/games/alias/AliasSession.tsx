import { StyleSheet } from 'react-native';
import { serverNow } from '@/domain/base/clocks';
import { memberName } from '@/domain/pair/persons';
import type { AliasGame, TableGame } from '@/domain/records/games';
import { GameCompletion } from '@/features/activities/answers/GameCompletion';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Celebration } from '@/features/games/common/Celebration';
import { FinalScore } from '@/features/games/common/FinalScore';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { GameScoreRow } from '@/features/games/common/GameScoreRow';
import { GameWagerResult } from '@/features/games/common/GameWagerResult';
import { useSeenInPlay } from '@/features/games/common/useSeenInPlay';
import { useTableExit } from '@/features/games/common/useTableExit';
import { useLatest } from '@/platform/running/useLatest';
import type { AliasMove } from '@/store/actions';
import { aliasPerson, aliasScores } from '@/store/games/aliasGame';
import { moveReference } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { AliasClock, RunningClock } from './AliasClock';
import {
  ALIAS_TITLE,
  aliasNavigation,
  aliasTurnView,
  isBlitz,
  secondsLeft,
  withinTurn,
} from './aliasTurnView';

type Props = { game: TableGame; onClose: () => void };

/** The turns of a game, and its result. */
export function AliasSession({ game, onClose }: Props) {
  const { dispatch } = useApp();
  const { id, alias } = game;
  const complete = alias?.phase === 'complete';
  const { closeHandle, beforeClose, requestClose, confirmation } = useTableExit(id, !complete);
  const wasPlayed = useSeenInPlay(!complete);
  const move = useLatest((made: AliasMove) =>
    dispatch({ type: 'TABLE_GAME_ALIAS', ...moveReference(game), ...made }),
  );

  if (!alias) return null;
  // The game was ended early and takes no moves. `RunningClock` mustn't run here: it would report the end of the minute
  // again and again.
  if (!complete && game.status !== 'playing') {
    return <GameNoteSheet title={ALIAS_TITLE} note="Игра закончена." onClose={onClose} />;
  }
  const finish = () => {
    dispatch({ type: 'TABLE_GAME_CLOSE', id });
    requestClose();
  };
  return (
    <ActivitySheet
      independent
      headerTitle={ALIAS_TITLE}
      materialTitle={ALIAS_TITLE}
      navigation={complete ? null : aliasNavigation(alias)}
      closeHandle={closeHandle}
      beforeClose={beforeClose}
      onClose={onClose}
    >
      {confirmation}
      {complete ? (
        <>
          <Result game={game} alias={alias} onClose={finish} />
          <Celebration active={wasPlayed} />
        </>
      ) : (
        <Turn alias={alias} onMove={move} />
      )}
    </ActivitySheet>
  );
}

function Turn({ alias, onMove }: { alias: AliasGame; onMove: (move: AliasMove) => void }) {
  const { state } = useApp();
  const turn = alias.turns[alias.turn];
  if (!turn) return null;

  const { phase } = alias;
  const { startedAt, elapsed = 0 } = turn;
  const position = turn.marks.length;
  const running = phase === 'running';
  // Each move says how much of the minute has passed, so that its result doesn't depend on when it reaches the server.
  const elapsedMs = () => (startedAt === undefined ? 0 : withinTurn(serverNow() - startedAt));
  const mark = (move: 'correct' | 'skip') => onMove({ move, position, elapsedMs: elapsedMs() });
  const goOn = () =>
    onMove(
      phase === 'ready'
        ? { move: 'start', startedAt: serverNow() }
        : { move: 'next', elapsedMs: elapsedMs() },
    );

  const clock =
    running && startedAt !== undefined ? (
      <RunningClock
        startedAt={startedAt}
        onTimeout={() => onMove({ move: 'timeout', elapsedMs: elapsedMs() })}
      />
    ) : (
      <AliasClock seconds={secondsLeft(elapsed)} />
    );
  const { button, ...face } = aliasTurnView(state, alias, turn);
  return (
    <>
      <ActivityPromptCard
        {...face}
        literal
        kindLabel="Игра"
        hideCategory
        compactProgress
        showFooter={false}
        textAlign={running ? 'center' : undefined}
        verticalAlign="center"
        dealKey={`${alias.turn}:${phase}:${position}`}
        progressFooter={<GameScoreRow scores={aliasScores(alias)} turn={aliasPerson(alias)} center={clock} />}
      />
      <ActivityActions fullWidth>
        {button ? (
          <Button title={button} onPress={goOn} />
        ) : (
          <Row key={position} style={styles.marks}>
            <Button title="Пропустить" variant="secondary" style={styles.mark} onPress={() => mark('skip')} />
            <Button title="Угадано +1" style={styles.mark} onPress={() => mark('correct')} />
          </Row>
        )}
      </ActivityActions>
    </>
  );
}

function Result({ game, alias, onClose }: Props & { alias: AliasGame }) {
  const { state } = useApp();
  const winner = alias.winner ?? alias.first;
  return (
    <GameCompletion
      summary={`Победа: ${memberName(state, winner)}`}
      verdict
      source={{ kind: 'game', id: game.id }}
      onClose={onClose}
    >
      <GameWagerResult wager={game.wager} winner={winner} />
      <FinalScore scores={aliasScores(alias)} winner={winner} />
      {isBlitz(alias) && <Txt color={C.muted}>Победитель определён в блице.</Txt>}
    </GameCompletion>
  );
}

const styles = StyleSheet.create({
  marks: { alignItems: 'stretch', gap: 10 },
  // Large buttons, since the players press them in a hurry while they look at each other.
  mark: { flex: 1, minHeight: 64, paddingHorizontal: 2, borderRadius: 32 },
});
