/** Makes a function that does one piece of work after the other, in the order of its calls, whether or not they fail. */
export function createTurns() {
  let previous: Promise<unknown> = Promise.resolve();
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const result = previous.then(work);
    // Without the result, which may be large.
    previous = result.then(
      () => {},
      () => {},
    );
    return result;
  };
}
