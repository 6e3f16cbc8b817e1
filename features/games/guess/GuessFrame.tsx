import type { RefObject } from 'react';
import { useWindowDimensions } from 'react-native';
import type { GuessGame } from '@/domain/records/games';
import type { Person } from '@/domain/records/pairState';
import {
  ActivityPromptCard,
  type ActivityPromptCardProps,
} from '@/features/activities/deck/ActivityPromptCard';
import { ActivitySheet, type ActivitySheetProps } from '@/features/activities/frame/ActivitySheet';
import { GameScoreRow } from '@/features/games/common/GameScoreRow';
import { useGameExit } from '@/features/games/common/useGameExit';
import { guessScores } from '@/store/games/guessRounds';
import { useApp } from '@/store/storeContext';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { GUESS_TITLE } from './guessPresentation';

// What the game on one phone and the game on two have in common.

export type GuessViewProps = {
  session: GuessGame;
  onClose: () => void;
  embedded?: boolean;
  /** The game was under way on this screen, so its end is celebrated. */
  wasPlayed?: boolean;
  /** Opens the rules, to start a new game of the same collection. */
  onAgain?: () => void;
  /** The wager that this person has chosen. The game shown may be the partner's, with another wager. */
  ownWager?: string;
  /** Shows another game in place of this one. */
  onGame?: (id: string) => void;
  /** If the game is shown inside the sheet of another screen: that sheet. It closes when the person leaves the game. */
  exitPresenter?: RefObject<SheetCloseHandle | null>;
};

export function useGuessExit({ session, exitPresenter }: GuessViewProps) {
  const { dispatch } = useApp();
  const leave = () => dispatch({ type: 'GUESS_CLOSE', id: session.id });
  const loses = session.stage === 'invited' ? 'invitation' : 'progress';
  return useGameExit(session.endedAt === undefined, leave, exitPresenter, loses);
}

/** The height of two rows of options. On a low screen they get no more, so that the whole question fits above them. */
const OPTIONS_HEIGHT = 148;

type FrameProps = ActivitySheetProps & {
  choosing?: boolean;
};

export function GuessFrame({ choosing, ...props }: FrameProps) {
  const { height } = useWindowDimensions();
  return (
    <ActivitySheet
      activityResponseHeight={choosing && height < 700 ? OPTIONS_HEIGHT : undefined}
      {...props}
      independent
      feedbackOnly
      headerTitle={GUESS_TITLE}
      materialTitle={GUESS_TITLE}
    />
  );
}

type CardProps = ActivityPromptCardProps & { session: GuessGame; turn?: Person };

export function GuessCard({ session, turn, ...face }: CardProps) {
  const { stage } = session;
  return (
    <ActivityPromptCard
      {...face}
      kindLabel="Игра"
      compactProgress
      hideCategory
      // Small enough for the whole question to fit, together with the line that says whose turn it is.
      titleFontLimit={22}
      // Each new key plays the animation of a card being laid down. The first stage of a round has no key, since its card
      // has just come with a swipe.
      dealKey={stage.startsWith('self') ? undefined : stage.replace('-ready', '')}
      progressFooter={<GameScoreRow scores={guessScores(session)} turn={turn} />}
    />
  );
}
