import type { SyncStatus } from '@/cloud/outbox/outboxItems';
import { syncPresentation } from './syncPresentation';

test.each<[Partial<SyncStatus>, boolean, string | null]>([
  [{}, false, null],
  [{ phase: 'sending', pending: 2 }, false, null],
  [{ phase: 'offline', failed: true, retrying: true }, true, 'Нет связи'],
  [{ phase: 'sending', failed: true, retrying: true, recovering: true }, false, 'Подключаемся…'],
  [{ phase: 'sending', failed: true, retrying: true }, false, 'Обновление данных'],
  [{ phase: 'ready' }, true, 'Обновление данных'],
  [{ phase: 'blocked' }, false, 'Не удалось обновить'],
  [{ phase: 'storage' }, false, 'Не удалось обновить'],
  [{ phase: 'sending', failed: true }, false, 'Не удалось обновить'],
])('%o, retried here: %s', (status, localRetry, label) => {
  const shown = syncPresentation({ phase: 'ready', pending: 0, ...status }, localRetry);
  expect(shown?.label ?? null).toBe(label);
});
