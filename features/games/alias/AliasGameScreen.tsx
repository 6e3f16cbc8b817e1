import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { GameRulesPage } from '@/features/games/common/GameRulesPage';
import { GameWagerSetup } from '@/features/games/common/GameWagerSetup';
import { usePlace } from '@/platform/views/coveringWindows';
import { activeTableGame, tableGameView } from '@/store/games/tableGameRules';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { useGameSession } from '@/ui/activity/activityWatches';
import { Button } from '@/ui/kit/Button';
import { AliasSession } from './AliasSession';
import { AliasWordsSheet } from './AliasWordsSheet';
import { ALIAS_TITLE } from './aliasTurnView';

type Props = { sessionId?: string; onClose: () => void; active?: boolean };

/** The sheet that covers the page with the rules. `resuming` marks an earlier game that the person goes on with. */
type Step =
  { kind: 'words' } | { kind: 'wager'; nextId: string } | { kind: 'game'; id: string; resuming?: boolean };

/** "С полуслова", from its rules to its result. It is played on one phone. */
export function AliasGameScreen({ sessionId, onClose, active = true }: Props) {
  const { state, dispatch } = useApp();
  const [step, setStep] = usePlace<Step | null>('alias', sessionId ? { kind: 'game', id: sessionId } : null);
  const [wager, setWager] = usePlace('wager of alias', '');

  const gameId = step?.kind === 'game' ? step.id : undefined;
  const stored = state.tableGames.find((each) => each.id === gameId && each.gameId === 'alias');
  const game = stored && tableGameView(stored, state.activePerson);
  useGameSession(active ? gameId : undefined, Boolean(game?.detailsPending));

  const askWager = (nextId: string) => {
    setWager('');
    setStep({ kind: 'wager', nextId });
  };
  if (!active && step) setStep(null);
  else if (step?.kind === 'game' && step.resuming && game?.alias) {
    if (game.alias.phase === 'complete') askWager(uid());
    else setStep({ kind: 'game', id: step.id });
  }

  const resumeOr = (begin: () => void) => {
    const unfinished = activeTableGame(state, 'alias', 'one-device');
    if (unfinished) setStep({ kind: 'game', id: unfinished.id, resuming: true });
    else begin();
  };
  const start = (id: string, agreed: string) => {
    dispatch({ type: 'TABLE_GAME_START', id, gameId: 'alias', mode: 'one-device', wager: agreed });
    setStep({ kind: 'game', id });
  };
  const closeStep = () => setStep(null);
  const closeGame = () => {
    closeStep();
    if (sessionId) onClose();
  };

  const session = game?.alias && <AliasSession key={game.id} game={game} onClose={closeGame} />;
  if (session && sessionId) return session;
  const covered = Boolean(session) || (step !== null && step.kind !== 'game');
  return (
    <ActivitySheet headerTitle={ALIAS_TITLE} materialTitle={ALIAS_TITLE} onClose={onClose}>
      <GameRulesPage
        gameId="alias"
        title={ALIAS_TITLE}
        minutes="6 мин"
        offers={active && !covered}
        covered={covered}
      >
        <Button title="Играть на одном устройстве" onPress={() => resumeOr(() => askWager(uid()))} />
        <Button title="Наши слова" variant="ghost" onPress={() => setStep({ kind: 'words' })} />
      </GameRulesPage>
      {step?.kind === 'words' && <AliasWordsSheet onClose={closeStep} />}
      {step?.kind === 'wager' && (
        <GameWagerSetup
          title={ALIAS_TITLE}
          value={wager}
          onChange={setWager}
          onStart={(agreed) => resumeOr(() => start(step.nextId, agreed))}
          onClose={closeStep}
        />
      )}
      {session}
    </ActivitySheet>
  );
}
