import type { OtherWindows } from '@/platform/storage/openWindows';

/** A browser for tests, whose windows can be closed at any moment. */
export function memoryWindows() {
  const listeners = new Map<object, { name: string; heard: (ids: string[]) => void }>();
  const lines = new Map<string, (() => void)[]>();
  const opened = new Set<string>();
  let count = 0;

  return function open(): OtherWindows & { close(): void } {
    const held = new Set<() => void>();
    count += 1;
    const id = `window ${count}`;
    opened.add(id);
    return {
      id,
      open: async () => [...opened],
      async alone(name, work) {
        const line = lines.get(name) ?? [];
        lines.set(name, line);
        await new Promise<void>((begin) => {
          line.push(begin);
          if (line.length === 1) begin();
        });
        const release = () => {
          if (!held.delete(release)) return;
          line.shift();
          line[0]?.();
        };
        held.add(release);
        return work().finally(release);
      },
      isBusy: async (name) => Boolean(lines.get(name)?.length),
      meet(name, heard) {
        const self = {};
        listeners.set(self, { name, heard });
        return {
          tell(ids = []) {
            for (const [other, listener] of listeners) {
              if (other !== self && listener.name === name) setTimeout(() => listener.heard(ids));
            }
          },
          leave: () => void listeners.delete(self),
        };
      },
      close() {
        opened.delete(id);
        for (const release of [...held]) release();
      },
    };
  };
}
