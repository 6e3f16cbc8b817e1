import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { LostConnection } from '@/features/games/common/LostConnection';
import { useSeenInPlay } from '@/features/games/common/useSeenInPlay';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { isOnOwnPhone, isOver } from '@/store/games/guessGame';
import { useApp } from '@/store/storeContext';
import { useGameSession } from '@/ui/activity/activityWatches';
import { Txt } from '@/ui/kit/Txt';
import { type Deed, fateOf } from '@/ui/sync/fate';
import { NotSaved } from '@/ui/sync/NotSaved';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { GuessFrame, type GuessViewProps } from './GuessFrame';
import { GuessSession } from './GuessSession';
import { GUESS_TITLE } from './guessPresentation';
import { OnlineGuessSession } from './OnlineGuessSession';

type Props = Omit<GuessViewProps, 'session'> & {
  gameId: string;
  /** The game was started on this phone just now, so the state may not have it yet. */
  expected?: boolean;
};

/** The game with this id in the view that fits it, or why it can't be shown. */
export function GuessGameView({ expected = false, ...view }: Props) {
  const { onClose, embedded } = view;
  const { state, dispatch } = useApp();
  const [gameId, showGame] = useStartedGame(view.gameId, expected);
  const game = state.guessGames.find(({ id }) => id === gameId);
  useGameSession(gameId, Boolean(game?.detailsPending));
  useUnfinished(() => expected && !game);
  const wasPlayed = useSeenInPlay(game !== undefined && game.endedAt === undefined);

  // A game for one phone that the partner has started can only be played and ended on the partner's phone.
  if (game ? game.endedAt === undefined && !isOnOwnPhone(state, game) : !expected) {
    return (
      <GameNoteSheet title={GUESS_TITLE} note="Эта игра недоступна." embedded={embedded} onClose={onClose} />
    );
  }
  if (!game || game.detailsPending) {
    // The new game may still be on its way to the server. Without `GUESS_CLOSE`, the partner would be invited to a game
    // that this person has left.
    const callOff = () => {
      if (!game) dispatch({ type: 'GUESS_CLOSE', id: gameId });
    };
    return (
      <GuessFrame embedded={embedded} beforeClose={(proceed) => proceed(callOff)} onClose={onClose}>
        <View style={styles.loading}>
          <Txt aria-live="polite" color={C.muted} style={styles.centred}>
            Загружаем вопросы…
          </Txt>
          <LostConnection />
          <NotSaved records={[`guess:${gameId}`]} style={styles.centred} />
        </View>
      </GuessFrame>
    );
  }
  if (game.adult && !adultActivityAllowed(state)) return <AdultContentConsentSheet onClose={onClose} />;
  // The person may look at the partner's invitation beside their own. Then their wager is still in their own game.
  const started = state.guessGames.find(({ id }) => id === view.gameId);
  const ownWager = started?.first === state.activePerson ? undefined : view.ownWager;
  const shown = { ...view, ownWager, session: game, wasPlayed, onGame: showGame };
  if (game.mode === 'two-devices') return <OnlineGuessSession key={gameId} {...shown} active />;
  return <GuessSession key={gameId} {...shown} />;
}

/**
 * The id of the game to show, at first `startedId`. If both partners have started a game, only one of the two games
 * goes on, and the id changes to that one.
 */
function useStartedGame(startedId: string, expected: boolean) {
  const { guessGames, activePerson } = useApp().state;
  const [kept, setKept] = useState(startedId);
  const game = guessGames.find(({ id }) => id === kept);
  const start: Deed = {
    isIn: (action) => action.type === 'GUESS_START' && action.id === startedId,
    isConfirmed: (confirmed) => confirmed.guessGames.some(({ id }) => id === startedId),
  };
  const overtaken = useSync((sync) => fateOf(start, sync) === 'overtaken');
  if (game?.stage === 'invited' && isOver(game)) {
    const joined = guessGames.findLast((each) => each.stage === 'self' && each.joinedAt === game.endedAt);
    if (joined?.first === activePerson) setKept(joined.id);
  }
  if (expected && !game && overtaken) {
    const instead = guessGames.findLast((game) => game.mode === 'two-devices' && !isOver(game));
    if (instead) setKept(instead.id);
  }
  return [kept, setKept] as const;
}

const styles = StyleSheet.create({
  loading: { marginVertical: 'auto', gap: 8 },
  centred: { textAlign: 'center' },
});
