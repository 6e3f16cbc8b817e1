import { useEffect } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { DeviceMode, TableGameId } from '@/domain/records/games';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { AliasGameScreen } from '@/features/games/alias/AliasGameScreen';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { GameWagerSetup } from '@/features/games/common/GameWagerSetup';
import type { GameScreenProps } from '@/features/games/common/gameScreenProps';
import { CloudPairSheet } from '@/features/onboarding/pairing/CloudPairSheet';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace } from '@/platform/views/coveringWindows';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { tableGameList } from '@/store/games/tableGameList';
import { activeTableGame, askedForRematch, tableFinished } from '@/store/games/tableGameRules';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { useGameSession } from '@/ui/activity/activityWatches';
import { TablePreview } from './TablePreview';
import { TableSession } from './TableSession';
import { useShownGame } from './useShownGame';

/** With a `sessionId`, the screen shows that stored game at once, without the rules behind it. */
type TableGameScreenProps = GameScreenProps & { id: TableGameId };

/**
 * The sheet that covers the page with the rules. Only a game that the person has just started on this screen has a
 * `mode`. The `wager` is the person's own choice.
 */
type Step =
  | { kind: 'game'; id: string; mode?: DeviceMode; wager?: string }
  | { kind: 'wager'; mode: DeviceMode; text: string }
  | { kind: 'adult' }
  | { kind: 'alone' };

/** A game that is played in turn: its rules, the way into it, and the game itself. */
export function TableGameScreen(props: TableGameScreenProps) {
  return props.id === 'alias' ? <AliasGameScreen {...props} /> : <ExistingTableGameScreen {...props} />;
}

function ExistingTableGameScreen(props: TableGameScreenProps) {
  const { id, sessionId, onClose, browsing, active = true, onPlayingChange } = props;
  const { title, adult, retired } = tableGameList[id];
  const { state, dispatch } = useApp();
  const hasPartner = useHasPartner();
  const [step, setStep] = usePlace<Step | null>(id, sessionId ? { kind: 'game', id: sessionId } : null);
  if (!active && step) setStep(null);

  const selected = step?.kind === 'game' ? step : undefined;
  const record = state.tableGames.find((game) => game.id === selected?.id && game.gameId === id);
  // If both partners start a game at once, the server keeps only one, and both phones show that one. A phone that has
  // asked for a rematch also changes to a new invitation from the partner, whose terms the person doesn't know yet.
  const waits = record && tableFinished(record) && askedForRematch(record, state.activePerson);
  const mode = record ? waits && record.mode : selected?.mode;
  const instead = mode && activeTableGame(state, id, mode);
  if (instead) setStep({ kind: 'game', id: instead.id, wager: record ? undefined : selected?.wager });

  useGameSession(active ? selected?.id : undefined, Boolean(record?.detailsPending));
  const game = useShownGame(record, active, selected?.wager);

  const playing = step !== null;
  const report = useLatest((value: boolean) => onPlayingChange?.(value));
  useEffect(() => {
    if (active) report(playing);
  }, [active, playing, report]);

  const lead = (mode: DeviceMode, text = '') => {
    const open = activeTableGame(state, id, mode);
    if (open) setStep({ kind: 'game', id: open.id });
    // Without a partner nobody would get the invitation, so the person is asked to pair first.
    else if (mode === 'two-devices' && !hasPartner) setStep({ kind: 'alone' });
    else setStep({ kind: 'wager', mode, text });
  };
  const choose = (mode: DeviceMode) => {
    keyboard.dismiss();
    if (adult && !adultActivityAllowed(state)) return setStep({ kind: 'adult' });
    lead(mode);
  };
  const start = (mode: DeviceMode, wager: string) => {
    const open = activeTableGame(state, id, mode);
    if (open) return setStep({ kind: 'game', id: open.id, wager });
    const started = uid();
    const adultConsent = adultActivityAllowed(state);
    const localConsent = adultConsent && mode === 'one-device';
    dispatch({ type: 'TABLE_GAME_START', id: started, gameId: id, mode, adultConsent, localConsent, wager });
    setStep({ kind: 'game', id: started, mode, wager });
  };
  const closeGame = () => {
    keyboard.dismiss();
    if (sessionId || (game && timedGameInvitation(game))) onClose();
    else setStep(null);
  };

  if (retired && !sessionId) {
    return <GameNoteSheet title={title} note="Эта игра больше недоступна." onClose={onClose} />;
  }

  const over = (
    <>
      {game && (
        <TableSession
          key={`${game.id}:${state.activePerson}`}
          game={game}
          ownWager={selected?.wager}
          onClose={closeGame}
          onRetry={() => lead(game.mode, game.wager)}
        />
      )}
      {selected && !game && (
        <GameNoteSheet
          title={title}
          note={record?.detailsPending ? 'Загружаем партию…' : 'Эта партия недоступна на этом устройстве.'}
          onClose={closeGame}
        />
      )}
      {step?.kind === 'wager' && (
        <GameWagerSetup
          title={title}
          value={step.text}
          allowAdult={step.mode === 'one-device'}
          onChange={(text) => setStep({ ...step, text })}
          onStart={(wager) => start(step.mode, wager)}
          onClose={closeGame}
        />
      )}
      {step?.kind === 'adult' && <AdultContentConsentSheet onClose={closeGame} />}
      {step?.kind === 'alone' && <CloudPairSheet visible closeOnInviteBack onClose={closeGame} />}
    </>
  );
  if (sessionId) return over;
  return (
    <TablePreview id={id} browsing={browsing} onChoose={choose} onClose={onClose}>
      {over}
    </TablePreview>
  );
}
