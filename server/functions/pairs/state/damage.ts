import { Missing } from './reading';

/** A state holds something that our own code fails on. Unlike a fault of the database, trying again won't help. */
export class DamagedState extends Error {}

/** For work on a state that waits for nothing: whatever it throws is down to the state. */
export function orDamaged<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof Missing) throw error;
    throw new DamagedState(error instanceof Error ? error.stack : String(error));
  }
}

/** For a `catch`, where one can go on without that state. */
export function noneIfDamaged(error: unknown): null {
  if (error instanceof DamagedState) return null;
  throw error;
}
