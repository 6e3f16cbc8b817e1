import type { OtherWindows } from '@/platform/openWindows';

/** A browser for tests, whose windows can be closed at any moment. */
export function memoryWindows() {
  const listeners = new Map<object, { name: string; heard: () => void }>();
  const lines = new Map<string, (() => void)[]>();

  return function open(): OtherWindows & { close(): void } {
    const held = new Set<() => void>();
    return {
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
      meet(name, heard) {
        const self = {};
        listeners.set(self, { name, heard });
        return {
          tell() {
            for (const [other, listener] of listeners) {
              if (other !== self && listener.name === name) setTimeout(listener.heard);
            }
          },
          leave: () => void listeners.delete(self),
        };
      },
      close() {
        for (const release of [...held]) release();
      },
    };
  };
}
