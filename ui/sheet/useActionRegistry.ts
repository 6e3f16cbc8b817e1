import { useMemo, useState } from 'react';
import type { ActionRegistration, ActionRegistry } from '@/ui/activity/activityContexts';

export type Action = ActionRegistration & { id: string };

/** The buttons that the cards inside have put into the band, in the order in which they stand there. */
export function useActionRegistry(): { registry: ActionRegistry; actions: readonly Action[] } {
  const [entries, setEntries] = useState<ReadonlyMap<string, ActionRegistration>>(new Map());
  // Whoever comes back takes its old place among those of the same order.
  const [numbers] = useState(() => new Map<string, number>());

  const registry = useMemo<ActionRegistry>(
    () => ({
      set(id, registration) {
        if (registration && !numbers.has(id)) numbers.set(id, numbers.size);
        setEntries((before) => {
          const after = new Map(before);
          if (registration) after.set(id, registration);
          else after.delete(id);
          return after;
        });
      },
    }),
    [numbers],
  );

  const actions = useMemo(() => {
    const number = (id: string) => numbers.get(id) ?? 0;
    return [...entries]
      .map(([id, registration]) => ({ id, ...registration }))
      .sort((a, b) => a.order - b.order || number(a.id) - number(b.id));
  }, [entries, numbers]);

  return { registry, actions };
}
