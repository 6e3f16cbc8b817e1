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
  /** Leads to a new game of the same collection, where the way to it isn't right behind this one. */
  onAgain?: () => void;
  /** What this person wanted to play for. */
  ownWager?: string;
  /** Shows another game in place of this one. */
  onGame?: (id: string) => void;
  /** The sheet that the game lies over: leaving the game closes that one. */
  exitPresenter?: RefObject<SheetCloseHandle | null>;
};

export function useGuessExit({ session, exitPresenter }: GuessViewProps) {
  const { dispatch } = useApp();
  const leave = () => dispatch({ type: 'GUESS_CLOSE', id: session.id });
  const loses = session.stage === 'invited' ? 'invitation' : 'progress';
  return useGameExit(session.endedAt === undefined, leave, exitPresenter, loses);
}

/** Two rows of options. On a low screen the whole situation needs what they leave. */
const OPTIONS_HEIGHT = 148;

type FrameProps = Omit<ActivitySheetProps, 'visible'> & {
  /** A round is being answered. */
  choosing?: boolean;
};

export function GuessFrame({ choosing, ...props }: FrameProps) {
  const { height } = useWindowDimensions();
  return (
    <ActivitySheet
      activityResponseHeight={choosing && height < 700 ? OPTIONS_HEIGHT : undefined}
      {...props}
      visible
      full
      independent
      activityChrome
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
      // The whole situation has to fit, with whose turn it is above it.
      titleFontLimit={22}
      // A round comes by a swipe. Then its card is laid down anew for who guesses, and once more with the answers.
      dealKey={stage.startsWith('self') ? undefined : stage.replace('-ready', '')}
      progressFooter={<GameScoreRow scores={guessScores(session)} turn={turn} />}
    />
  );
}
