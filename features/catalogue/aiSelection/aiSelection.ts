import { createWatchedState } from '@/domain/base/watchedState';
import type { AccountSnapshot } from '@/domain/records/account';
import type { AiCard } from '@/domain/records/ai';
import { onboardingOperationId } from '@/features/onboarding/flow/onboardingDraft';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import type { CloudCall } from '@/store/functionContract';
import { aiTexts, selectionError, syncTexts } from './aiFailures';
import type { AiGate } from './aiGate';

export type AiSelectionView = {
  /** What the server can do, as it has replied to `ai_status`. */
  status?: { configured?: boolean; explanations?: boolean };
  error: string;
  generating: boolean;
  retrying: boolean;
  /** When the awaited cards were made. The server has them, but they are not in the pair's state yet. */
  awaitedBatch?: number;
  /** The person has just allowed AI cards. Once the server knows it, the phone asks for the first cards by itself. */
  awaitingConsent: boolean;
};

/** What `createAiSelection` needs from the store and the account. It calls `around` to get the newest values. */
export type Surroundings = {
  gate: AiGate;
  /** When the newest cards were made. */
  batchTime: number;
  giveConsent(): void;
  retryOutbox(): Promise<void>;
  acceptSnapshot(snapshot: AccountSnapshot): unknown;
  refresh(): Promise<unknown>;
};

type Services = { userId?: string; pairId?: string; call: CloudCall; storage: KeyValueStore };

/**
 * In milliseconds. Once the server has made new cards, the sheet waits for them to reach this phone, but no longer than
 * this: without a connection, its button for new cards would stay disabled.
 */
const LONGEST_WAIT = 20_000;

/** When the newest cards were made, even if they are `retired` and not shown any more. 0 if there are no cards. */
export const newestBatch = (cards: readonly AiCard[] = []): number =>
  cards.reduce((newest, { createdAt }) => Math.max(newest, createdAt), 0);

/** Errors that only name an `obstacle`, such as a lost connection. They disappear together with it. */
const passingErrors = new Set([...Object.values(syncTexts), aiTexts.AI_SPACE_REQUESTED]);

const obstacle = ({ syncProblem, paused }: AiGate) =>
  syncProblem || (paused ? aiTexts.AI_SPACE_REQUESTED : '');

/** Asks the server for new AI cards, for one person of one pair while `AiSelectionSheet` is open. */
export function createAiSelection({ userId, pairId, call, storage }: Services, around: () => Surroundings) {
  const view = createWatchedState<AiSelectionView>({
    error: '',
    generating: false,
    retrying: false,
    awaitingConsent: false,
  });
  const { get, change } = view;
  const requestKey = `brenta-ai-generation:${userId}:${pairId}`;
  let open = false;
  let lastObstacle = '';
  let patience: ReturnType<typeof setTimeout> | undefined;

  async function generate(): Promise<void> {
    const { gate } = around();
    if (!open || get().generating || get().awaitedBatch || !userId || !gate.synced || !gate.available) return;
    if (obstacle(gate)) return change({ error: obstacle(gate) });
    change({ generating: true, error: '' });
    const error = await askForBatch().catch(selectionError);
    change({ generating: false, error: error ?? get().error });
  }

  /**
   * Returns the text of an error, if there was one. The request keeps its id until new cards have come, so that the
   * server doesn't make two batches when it is sent twice.
   */
  async function askForBatch(): Promise<string | undefined> {
    let requestId = await storage.getItem(requestKey);
    if (open && !requestId) {
      requestId = onboardingOperationId();
      await storage.setItem(requestKey, requestId);
    }
    if (!open || !requestId) return;

    const { gate: before, batchTime: known } = around();
    if (obstacle(before)) return obstacle(before);
    if (!before.synced || !before.available) return aiTexts.AI_CONSENT_REQUIRED;

    const { snapshot } = await call('ai_generate', { requestId, known }, userId);
    if (!open) return;

    const { gate, acceptSnapshot, refresh } = around();
    if (gate.paused) return aiTexts.AI_SPACE_REQUESTED;
    // No error here: `consentLine` already says that the partner doesn't allow AI cards.
    if (!gate.partnerEnabled) return '';
    if (!gate.consentConfirmed || !gate.available) return aiTexts.AI_CONSENT_REQUIRED;

    if (!snapshot) await refresh();
    else if (snapshot.profile.id === userId && snapshot.pair?.id === pairId) acceptSnapshot(snapshot);
    else throw new Error('ACCOUNT_CHANGED');
    if (!open) return;
    await storage.removeItem(requestKey);
    const awaitedBatch = newestBatch(snapshot?.state?.aiCards);
    change({ status: { ...get().status, configured: true }, awaitedBatch });
    patience = setTimeout(() => change({ awaitedBatch: undefined }), LONGEST_WAIT);
  }

  return {
    view: get,
    subscribe: view.subscribe,
    generate,

    /** To be called when the sheet opens. The returned function ends the work when the sheet closes. */
    start(): () => void {
      open = true;
      if (userId && pairId && around().gate.available) {
        call('ai_status', {}, userId).then(
          (status) => change({ status }),
          (failure) => change({ error: selectionError(failure) }),
        );
      }
      return () => {
        open = false;
        clearTimeout(patience);
      };
    },

    async retrySync(): Promise<void> {
      if (get().retrying) return;
      const { gate, retryOutbox } = around();
      change({ retrying: true, error: '' });
      await retryOutbox().catch(() =>
        change({ error: gate.syncProblem || 'Не удалось обновить данные. Попробуй ещё раз.' }),
      );
      change({ retrying: false });
    },

    allowAndCreate(): void {
      const { gate, giveConsent } = around();
      const { awaitingConsent, status } = get();
      if (awaitingConsent || gate.enabled || !gate.available || !status?.configured || gate.paused) return;
      change({ awaitingConsent: true });
      giveConsent();
    },

    /**
     * Ends the wait for new cards once they are in the pair's state.
     *
     * @param time when the newest cards in the pair's state were made
     */
    batchArrived(time: number): void {
      const { awaitedBatch } = get();
      if (awaitedBatch === undefined || time < awaitedBatch) return;
      clearTimeout(patience);
      change({ awaitedBatch: undefined });
    },

    /**
     * Call this whenever `gate` changes. It clears an error whose cause is gone, such as a lost connection. If the
     * person has just allowed AI cards, it also asks for the first cards as soon as the server has that consent.
     */
    follow(gate: AiGate): void {
      const now = obstacle(gate);
      if (lastObstacle && !now && passingErrors.has(get().error)) change({ error: '' });
      lastObstacle = now;

      if (!get().awaitingConsent) return;
      if (now || !gate.partnerEnabled) change({ awaitingConsent: false, error: now });
      else if (gate.synced && gate.phase === 'ready') {
        change({ awaitingConsent: false });
        generate();
      }
    },
  };
}
