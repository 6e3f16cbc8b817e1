import { createTurnsByKey } from '@/domain/base/turns';
import type { Database } from '@/server/functions/services';
import type { StoredState } from './stateStore';

/** A message takes about a kilobyte, and everything else in a state about as much as fifty of them. */
const weightOf = ({ state }: StoredState) => state.messages.length + 50;
/** A few hundred megabytes. */
const HEAVIEST = 400_000;

/**
 * What one server remembers between requests. It only saves time: a state counts while its revision is the
 * one in the database, and whatever was forgotten is read again.
 */
export type PairMemory = {
  /** Works on one pair take turns, in the order in which they came. Other pairs go on meanwhile. */
  inTurn: <Result>(pairId: string, work: () => Promise<Result>) => Promise<Result>;
  recall: (stateId: string) => StoredState | undefined;
  remember: (state: StoredState) => void;
};

const memories = new WeakMap<Database, PairMemory>();

export function memoryOf(database: Database): PairMemory {
  let memory = memories.get(database);
  if (!memory) {
    memory = createMemory(HEAVIEST);
    memories.set(database, memory);
  }
  return memory;
}

/** For a server with little room, before its first request: it remembers about so many messages. */
export function limitMemory(database: Database, heaviest: number): void {
  memories.set(database, createMemory(heaviest));
}

function createMemory(heaviest: number): PairMemory {
  // The order of a map is the order of entry, so the first state is the one that nobody has used for longest.
  const states = new Map<string, StoredState>();
  let weight = 0;

  const forget = (id: string) => {
    const state = states.get(id);
    if (state) weight -= weightOf(state);
    states.delete(id);
  };
  const remember = (state: StoredState) => {
    forget(state.id);
    states.set(state.id, state);
    weight += weightOf(state);
    for (const id of states.keys()) {
      if (weight <= heaviest || id === state.id) break;
      forget(id);
    }
  };

  return {
    inTurn: createTurnsByKey(),
    recall: (id) => {
      const state = states.get(id);
      if (state) {
        states.delete(id);
        states.set(id, state);
      }
      return state;
    },
    remember,
  };
}
