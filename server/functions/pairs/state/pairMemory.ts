import { createTurnsByKey } from '@/domain/base/turns';
import type { Database } from '@/server/functions/services';
import type { StoredState } from './stateStore';

/**
 * How heavy a state is, in characters of JSON that were read for it. Each takes some six bytes of memory, and even an
 * empty state takes a little.
 */
const weightOf = ({ weight, dialogue }: StoredState) => weight + dialogue.asked + 5000;
/** How heavy all remembered states may be together. It comes to a few hundred megabytes of memory. */
const HEAVIEST = 60_000_000;

/**
 * An LRU cache: what one server remembers between requests. It only saves time: a state counts while its revision is
 * the one in the database, and whatever was forgotten is read again.
 */
export type PairMemory = {
  /** Runs `work` when all earlier work on the same pair has ended. Work on other pairs goes on meanwhile. */
  inTurn: <Result>(pairId: string, work: () => Promise<Result>) => Promise<Result>;
  recall: (stateId: string) => StoredState | undefined;
  /** The state of the pair that this person has used last. */
  recallOf: (userId: string) => StoredState | undefined;
  noteUser: (userId: string, stateId: string) => void;
  remember: (state: StoredState) => void;
  /** Forgets the state if it has this revision or a newer one, as after a return to an older backup. */
  forgetFrom: (id: string, revision: number) => void;
  /** Forgets the states that were used longest ago, if all together are too much. Called after each piece of work. */
  tidy: () => void;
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

/** For a server with little room, before its first request: limits what it remembers, in characters of JSON. */
export function limitMemory(database: Database, heaviest: number): void {
  memories.set(database, createMemory(heaviest));
}

function createMemory(heaviest: number): PairMemory {
  // The order of a map is the order of entry, so the first state is the one that nobody has used for longest.
  const states = new Map<string, StoredState>();
  /** By user: the id of the state that they have used last. */
  const users = new Map<string, string>();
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
    recallOf: (userId) => states.get(users.get(userId) ?? ''),
    noteUser: (userId, stateId) => void users.set(userId, stateId),
    remember: (state) => {
      states.delete(state.id);
      states.set(state.id, state);
    },
    forgetFrom: (id, revision) => {
      if (Number(states.get(id)?.revision) >= revision) states.delete(id);
    },
    tidy: () => {
      // Counted anew, since a state gets heavier while somebody reads more of it.
      let weight = 0;
      for (const each of states.values()) weight += weightOf(each);
      for (const [id, each] of states) {
        if (weight <= heaviest) break;
        states.delete(id);
        weight -= weightOf(each);
      }
      for (const [userId, id] of users) if (!states.has(id)) users.delete(userId);
    },
  };
}
