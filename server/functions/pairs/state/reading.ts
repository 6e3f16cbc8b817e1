/**
 * Lazy loading, for work that can't wait. An instance reads only a part of a pair's state. In place of the rest stand values
 * that can be passed on and compared; whoever looks into one gets `Missing` thrown, what was wanted is read, and the work
 * runs again from its beginning. So nobody keeps a list of what each action needs.
 */
export type Wanted = {
  fields?: string[];
  /** Long fields as they are stored, for who only passes them on. */
  texts?: string[];
  /** By id: games with all that their own screens show. */
  games?: string[];
  /** Messages that go by one of these names. */
  names?: string[];
  /** The messages next to a position, or of them those that a search may find. */
  beside?: { position: number; step: 1 | -1; query?: string };
  /** All that there are. */
  dialogue?: true;
};

/** Work has come to something that isn't read yet. */
export class Missing extends Error {
  constructor(readonly wanted: Wanted) {
    super(`Not read yet: ${JSON.stringify(wanted).slice(0, 200)}`);
  }
}

/** What the work that is being done has come to first; null while none is. */
let met: { first?: Missing } | null = null;

export function need(wanted: Wanted): never {
  const missing = new Missing(wanted);
  if (met) met.first ??= missing;
  throw missing;
}

/**
 * Does work that waits for nothing, as often as it takes to have read all that it needs. That somebody on the way
 * has caught the error changes nothing: what came out without it doesn't count.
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
