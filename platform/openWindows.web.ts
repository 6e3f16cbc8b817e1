import type { OtherWindows } from './openWindows';

export type { OtherWindows };

const NAME = 'brenta-window';

// A page that came over plain http has none.
const locks: LockManager | undefined = navigator.locks;

export const otherWindows: OtherWindows | undefined = {
  alone: async (name, work) => (locks ? await locks.request(`${NAME}:${name}`, work) : work()),
  meet(name, heard) {
    const channel = new BroadcastChannel(`${NAME}:${name}`);
    channel.onmessage = heard;
    return { tell: () => channel.postMessage(''), leave: () => channel.close() };
  },
};

/** Each window holds its share of a lock until it is closed. */
export function noteWindow(): () => Promise<boolean> {
  locks?.request(NAME, { mode: 'shared' }, () => new Promise(() => {})).catch(() => {});
  return async () => {
    const { held = [] } = (await locks?.query()) ?? {};
    return held.filter(({ name }) => name === NAME).length === 1;
  };
}
