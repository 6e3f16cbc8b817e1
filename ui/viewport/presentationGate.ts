import { useLayoutEffect, useSyncExternalStore } from 'react';

/** Calls `callback` later, unless the returned function is called before. */
type Schedule = (callback: () => void) => () => void;

/**
 * Holds back what opens by itself, such as the notice of an update, while something else is open. Whatever is open
 * calls `acquire`, and releases the gate when it closes. The gate is ready again a moment after the last release.
 */
export function createPresentationGate(schedule: Schedule) {
  const holders = new Set<object>();
  const listeners = new Set<() => void>();
  let ready = true;
  let calm = () => {};

  const change = (value: boolean) => {
    if (ready === value) return;
    ready = value;
    for (const listener of [...listeners]) listener();
  };
  return {
    ready: () => ready,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    acquire() {
      const holder = {};
      holders.add(holder);
      calm();
      change(false);
      return () => {
        if (!holders.delete(holder) || holders.size > 0) return;
        calm();
        calm = schedule(() => {
          if (holders.size === 0) change(true);
        });
      };
    },
  };
}

const gate = createPresentationGate((callback) => {
  const timer = setTimeout(callback, 350);
  return () => clearTimeout(timer);
});

/** While `blocking`, prompts that would open by themselves have to wait, such as the notice of an update. */
export function useBlockingPresentation(blocking: boolean) {
  useLayoutEffect(() => (blocking ? gate.acquire() : undefined), [blocking]);
}

/** Whether prompts are allowed to open by themselves now, such as the notice of an update. */
export function usePromptPresentationReady(): boolean {
  return useSyncExternalStore(gate.subscribe, gate.ready, gate.ready);
}

type Waiting = { blocked: boolean; dailyDue: boolean; updateAvailable: boolean };

export function nextAutomaticPrompt(waiting: Waiting): 'daily' | 'web-update' | null {
  if (waiting.blocked) return null;
  if (waiting.dailyDue) return 'daily';
  return waiting.updateAvailable ? 'web-update' : null;
}
