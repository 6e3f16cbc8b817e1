import { isOffline, isPermanent, type OutboxItem, type SyncStatus } from '@/cloud/outbox/outboxItems';
import type { StorageTrouble } from '@/platform/storage/lastingStorage';
import { meaningOf } from '@/store/actionMeanings';

export type SyncPresentation = {
  kind: 'unkept' | 'offline' | 'error';
  label: string;
  /** A new attempt is under way, begun by the person or by the outbox itself. */
  retrying: boolean;
};

/** Whether the only trouble is refused actions that are marked beside their records already. */
export function isToldElsewhere(items: readonly OutboxItem[], status: SyncStatus): boolean {
  const refused = items.filter(({ error }) => error !== undefined);
  const told = refused.every(({ action, error }) => isPermanent(error) && meaningOf(action).showsRefusal);
  return refused.length > 0 && told && !isOffline(status) && !status.readFailed;
}

const storageTexts: Record<StorageTrouble, string> = {
  full: 'На устройстве нет места',
  closed: 'Браузер ничего не сохраняет',
};

/**
 * What `CloudSyncCapsule` shows of the outbox: null while nothing is wrong.
 *
 * @param localRetry whether the person has just pressed the capsule to try again
 * @param storage why the device can't store anything. What isn't sent yet is then lost if the application ends
 */
export function syncPresentation(
  status: SyncStatus,
  localRetry = false,
  storage?: StorageTrouble,
): SyncPresentation | null {
  if (storage) return { kind: 'unkept', label: storageTexts[storage], retrying: false };
  if (status.phase === 'offline') return { kind: 'offline', label: 'Нет связи', retrying: false };
  if (status.recovering) return { kind: 'error', label: 'Подключаемся…', retrying: true };
  const retrying = Boolean(status.retrying) || localRetry;
  const stuck = status.phase === 'blocked' || status.failed;
  if (!stuck && !retrying) return null;
  return { kind: 'error', label: retrying ? 'Обновление данных' : 'Не удалось обновить', retrying };
}
