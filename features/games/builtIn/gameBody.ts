export type GameOutcome = {
  title?: string;
  summary?: string;
  /** The id of the message with the drawing that the game has sent. */
  messageId?: string;
};

export type GameBodyProps = {
  finish: (outcome: GameOutcome) => void;
  /** Called for the first card and for every further one. */
  onStep?: () => void;
};
