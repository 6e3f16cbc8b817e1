/*
 * Takes a person from the rules of the game into a running one, or shows a known game straight
 * away. In the entrance, a button picks the mode, then a collection is given or chosen, and
 * `start` passes both through `startGuess`. That returns the next setup and sometimes an action to
 * dispatch. The sheets on screen follow from the setup alone: chooser, wager step, adult notice or
 * game, so stepping back means storing a smaller setup.
 */
import { useRef, useState } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { DeviceMode } from '@/domain/records/games';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { GameRulesPage } from '@/features/games/common/GameRulesPage';
import { GameWagerSetup } from '@/features/games/common/GameWagerSetup';
import { guessRules } from '@/features/games/texts/gameRules';
import { CloudPairSheet } from '@/features/onboarding/pairing/CloudPairSheet';
import { keyboard } from '@/platform/input/keyboard';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { Button } from '@/ui/kit/Button';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { useSync } from '@/ui/sync/syncContext';
import { GuessChooser } from './GuessChooser';
import { GuessGameView } from './GuessGameView';
import { GUESS_TITLE } from './guessPresentation';
import { type GuessSetup, startGuess } from './guessSetup';

/**
 * `sessionId` takes precedence: with it, `collectionId` is not used, since a replay takes its
 * collection from the game itself.
 */
type Props = {
  /** The collection of questions. Without it, the person chooses one. */
  collectionId?: string;
  /** The game to show at once, without the rules. */
  sessionId?: string;
  onClose: () => void;
  /** The navigation of the activity browser, if this screen is one of its cards. */
  browsing?: CardNavigation;
  /**
   * Counts as true when left out. An inactive card shows no running game and drops a half-finished
   * setup.
   */
  active?: boolean;
};

/** "Кто из нас", from its rules to its results. */
export function GuessGameScreen({ sessionId, active = true, ...props }: Props) {
  const { guessGames } = useApp().state;
  const [again, setAgain] = useState(false);
  // Undefined if the state doesn't hold the game. A replay then starts without a collection, and
  // the person chooses one.
  const collectionId = guessGames.find(({ id }) => id === sessionId)?.collectionId;
  if (!sessionId) return <Entrance {...props} active={active} />;
  // `collectionId` comes after the spread, so the collection of the finished game replaces the one
  // from the props. Nothing here resets `again`, so the entrance stays until this screen is
  // mounted anew.
  if (again) return <Entrance {...props} collectionId={collectionId} active={active} />;
  return active ? (
    <GuessGameView gameId={sessionId} onClose={props.onClose} onAgain={() => setAgain(true)} />
  ) : null;
}

function Entrance({ collectionId, onClose, browsing, active }: Props & { active: boolean }) {
  const { state, dispatch } = useApp();
  const queued = useSync().items.map(({ action }) => action);
  const hasPartner = useHasPartner();
  // Null means that only the rules are showing. Any other value opens the chooser over them and
  // marks the rules page as covered.
  const [setup, setSetup] = usePlace<GuessSetup | null>('guess', null);
  const [pairing, setPairing] = useState(false);
  // Kept apart from the setup, so the text outlives a return to the chooser. The game opened over
  // the wager sheet gets it as `ownWager`.
  const [wager, setWager] = usePlace('wager of guess', '');
  // Shared by the wager sheet and the game on top of it: closing that game dismisses the wager
  // sheet through this handle.
  const wagerSheet = useRef<SheetCloseHandle>(null);
  // Runs during render, so the check on `setup` matters: once it is null, nothing is set again and
  // the renders come to an end.
  if (!active && setup) setSetup(null);

  // Serves three callers: the mode buttons when the collection is known, the chooser, and the
  // wager sheet. Only the last passes `agreed`, so the other two reset the wager to an empty
  // string.
  const start = (from: GuessSetup, collection: string, agreed?: string) => {
    const { setup: reached, action } = startGuess(state, from, collection, agreed, queued);
    keyboard.dismiss();
    setWager(agreed ?? '');
    if (action) dispatch(action);
    // The setup moves on even if there was no action to dispatch, since a step may need only
    // another sheet.
    setSetup(reached);
  };
  // With a known collection this starts at once. Otherwise it stores just the mode, which opens
  // the chooser. Closing the pairing sheet doesn't resume the start, so the person presses the
  // button again.
  const play = (mode: DeviceMode) => {
    // Without a partner nobody would get the invitation, so the person is asked to pair first.
    if (mode === 'two-devices' && !hasPartner) setPairing(true);
    else if (collectionId) start({ mode }, collectionId);
    else setSetup({ mode });
  };
  // Keeps the mode and drops the wager step, the game id and the notice, which leaves the bare
  // chooser. A setup that is already null stays null.
  const backToChooser = () => setSetup((now) => now && { mode: now.mode });

  const { wagerStep, gameId } = setup ?? {};
  // Closing the notice clears only its flag, so the person is back at the same step, with the mode
  // and any wager step intact.
  const adultNotice = setup?.adultNotice && (
    <AdultContentConsentSheet onClose={() => setSetup({ ...setup, adultNotice: false })} />
  );
  return (
    <ActivitySheet
      navigation={browsing}
      headerTitle={GUESS_TITLE}
      materialTitle={GUESS_TITLE}
      materialText={guessRules('{partner:nom}')}
      onClose={onClose}
    >
      <GameRulesPage
        gameId="guess"
        title={GUESS_TITLE}
        minutes="10 мин"
        offers={active}
        covered={setup !== null}
      >
        <Button title="Играть на одном устройстве" onPress={() => play('one-device')} />
        <Button title="Играть с двух устройств" variant="secondary" onPress={() => play('two-devices')} />
      </GameRulesPage>
      <CloudPairSheet visible={pairing} closeOnInviteBack onClose={() => setPairing(false)} />
      {setup && (
        <GuessChooser
          showsAdult={adultActivityAllowed(state)}
          onChoose={(collection) => start(setup, collection)}
          onClose={() => setSetup(null)}
        >
          {wagerStep ? (
            <GameWagerSetup
              title={GUESS_TITLE}
              value={wager}
              onChange={setWager}
              allowAdult={setup.mode === 'one-device'}
              closeHandle={wagerSheet}
              onStart={(agreed) => start(setup, wagerStep.collectionId, agreed)}
              onClose={backToChooser}
              overlay={
                gameId ? (
                  <GuessGameView
                    expected
                    embedded
                    gameId={gameId}
                    ownWager={wager}
                    exitPresenter={wagerSheet}
                    onClose={() => wagerSheet.current?.dismiss()}
                  />
                ) : undefined
              }
            >
              {adultNotice}
            </GameWagerSetup>
          ) : gameId ? (
            <GuessGameView expected gameId={gameId} onClose={backToChooser} />
          ) : (
            adultNotice
          )}
        </GuessChooser>
      )}
    </ActivitySheet>
  );
}
