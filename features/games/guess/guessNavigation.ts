import type { GuessGame } from '@/domain/records/games';
import { bothPicked } from '@/store/games/guessRounds';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { GUESS_TITLE, guessPresentation, type PairNames, revealedCard } from './guessPresentation';

export function roundPlace({ situations, rounds }: GuessGame, index: number): CardNavigation {
  const count = situations.length;
  return {
    collectionTitle: GUESS_TITLE,
    stackPosition: index,
    progress: `${index + 1} / ${count}`,
    series: { index, count, completed: rounds.map(bothPicked) },
    nextCount: Math.max(0, count - index - 1),
  };
}

type Ways = {
  /** Shows an earlier round, or with null the current state of the game again. */
  review: (index: number | null) => void;
  nextRound: () => void;
};

/** While the answers of a round are shown, the players can also go back to the earlier rounds. */
export function reviewNavigation(
  pair: PairNames,
  game: GuessGame,
  reviewed: number | null,
  { review, nextRound }: Ways,
): CardNavigation {
  const shown = reviewed ?? game.index;
  const open = reviewed !== null || game.stage === 'reveal';
  const preview = (index: number) => {
    const round = guessPresentation(pair, game, index);
    return round ? revealedCard(game, round) : undefined;
  };
  return {
    ...roundPlace(game, shown),
    showHint: open,
    previousCount: shown,
    canPrevious: open && shown > 0,
    previous: () => review(shown - 1),
    previousPreview: preview(shown - 1),
    canNext: open,
    next: reviewed === null ? nextRound : () => review(shown + 1 < game.index ? shown + 1 : null),
    nextPreview: reviewed === null ? undefined : preview(Math.min(shown + 1, game.index)),
  };
}
