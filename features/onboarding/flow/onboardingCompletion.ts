import { isFlag, isRecord, isText } from '@/domain/base/shapes';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { parsed } from './onboardingDraft';

/** Says that a user has finished the onboarding on this device. It stays stored after the server has been told. */
export type OnboardingCompletion = {
  version: 1;
  /** The server hasn't been told yet. */
  pending: boolean;
  enableNotifications: boolean;
  operationId: string;
};

export type CompletionServices = {
  storage: Pick<KeyValueStore, 'getItem' | 'setItem'>;
  currentOwner(): string | undefined;
  id(): string;
  send(owner: string, completion: OnboardingCompletion): Promise<void>;
};

export const onboardingCompletionKey = (userId: string) => `brenta-onboarding-completion-v1:${userId}`;

function completionFrom(text: string | null): OnboardingCompletion | undefined {
  const stored = parsed(text);
  if (!isRecord(stored)) return undefined;
  const { version, pending, enableNotifications, operationId } = stored;
  if (version !== 1 || !isFlag(pending) || !isFlag(enableNotifications)) return undefined;
  if (!isText(operationId) || !/^[A-Za-z\d-]{1,100}$/.test(operationId)) return undefined;
  return { version, pending, enableNotifications, operationId };
}

/** Lets people finish the onboarding without a connection: the server is told as soon as it can be reached. */
export function createOnboardingCompletion({ storage, currentOwner, id, send }: CompletionServices) {
  const deliveries = new Map<string, Promise<void>>();

  function check(owner: string): void {
    if (currentOwner() !== owner) throw new Error('ACCOUNT_CHANGED');
  }

  const read = async (owner: string) => completionFrom(await storage.getItem(onboardingCompletionKey(owner)));
  const write = (owner: string, completion: OnboardingCompletion) =>
    storage.setItem(onboardingCompletionKey(owner), JSON.stringify(completion));

  async function deliver(owner: string): Promise<void> {
    const completion = await read(owner);
    check(owner);
    if (!completion?.pending) return;
    await send(owner, completion);
    check(owner);
    const current = await read(owner);
    check(owner);
    // While this completion was being sent, `remember` may have stored a newer one. The newer one hasn't been sent yet.
    if (current?.operationId === completion.operationId) await write(owner, { ...current, pending: false });
  }

  return {
    read,

    async remember(owner: string, enableNotifications: boolean): Promise<void> {
      check(owner);
      await write(owner, { version: 1, pending: true, enableNotifications, operationId: id() });
      check(owner);
    },

    /**
     * Tells the server that this user has finished the onboarding, if it hasn't been told yet. A second call while the
     * first is under way returns the same promise.
     */
    flush(owner: string): Promise<void> {
      const running = deliveries.get(owner);
      if (running) return running;
      const delivery = deliver(owner).finally(() => deliveries.delete(owner));
      deliveries.set(owner, delivery);
      return delivery;
    },
  };
}
