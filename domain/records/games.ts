import type { Person } from '@/domain/base/common';
import type { GuessSituation, QuestionCategoryId } from '@/domain/catalogue/types';
import type { AwardedPoints } from './rewards';

/** Whether the partners hand one phone to each other, or each of them plays on their own. */
export type DeviceMode = 'one-device' | 'two-devices';

/** A pile of cards by their indexes: each comes once before any comes again. */
export type CardDrawState = {
  /** The cards that haven't been drawn yet. If there are none, the next card is drawn from the whole pile again. */
  remaining: number[];
  last: number | null;
};

export type TicTacToeMark = 'X' | 'O';

/** One match. "X" is always "me" and "O" always "partner". */
export type TicTacToeGame = {
  /** Nine cells, row by row. */
  board: (TicTacToeMark | null)[];
  starter: TicTacToeMark;
  turn: TicTacToeMark;
  result: TicTacToeMark | 'draw' | null;
  /** The three cells that won, or empty. */
  line: number[];
};

export type TicTacToeHistoryEntry = {
  round: number;
  tic: TicTacToeGame;
  awardedPoints: Partial<AwardedPoints>;
  at: number;
};

export type TruthOrDareKind = 'truth' | 'dare';

export type TruthOrDareHistoryEntry = {
  kind: TruthOrDareKind;
  index: number;
  /** Whose turn it was. */
  by: Person;
  answer?: string;
  skipped?: boolean;
  at: number;
};

export type TruthOrDareGame = {
  turn: Person;
  /** Drawn and not answered yet. */
  card: { kind: TruthOrDareKind; index: number } | null;
  decks: Record<TruthOrDareKind, CardDrawState>;
  /** Copies of the cards as they were at the start. */
  cards: Record<TruthOrDareKind, string[]>;
  /** Not counting skipped cards. */
  completed: number;
  history: TruthOrDareHistoryEntry[];
};

export type AliasMark = 'correct' | 'skip';

export type AliasTurn = {
  words: string[];
  /** The places in `words` that hold words of the pair's own. */
  own: number[];
  /** One for each word explained so far. */
  marks: AliasMark[];
  startedAt?: number;
  /** How long the turn took, in milliseconds. Set when it ends. */
  elapsed?: number;
};

/** Six turns of ten words, then, while the scores are equal, pairs of turns with one word each. */
export type AliasGame = {
  /** Explains in the even turns, counted from 0. */
  first: Person;
  turn: number;
  phase: 'ready' | 'running' | 'turn-result' | 'complete';
  turns: AliasTurn[];
  winner?: Person;
};

export type WishCard = {
  id: string;
  part: 1 | 2;
  /** Two in the first part, none on jokers and in the second. */
  questions?: string[];
  task: string;
  /** For doing the task after two right answers; null counts as 0. */
  points: number | null;
  playable: boolean;
  joker?: boolean;
  /** When a player draws a black card, the partner decides whether the two play it. */
  color?: 'red' | 'black';
  rank?: string;
  suit?: string;
};

/** 0 is wrong, 2 partly right and 4 right. Null until the answer is rated. */
export type WishCardRating = 0 | 2 | 4 | null;

export type WishCardHistoryEntry = {
  cardId: string;
  by: Person;
  ratings: [WishCardRating, WishCardRating];
  skipped: boolean;
  /** What was paid for not doing the task. */
  boughtOut?: number;
  at: number;
};

/** The `points` count only within the game. They don't change the pair's balance of points and rubies. */
export type WishCardGame = {
  part: 1 | 2;
  rules: string;
  /** Copies of the cards as they were at the start. */
  cards: WishCard[];
  deck: CardDrawState;
  turn: Person;
  /** The card that is being played, an index into `cards`. */
  current: number | null;
  phase: 'questions' | 'offer' | 'task';
  /** Of the current card's two questions. */
  ratings: [WishCardRating, WishCardRating];
  points: Record<Person, number>;
  /** Not counting skipped cards. */
  completed: number;
  /** The current card was bought with points, and not drawn. */
  purchased?: boolean;
  history: WishCardHistoryEntry[];
};

export type TableGameId =
  'alias' | 'tic-tac-toe' | 'truth-or-dare' | 'wish-cards-dark-1' | 'wish-cards-dark-2';

/**
 * A game that the pair plays turn by turn. It has one body: `alias`, `tic`, `truth` or `wish`. The body can be missing
 * on this device, since the server may send a summary first, and an invited partner doesn't see the cards yet.
 */
export type TableGame = {
  id: string;
  gameId: TableGameId;
  title: string;
  mode: DeviceMode;
  /** Who started it. On one device only the owner's phone shows and plays it. */
  owner: Person;
  participants: Person[];
  status: 'invited' | 'playing' | 'declined' | 'closed';
  round: number;
  /** Rises with every move. A move names the revision that it was made on, and is refused on another. */
  revision: number;
  createdAt: number;
  updatedAt: number;
  /** Who has asked for another match of tic-tac-toe. */
  rematchBy: Person[];
  /** What the loser does for the winner. */
  wager?: string;
  wagerDoneAt?: number;
  /** What each partner got when this game last paid. Who got nothing is missing. */
  awardedPoints?: Partial<AwardedPoints>;
  ticHistory?: TicTacToeHistoryEntry[];
  /** The game ended long ago, and the server sends it without `alias`, `truth` and `wish` until it is opened. */
  detailsPending?: boolean;

  alias?: AliasGame;
  tic?: TicTacToeGame;
  truth?: TruthOrDareGame;
  wish?: WishCardGame;
};

/** Both picks are indexes of options. */
export type GuessRound = {
  /** What is true of the person whom the round is about. */
  actual?: number;
  /** What the partner of that person believes. */
  guess?: number;
  /** On two devices: who has picked. It shows that a pick exists while the pick itself stays hidden. */
  submitted?: Person[];
};

export type GuessStage = 'invited' | 'self-ready' | 'self' | 'guess-ready' | 'guess' | 'reveal' | 'complete';

/**
 * Ten situations: one partner picks what is true of them, and the other guesses it. The rounds are about the
 * two in turn, beginning with `first`.
 */
export type GuessGame = {
  id: string;
  collectionId: string;
  title: string;
  minutes: number;
  adult: boolean;
  /** What the loser does for the winner. */
  wager?: string;
  situations: GuessSituation[];
  /** Who started it. */
  first: Person;
  /** The current round. */
  index: number;
  stage: GuessStage;
  mode: DeviceMode;
  rounds: GuessRound[];
  createdAt: number;
  joinedAt?: number;
  /** On two devices: who wants to go on to the next round. */
  nextReady?: Person[];
  /** Completed, or closed before that; `stage` tells which. */
  endedAt?: number;
  /** Who has closed it before it was completed. Older versions don't say. */
  endedBy?: Person;
  wagerDoneAt?: number;
  /** The game ended long ago, and the server sends it without its `situations` until it is opened. */
  detailsPending?: boolean;
};

/** A game that the pair wrote itself. No screen makes them any more, but the pairs that have some keep them. */
export type CustomGame = {
  id: string;
  title: string;
  description?: string;
  /** A name, for display. */
  author: string;
  /** Who has made it. Absent in older games. */
  owner?: Person;
  /** Absent: "questions". */
  kind?: 'questions' | 'choices' | 'person' | 'challenges';
  catalogKind?: 'question' | 'scenario';
  /** Of the kind "choices": the question and its options, separated by "|". */
  questions: string[];
  tier?: 'classic' | 'spicy' | 'extreme';
  questionCategory?: QuestionCategoryId;
};
