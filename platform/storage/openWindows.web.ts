import { randomUuid } from '@/platform/running/randomUuid';
import type { OtherWindows } from './openWindows';

export type { OtherWindows };

const NAME = 'brenta-window';
const OPEN = `${NAME}=`;

/**
 * Does the work while it holds the lock. There are no locks for a page that came over plain http, or to which the
 * browser denies its storage. Such a window counts as the only one, and does the work without a lock.
 */
async function locked<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  let isHeld = false;
  try {
    return await navigator.locks.request(name, () => {
      isHeld = true;
      return work();
    });
  } catch (error) {
    if (isHeld) throw error;
    return work();
  }
}

const id = randomUuid();
// Held until the window closes, so that the others can see that it is open.
void locked(OPEN + id, () => new Promise(() => {}));

async function heldLocks(): Promise<string[]> {
  try {
    const { held = [] } = await navigator.locks.query();
    return held.map(({ name = '' }) => name);
  } catch {
    return [];
  }
}

/** Undefined where the browser denies the page its storage: some browsers refuse channels then, too. */
function openChannel(name: string): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel(`${NAME}:${name}`);
  } catch {
    return undefined;
  }
}

async function open(): Promise<string[]> {
  const ids = (await heldLocks()).flatMap((name) => (name.startsWith(OPEN) ? name.slice(OPEN.length) : []));
  return [...new Set([id, ...ids])];
}

export const otherWindows: OtherWindows | undefined = {
  id,
  open,
  alone: (name, work) => locked(`${NAME}:${name}`, work),
  isBusy: async (name) => (await heldLocks()).includes(`${NAME}:${name}`),
  meet(name, heard) {
    let channel = openChannel(name);
    if (channel) channel.onmessage = ({ data }) => heard(data);
    return {
      tell: (ids = []) => channel?.postMessage(ids),
      leave() {
        channel?.close();
        // A closed channel throws when something is posted, such as by a write that was still under way.
        channel = undefined;
      },
    };
  },
};

export const isOnlyWindow = async (): Promise<boolean> => (await open()).length === 1;
