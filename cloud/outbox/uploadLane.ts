import { retryDelay } from '@/cloud/client/retryDelay';
import { hasLocalMedia } from '@/cloud/media/localAddresses';
import type { StoreAction } from '@/store/actions';
import { isOutage, type OutboxItem } from './outboxItems';

/** Most files arrive sooner, and then what was written after a photo arrives after it. */
const WAITED_FOR = 5000;
/** How many that take longer may run at once: they share the connection. */
const AT_ONCE = 3;

type Upload = { result: Promise<StoreAction>; ended: boolean };
type Loss = { count: number; timer: ReturnType<typeof setTimeout> | undefined };

/**
 * The uploads of an outbox. One that takes long goes on by itself, and one that the network has lost rests for a
 * while: everything else goes past them.
 *
 * @param wake called when an item may go on
 */
export function createUploadLane(
  upload: (action: StoreAction, id: string) => Promise<StoreAction>,
  wake: () => void,
) {
  const uploads = new Map<string, Upload>();
  const losses = new Map<string, Loss>();

  function begin(id: string, action: StoreAction): Upload {
    const begun: Upload = { result: upload(action, id), ended: false };
    uploads.set(id, begun);
    const end = () => {
      begun.ended = true;
      if (uploads.get(id) === begun) wake();
    };
    begun.result.then(end, end);
    return begun;
  }

  function lose(id: string): void {
    const count = (losses.get(id)?.count ?? 0) + 1;
    const loss: Loss = { count, timer: undefined };
    loss.timer = setTimeout(
      () => {
        loss.timer = undefined;
        wake();
      },
      retryDelay(count - 1),
    );
    losses.set(id, loss);
  }

  function forget(id: string): void {
    clearTimeout(losses.get(id)?.timer);
    losses.delete(id);
    uploads.delete(id);
  }

  return {
    /** Whether an item has to be passed over for now. */
    waits({ id, action }: OutboxItem): boolean {
      if (losses.get(id)?.timer) return true;
      const running = uploads.get(id);
      if (running) return !running.ended;
      const slow = [...uploads.values()].filter(({ ended }) => !ended);
      return slow.length >= AT_ONCE && hasLocalMedia(action);
    },

    /** The item's action with everything uploaded, or nothing when others should go first. Fails when it is refused. */
    async uploaded({ id, action }: OutboxItem): Promise<StoreAction | undefined> {
      const running = uploads.get(id) ?? begin(id, action);
      try {
        const result = await within(WAITED_FOR, running.result);
        if (!result) return undefined;
        forget(id);
        return result;
      } catch (error) {
        uploads.delete(id);
        if (!(error instanceof Error && isOutage(error.message))) throw error;
        lose(id);
        return undefined;
      }
    },

    /** The connection may be back, or the person asks for it: nothing rests any longer. */
    hurry(): void {
      for (const { timer } of losses.values()) clearTimeout(timer);
      losses.clear();
    },

    /** The item is gone. */
    forget,
  };
}

async function within<Result>(limit: number, work: Promise<Result>): Promise<Result | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<undefined>((resolve) => {
    timer = setTimeout(resolve, limit);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}
