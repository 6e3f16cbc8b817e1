import { otherPerson } from '@/domain/pair/persons';
import type { GuessGame, GuessRound } from '@/domain/records/games';
import type { Person } from '@/domain/records/pairState';

/** What the screens and rules read from a game "Кто из нас": whom a round is about, who has how many points. */

/** Whom a round is about: they pick what is true of them, and the other one guesses it. */
export function guessTarget({ first }: Pick<GuessGame, 'first'>, index: number): Person {
  return index % 2 === 0 ? first : otherPerson(first);
}

export const wasAbandoned = ({ endedAt, stage }: GuessGame) => endedAt !== undefined && stage !== 'complete';

/** What became of a game that was closed before its end. At the stage "invited" the partner hadn't joined it yet. */
export function howLeft({ stage, first, endedBy }: GuessGame): string {
  if (stage !== 'invited') return 'Игра закончена';
  if (!endedBy) return 'Приглашение больше не действует';
  return endedBy === first ? 'Приглашение отозвано' : 'Приглашение отклонено';
}

/**
 * In a game on two phones, the person for whom the partner is waiting: only the partner has picked an option, or asked
 * for the next round.
 */
export function awaitedPerson({ stage, rounds, index, nextReady = [] }: GuessGame): Person | undefined {
  const ready = stage === 'reveal' ? nextReady : (rounds[index]?.submitted ?? []);
  const [first] = ready;
  return first && ready.length === 1 ? otherPerson(first) : undefined;
}

export const bothPicked = ({ actual, guess }: GuessRound) => actual !== undefined && guess !== undefined;

export function guessScores(game: Pick<GuessGame, 'first' | 'rounds'>): Record<Person, number> {
  const scores = { me: 0, partner: 0 };
  game.rounds.forEach((round, index) => {
    if (bothPicked(round) && round.actual === round.guess) scores[otherPerson(guessTarget(game, index))] += 1;
  });
  return scores;
}

export type GuessRoundView = {
  id: string;
  prompt: string;
  options: string[];
  target: Person;
  /** This field and those below it are only there once both have picked. */
  actual?: string;
  guess?: string;
  matched?: boolean;
  discussion?: string;
};

/** One round as it is shown. None while the game's details are still on their way. */
export function guessRoundView(game: GuessGame, index: number = game.index): GuessRoundView | null {
  const situation = game.situations?.[index];
  const round = game.rounds?.[index];
  if (!situation || !round) return null;
  const { id, prompt, options, discussion } = situation;
  const view: GuessRoundView = { id, prompt, options: [...options], target: guessTarget(game, index) };
  const { actual, guess } = round;
  if (actual === undefined || guess === undefined) return view;
  return { ...view, actual: options[actual], guess: options[guess], matched: actual === guess, discussion };
}

/** The game as one person may see it: what the partner has picked stays hidden until both have. */
export function projectGuessSession(game: GuessGame, person: Person): GuessGame {
  if (game.mode !== 'two-devices') return game;
  const rounds = game.rounds.map((round, index): GuessRound => {
    if (bothPicked(round)) return round;
    const own = guessTarget(game, index) === person ? 'actual' : 'guess';
    const pick = round[own];
    return { ...(pick !== undefined && { [own]: pick }), submitted: round.submitted ?? [] };
  });
  return { ...game, rounds };
}
