import { useState } from 'react';
import { createWatchedState } from '@/domain/base/watchedState';
import type { ActionRegistration, ActionRegistry } from '@/ui/activity/activityContexts';

export type Action = ActionRegistration & { id: string };

export type Actions = ReturnType<typeof createActions>;

/**
 * The buttons that the cards inside a sheet have put into its band, in the order in which they stand there. They change
 * with every letter that somebody types, so only the band subscribes to them, and the whole sheet isn't drawn again.
 */
function createActions() {
  const list = createWatchedState<{ actions: readonly Action[] }>({ actions: [] });
  const entries = new Map<string, ActionRegistration>();
  // The place of each button among those with the same `order`. A button that is removed and added again gets it back.
  const numbers = new Map<string, number>();
  const number = (id: string) => numbers.get(id) ?? 0;
  const registry: ActionRegistry = {
    set(id, registration) {
      if (registration && !numbers.has(id)) numbers.set(id, numbers.size);
      if (registration) entries.set(id, registration);
      else entries.delete(id);
      const actions = [...entries]
        .map(([name, entry]) => ({ id: name, ...entry }))
        .sort((a, b) => a.order - b.order || number(a.id) - number(b.id));
      list.change({ actions });
    },
  };
  const get = () => list.get().actions;
  /** Whether any of the buttons shows now. */
  const show = () => get().some(({ waits }) => !waits);
  return { registry, subscribe: list.subscribe, get, show };
}

export const useActionRegistry = (): Actions => useState(createActions)[0];
