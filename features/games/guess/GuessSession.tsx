/*
 * Runs a game on a single phone through its rounds and then shows its results. The stage in the
 * session decides what is on screen, and the buttons dispatch actions that carry the game id and,
 * within a round, its index. Looking back at an earlier round is local state laid over this: it
 * changes which round is drawn, but not the session. `Round` draws both the current round and a
 * reviewed one.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { GuessGame } from '@/domain/records/games';
import type { DeckCommands } from '@/features/activities/deck/ActivityDeck';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { howLeft, wasAbandoned } from '@/store/games/guessRounds';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { GuessChoices } from './GuessChoices';
import { GuessCard, GuessFrame, type GuessViewProps, useGuessExit } from './GuessFrame';
import { GuessResults } from './GuessResults';
import { GuessRoundAnswers } from './GuessRoundAnswers';
import { reviewNavigation } from './guessNavigation';
import { GUESS_TITLE, guessPresentation, nextLabel, revealedCard } from './guessPresentation';

/** A game on one phone, which the partners hand to each other. Also shows the results of games on two phones. */
export function GuessSession(props: GuessViewProps) {
  const { session, onClose, embedded, wasPlayed = false } = props;
  const { state, dispatch } = useApp();
  const { closeHandle, beforeClose, requestClose, confirmation } = useGuessExit(props);
  // Null follows the session. A number is the index of the round being looked back at.
  const [reviewed, setReviewed] = useState<number | null>(null);
  // Stays true after the first review from the results. The results are mounted anew on the way
  // back, and without this they would celebrate a second time.
  const [lookedBack, setLookedBack] = useState(false);

  // Has to come after the hooks above, because a game can be abandoned while it is on screen and
  // the hooks must run in the same order on each render.
  if (wasAbandoned(session)) {
    return (
      <GameNoteSheet title={GUESS_TITLE} note={`${howLeft(session)}.`} embedded={embedded} onClose={onClose}>
        {props.onAgain && <Button title="Сыграть ещё раз" onPress={props.onAgain} />}
      </GameNoteSheet>
    );
  }
  // A review of a complete game hides the results. Ending it sets `reviewed` back to null, which
  // brings them up again.
  const showsResults = session.stage === 'complete' && reviewed === null;
  const navigation = reviewNavigation(state, session, reviewed, {
    review: setReviewed,
    nextRound: () => dispatch({ type: 'GUESS_NEXT', id: session.id, index: session.index }),
  });
  // `choosing` is true only while a pick is pending in the current round, so it is false for a
  // reviewed, revealed or finished one.
  return (
    <GuessFrame
      choosing={reviewed === null && session.stage !== 'reveal' && session.stage !== 'complete'}
      embedded={embedded}
      navigation={showsResults ? null : navigation}
      closeHandle={closeHandle}
      beforeClose={beforeClose}
      onClose={onClose}
    >
      {confirmation}
      {showsResults ? (
        <GuessResults
          session={session}
          celebrates={wasPlayed && !lookedBack}
          onReview={(index) => {
            setLookedBack(true);
            setReviewed(index);
          }}
          onClose={requestClose}
        />
      ) : (
        <Round session={session} reviewed={reviewed} onEndReview={() => setReviewed(null)} />
      )}
    </GuessFrame>
  );
}

type RoundProps = { session: GuessGame; reviewed: number | null; onEndReview: () => void };

function Round({ session, reviewed, onEndReview }: RoundProps) {
  const { state, dispatch } = useApp();
  // The button for the next round moves the card through this handle instead of dispatching
  // `GUESS_NEXT` itself.
  const deck = useRef<DeckCommands>(null);
  const { id, index, stage } = session;
  // Needs `??`, as 0 is a valid round: with `reviewed` 0 and `index` 4, the first round is shown,
  // not the fifth.
  const shown = reviewed ?? index;
  const round = guessPresentation(state, session, shown);
  if (!round) return null;

  // A reviewed round is open whatever the stage, so its answers show even while the current round
  // still waits for a pick.
  const open = reviewed !== null || stage === 'reveal';
  // The target answers first, then the other person guesses. In the 'self-ready' stage the card
  // already addresses the target, but the options stay hidden until "Показать" is pressed.
  const answering = stage === 'self-ready' || stage === 'self';
  // `turn` names who should hold the phone: the target while answering, the other person while
  // guessing. An open round uses the revealed card instead.
  const face = open
    ? revealedCard(session, round)
    : answering
      ? { title: round.prompt, description: round.selfInstruction, turn: round.target }
      : { title: round.prompt, eyebrow: round.guessInstruction, turn: otherPerson(round.target) };
  // Below the card comes one of three things: the answers with a button to go on, the options to
  // pick from, or the handover button. The handover is the fallback for stages that are neither
  // open nor 'self' or 'guess'.
  return (
    <>
      <GuessCard {...face} session={session} deckCommands={deck} />
      {open ? (
        <>
          <GuessRoundAnswers session={session} index={shown} />
          <ActivityActions fullWidth>
            {reviewed === null ? (
              <Button title={nextLabel(session)} onPress={() => deck.current?.go(1)} />
            ) : (
              <Button
                title={stage === 'complete' ? 'К результатам' : 'К текущей ситуации'}
                onPress={onEndReview}
              />
            )}
          </ActivityActions>
        </>
      ) : stage === 'self' || stage === 'guess' ? (
        <GuessChoices
          session={session}
          onChoose={(option) => dispatch({ type: 'GUESS_CHOOSE', id, index, stage, option })}
        />
      ) : (
        <ActivityActions fullWidth>
          <View style={styles.handOver}>
            {answering && (
              <Txt color={C.muted} maxFontSizeMultiplier={GROWTH.panel} style={styles.note}>
                {`${memberName(state, round.target)}, твой ход. Партнёру лучше не смотреть на экран.`}
              </Txt>
            )}
            <Button title="Показать" onPress={() => dispatch({ type: 'GUESS_READY', id, index })} />
          </View>
        </ActivityActions>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  handOver: { gap: 12 },
  note: { textAlign: 'center' },
});
