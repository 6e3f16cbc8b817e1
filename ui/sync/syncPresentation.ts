import type { SyncStatus } from '@/cloud/outbox/outboxItems';

export type SyncPresentation = {
  kind: 'offline' | 'error';
  label: string;
  /** Somebody or something is already trying again. */
  retrying: boolean;
};

/** What the outbox has to say. While everything goes its way, that is nothing. */
export function syncPresentation(status: SyncStatus, localRetry = false): SyncPresentation | null {
  if (status.phase === 'offline') return { kind: 'offline', label: 'Нет связи', retrying: false };
  if (status.recovering) return { kind: 'error', label: 'Подключаемся…', retrying: true };
  const retrying = Boolean(status.retrying) || localRetry;
  const stuck = status.phase === 'blocked' || status.phase === 'storage' || status.failed;
  if (!stuck && !retrying) return null;
  return { kind: 'error', label: retrying ? 'Обновление данных' : 'Не удалось обновить', retrying };
}
