import { Missing } from './reading';

/**
 * The state of a pair holds something that our own code fails on. Unlike after a fault of the database, trying again
 * won't help.
 */
export class DamagedState extends Error {}

/** Runs synchronous work on a state. It asks nothing of the database, so if it throws, the state is damaged. */
export function orDamaged<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof Missing) throw error;
    throw new DamagedState(error instanceof Error ? error.stack : String(error));
  }
}

/** For a `catch`, where the caller can go on without the damaged state. */
export function noneIfDamaged(error: unknown): null {
  if (error instanceof DamagedState) return null;
  throw error;
}
