import { useState } from 'react';
import { createWatchedState } from '@/domain/base/watchedState';
import type { ActionRegistration, ActionRegistry } from '@/ui/activity/activityContexts';

export type Action = ActionRegistration & { id: string };

export type Actions = ReturnType<typeof createActions>;

/**
 * The buttons that the cards inside a sheet have put into its band, in the order in which they stand there. They change
 * with every letter that somebody types: the band watches them, and the sheet around it needn't be drawn.
 */
function createActions() {
  const list = createWatchedState<{ actions: readonly Action[] }>({ actions: [] });
  const entries = new Map<string, ActionRegistration>();
  // A button that comes back takes its old place among those of the same order.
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
  /** Whether there is anything for the person to see. */
  const show = () => get().some(({ waits }) => !waits);
  return { registry, subscribe: list.subscribe, get, show };
}

export const useActionRegistry = (): Actions => useState(createActions)[0];
