/**
 * A mutex for each key: makes a function that runs the works for one key one after another, in the order of its calls,
 * whether or not they fail. Work for other keys goes on meanwhile.
 */
export function createTurnsByKey() {
  /** The last work of each queue. It holds no result, and is removed when nobody waits any more. */
  const ends = new Map<string, Promise<void>>();
  return <Result>(key: string, work: () => Promise<Result>): Promise<Result> => {
    const result = (ends.get(key) ?? Promise.resolve()).then(work);
    const leave = () => {
      if (ends.get(key) === end) ends.delete(key);
    };
    const end = result.then(leave, leave);
    ends.set(key, end);
    return result;
  };
}

/** Like `createTurnsByKey`, but with one queue for all works. */
export function createTurns() {
  const inTurn = createTurnsByKey();
  return <Result>(work: () => Promise<Result>): Promise<Result> => inTurn('', work);
}
