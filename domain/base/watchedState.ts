/**
 * An observable state, with tasks that depend on it. A task runs while its `key` is a text, and is stopped and started
 * anew when this becomes another text. The listeners are called only when no task starts or stops any more.
 */
export type Task<State> = {
  key(state: State): string | undefined;
  start(key: string): (() => void) | undefined;
};

type Running = { key: string; stop: (() => void) | undefined };

export function createWatchedState<State>(initial: State) {
  let state = initial;
  let told = initial;
  let tasks: Task<State>[] = [];
  const running = new Map<Task<State>, Running>();
  const listeners = new Set<() => void>();
  let settling = false;

  /** Stops or starts a task if its key has changed, and returns whether it has. */
  function adjust(task: Task<State>): boolean {
    const key = task.key(state);
    const current = running.get(task);
    if (key === current?.key) return false;
    running.delete(task);
    current?.stop?.();
    if (key !== undefined) {
      const entry: Running = { key, stop: undefined };
      running.set(task, entry);
      entry.stop = task.start(key);
    }
    return true;
  }

  function settle(): void {
    if (settling) return;
    settling = true;
    try {
      while (tasks.some(adjust));
    } finally {
      settling = false;
    }
    if (state === told) return;
    told = state;
    for (const listener of [...listeners]) listener();
  }

  return {
    get: (): State => state,

    change(changes: Partial<State>): void {
      const names = Object.keys(changes) as (keyof State)[];
      if (names.every((name) => state[name] === changes[name])) return;
      state = { ...state, ...changes };
      settle();
    },

    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    /** Lets the tasks work, in their order, until the returned function is called. */
    run(work: Task<State>[]): () => void {
      tasks = work;
      settle();
      return () => {
        tasks = [];
        for (const { stop } of running.values()) stop?.();
        running.clear();
      };
    },
  };
}
