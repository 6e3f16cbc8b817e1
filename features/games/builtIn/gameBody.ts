export type GameOutcome = {
  title?: string;
  summary?: string;
  /** Of the drawing that it has sent. The summary holds until that has arrived. */
  messageId?: string;
};

/** What its screen gives to every small game. */
export type GameBodyProps = {
  finish: (outcome: GameOutcome) => void;
  /** Told of the first card, and of every other. */
  onStep?: () => void;
};
