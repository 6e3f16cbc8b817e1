import { retryDelay } from '@/cloud/client/retryDelay';
import { hasLocalMedia } from '@/cloud/media/localAddresses';
import type { StoreAction } from '@/store/actions';
import { isOutage, type OutboxItem } from './outboxItems';

/**
 * For how many milliseconds the other items wait for an upload. Most files need less, so a text that was written after
 * a photo mostly arrives after it.
 */
const WAITED_FOR = 5000;
/** How many uploads that take longer may run at once, since they share the connection. */
const AT_ONCE = 3;

type Upload = { result: Promise<StoreAction>; ended: boolean };
/** How often an upload has lost the connection, and the timer until its next attempt. */
type Loss = { count: number; timer: ReturnType<typeof setTimeout> | undefined };

/**
 * Uploads the photos, recordings and files of the outbox's items, so that a slow one doesn't hold up the other items.
 * An upload that takes long goes on in the background. One that has lost the connection is tried again after a while.
 *
 * @param upload gives the action with the addresses that its files have on the server
 * @param wake called when the outbox should look at an item again: its upload is over, or may begin anew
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
      // Unless the item has left the outbox during the upload: see `forget`.
      if (uploads.get(id) === begun) wake();
    };
    begun.result.then(end, end);
    return begun;
  }

  function tryAgainLater(id: string): void {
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
    /**
     * Whether the outbox has to pass over an item for now: its upload is running, or waits for another attempt or its
     * turn.
     */
    waits({ id, action }: OutboxItem): boolean {
      if (losses.get(id)?.timer) return true;
      const running = uploads.get(id);
      if (running) return !running.ended;
      const slow = [...uploads.values()].filter(({ ended }) => !ended);
      return slow.length >= AT_ONCE && hasLocalMedia(action);
    },

    /**
     * The item's action with everything uploaded. Gives nothing when that takes long or the connection is lost: then
     * the outbox goes on with other items, until `wake`. Fails when a file is refused.
     */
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
        tryAgainLater(id);
        return undefined;
      }
    },

    /** Lets interrupted uploads begin anew at once: the connection may be back, or the person has asked for it. */
    hurry(): void {
      for (const { timer } of losses.values()) clearTimeout(timer);
      losses.clear();
    },

    /** Called when an item has left the outbox. */
    forget,
  };
}

/** The result of the work, or nothing when it takes longer than `limit`. The work itself goes on then. */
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
