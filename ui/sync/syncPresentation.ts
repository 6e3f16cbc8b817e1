import { isOffline, isPermanent, type OutboxItem, type SyncStatus } from '@/cloud/outbox/outboxItems';
import type { StorageTrouble } from '@/platform/storage/lastingStorage';
import type { StoreAction } from '@/store/actions';

export type SyncPresentation = {
  kind: 'unkept' | 'offline' | 'error';
  label: string;
  /** Somebody or something is already trying again. */
  retrying: boolean;
};

/** When one of these is refused, the reason stands beside its record. */
const tellThemselves = new Set<StoreAction['type']>([
  'MESSAGE',
  'VOICE_SEND',
  'MOMENTS_CAPTURE',
  'MOMENT_SAVE',
  'NOTE_SAVE',
  'WISH_ADD',
  'WISH_SAVE',
]);

/** Whether the only trouble is refused actions that are marked beside their records already. */
export function isToldElsewhere(items: readonly OutboxItem[], status: SyncStatus): boolean {
  const refused = items.filter(({ error }) => error !== undefined);
  const told = refused.every(({ action, error }) => isPermanent(error) && tellThemselves.has(action.type));
  return refused.length > 0 && told && !isOffline(status) && !status.unread;
}

const storageTexts: Record<StorageTrouble, string> = {
  full: 'На устройстве нет места',
  closed: 'Браузер ничего не сохраняет',
};

/**
 * What the outbox has to say. While everything goes its way, that is nothing.
 *
 * @param storage why the device keeps nothing: what isn't sent yet would be lost with the application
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
