/**
 * Lazy loading for synchronous work. An instance reads only a part of a pair's state. In place of the rest stand values
 * that can be passed on and compared. If the work looks into one of them, `Missing` is thrown, what was wanted is read,
 * and the work runs again from its beginning. So nobody keeps a list of what each action needs.
 */
export type Wanted = {
  fields?: string[];
  /** Fields whose stored JSON is enough, since it goes into the answer to a phone without being parsed. */
  texts?: string[];
  /** The ids of the games whose details are wanted, such as their cards. Only a game's own screen shows these. */
  games?: string[];
  /** Messages that have one of these names, such as their id: see `namesOf`. */
  names?: string[];
  /** The next messages before or after a position; with a query only those that a search for it may find. */
  beside?: { position: number; step: 1 | -1; query?: string };
  /** All messages. */
  dialogue?: true;
};

/** Thrown when work looks into a part of the state that isn't read yet. That is then read, and the work runs again. */
export class Missing extends Error {
  constructor(readonly wanted: Wanted) {
    super(`Not read yet: ${JSON.stringify(wanted).slice(0, 200)}`);
  }
}

/** The first `Missing` that the running work has met, if any; null while no work runs. */
let met: { first?: Missing } | null = null;

export function need(wanted: Wanted): never {
  const missing = new Missing(wanted);
  if (met) met.first ??= missing;
  throw missing;
}

/**
 * Does synchronous work. If it looks into something that isn't read, that is read, and the work runs again, also when a
 * `catch` within it has swallowed `Missing`.
 */
export async function untilRead<Result>(
  work: () => Result,
  read: (wanted: Wanted) => Promise<void>,
): Promise<Result> {
  for (;;) {
    const noted: { first?: Missing } = {};
    met = noted;
    let outcome: { result: Result } | { error: unknown };
    try {
      outcome = { result: work() };
    } catch (error) {
      outcome = { error };
    } finally {
      met = null;
    }
    if (noted.first) await read(noted.first.wanted);
    else if ('error' in outcome) throw outcome.error;
    else return outcome.result;
  }
}
