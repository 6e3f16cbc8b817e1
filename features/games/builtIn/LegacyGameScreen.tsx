/*
 * Opens a small game or a question scenario by its id and takes it through intro, play and result.
 * `LegacyGameScreen` finds the game and decides whether it may be opened at all. `OpenGame` then
 * gets the stage from `useLegacyRun`: with a `sessionId` it shows `ScenarioRunner`, without one
 * `SmallGame`, which ends the run through `finish`. Once there is a result, `GameCompletion`
 * replaces the player.
 */
import { useEffect, useRef } from 'react';
import { type ScrollView, View } from 'react-native';
import { mayPlayAdult } from '@/domain/pair/adultContent';
import { legacyMomentSource } from '@/domain/space/moments';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { GameCompletion } from '@/features/activities/answers/GameCompletion';
import { ActivityCardCategory, ActivityCardKind } from '@/features/activities/deck/cardContexts';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { ScenarioRunner } from '@/features/activities/scenarios/ScenarioRunner';
import { ActivityIntro } from '@/features/games/common/ActivityIntro';
import { Celebration } from '@/features/games/common/Celebration';
import type { GameScreenProps } from '@/features/games/common/gameScreenProps';
import { useGameExit } from '@/features/games/common/useGameExit';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useLatest } from '@/platform/running/useLatest';
import { speech } from '@/platform/sound/speech';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { isQuestionScenario } from '@/store/games/scenarioCards';
import { awardedSince } from '@/store/rewards/rubyAwards';
import { useApp } from '@/store/storeContext';
import { ActivityContentScope } from '@/ui/activity/activityScopes';
import { type Fate, fateOf, sending } from '@/ui/sync/fate';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';
import { Cheer } from './Cheer';
import { type LegacyGame, legacyGame } from './legacyGame';
import { SmallGame } from './SmallGame';
import { useLegacyRun } from './useLegacyRun';

/**
 * Shared by two of the fates below, since in both the drawing has reached the dialogue. A fate
 * without a text of its own leaves the summary of the game in place.
 */
const SENT = 'Рисунок отправлен в диалог.';

/** What the result says about the drawing that the game has sent, in place of the summary. */
const drawingIs: Partial<Record<Fate, string>> = {
  waiting: `${sentOnceConnected}.`,
  refused: 'Рисунок пока не отправлен. Он ждёт в диалоге.',
  saved: SENT,
  // The drawing has arrived, and was deleted from the dialogue later.
  overtaken: SENT,
};

/** The built-in question scenarios and small games, and the games that the pair wrote themselves. */
export function LegacyGameScreen(props: GameScreenProps) {
  const { state } = useApp();
  const game = useCatalogue().read(() => legacyGame(state, props.id));
  // Because of `true`, the game also opens for people of unknown age: its intro asks them to confirm that both partners
  // are adults. It never opens if one of the partners is known to be a minor.
  if (game.adult && !mayPlayAdult(state, true)) {
    // Where several screens are mounted side by side, only the active one shows the sheet. A
    // missing `active` counts as active, hence the comparison with `false`.
    return props.active === false ? null : <AdultContentConsentSheet onClose={props.onClose} />;
  }
  // The run lives in a component of its own, so its hooks, which can start a game without an
  // intro, don't run for a game that was turned away above.
  return <OpenGame {...props} game={game} />;
}

function OpenGame({ game, ...props }: GameScreenProps & { game: LegacyGame }) {
  const { id, onClose, browsing, active = true, onPlayingChange, categoryTitle } = props;
  const { info, kind } = game;
  const { state } = useApp();
  const { stage, started, sessionId, result, start, finish } = useLegacyRun(info, props);
  // A started game stays mounted but hidden while the stage is another one, so the step reached
  // and other local state survive. A result unmounts it.
  const playing = stage === 'playing';
  // There is no result until the game ends, and a result need not have a message: the drawing game
  // gives the id of the one it has sent.
  const { messageId } = result ?? {};
  // Read through `useSync`, so the text can follow the message while the result is on the screen,
  // for example from waiting to saved. Without a `messageId` the summary of the game is shown.
  const fate = useSync((sync) => messageId && fateOf(sending(messageId), sync));
  // True only in the middle of a game on the active screen: the intro and the result have nothing
  // to come back to.
  useUnfinished(() => active && playing);
  const isDrawing = id === 'draw';
  // Question scenarios keep the usual hint, that each partner needs their own phone. The other games are played on one
  // phone together. The drawing game has no hint.
  const onOnePhone = isDrawing ? '' : 'Играйте вдвоём с одного телефона.';
  // `undefined` and the empty string differ here: the first leaves the intro its usual hint, the
  // second takes the place of that hint with nothing.
  const deviceHint = isQuestionScenario(state, id) ? undefined : onOnePhone;
  // Leaving asks for confirmation only while a drawing is being made outside the browser. On the
  // intro, on the result and in the other games the screen closes at once.
  const { closeHandle, beforeClose, confirmation } = useGameExit(isDrawing && playing && !browsing);

  const scroll = useRef<ScrollView>(null);
  // Handed to the players as `onStep`, so a new step is read from its top even if the last one was
  // scrolled down. It jumps without animation.
  const toTop = useLatest(() => scroll.current?.scrollTo({ y: 0, animated: false }));

  // Inactive screens stay silent, so they can't overwrite what the active one has reported. The
  // value turns back to `false` when the result comes.
  useEffect(() => {
    if (active) onPlayingChange?.(playing);
  }, [active, playing, onPlayingChange]);
  // `speech.stop` is returned as the cleanup and isn't called here: it runs when the screen stops
  // being active or unmounts. An inactive screen returns nothing, so it can't cut off the speech
  // of another.
  useEffect(() => (active ? speech.stop : undefined), [active]);
  // Stops the voice at once, without waiting for the cleanup above, which runs only when the owner
  // has really removed or deactivated the screen.
  const close = () => {
    speech.stop();
    onClose();
  };

  return (
    <ActivityCardKind value={kind}>
      <ActivityCardCategory value={categoryTitle ?? (game.adult ? `${kind} · 18+` : kind)}>
        <ActivitySheet
          activityTransitionKey={stage}
          headerTitle={kind === 'Игра' ? info.title : undefined}
          materialTitle={info.title}
          materialText={game.description}
          favorite={{ kind: 'game', id }}
          navigation={browsing}
          scrollRef={scroll}
          closeHandle={closeHandle}
          beforeClose={beforeClose}
          onClose={close}
        >
          {stage === 'intro' && (
            <ActivityIntro
              game
              info={info}
              category={categoryTitle ?? kind}
              description={game.introDescription}
              deviceHint={deviceHint}
              startTitle={isDrawing ? 'Рисовать' : 'Начать'}
              onStart={start}
            />
          )}
          {result ? (
            <GameCompletion
              title={result.title}
              summary={(fate && drawingIs[fate]) || result.summary}
              points={awardedSince(result.history, state.pointHistory)[result.person]}
              source={legacyMomentSource(state, id)}
              isTask={props.taskDay !== undefined}
              onClose={close}
            >
              <Cheer />
            </GameCompletion>
          ) : (
            started && (
              <View style={!playing && { display: 'none' }}>
                <ActivityContentScope active={playing && active}>
                  {sessionId ? (
                    <ScenarioRunner
                      id={sessionId}
                      requestedStep={props.stepId}
                      onStep={toTop}
                      onClose={close}
                    />
                  ) : (
                    <SmallGame
                      id={id}
                      own={game.own}
                      active={playing && active}
                      finish={finish}
                      onStep={toTop}
                      onClose={close}
                    />
                  )}
                </ActivityContentScope>
              </View>
            )
          )}
          {result && <Celebration />}
          {confirmation}
        </ActivitySheet>
      </ActivityCardCategory>
    </ActivityCardKind>
  );
}
