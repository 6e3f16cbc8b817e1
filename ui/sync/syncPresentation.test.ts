/*
 * Checks two decisions drawn from the outbox's status: which label the capsule shows, and whether
 * refused actions are already told beside their records. Each row overrides a ready status with
 * nothing pending, so it names only the fields that matter to it.
 */
import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';
import { isToldElsewhere, syncPresentation } from './syncPresentation';

// The rows pin down which condition wins: offline comes before a failure and a local retry, and
// `recovering` before `retrying`. A local retry alone is enough for a label, even when the phase
// is ready.
test.each<[Partial<SyncStatus>, boolean, string | null]>([
  [{}, false, null],
  [{ phase: 'sending', pending: 2 }, false, null],
  [{ phase: 'offline', failed: true, retrying: true }, true, 'Нет связи'],
  [{ phase: 'sending', failed: true, retrying: true, recovering: true }, false, 'Подключаемся…'],
  [{ phase: 'sending', failed: true, retrying: true }, false, 'Обновление данных'],
  [{ phase: 'ready' }, true, 'Обновление данных'],
  [{ phase: 'blocked' }, false, 'Не удалось обновить'],
  [{ phase: 'sending', failed: true }, false, 'Не удалось обновить'],
])('%o, retried here: %s', (status, localRetry, label) => {
  const shown = syncPresentation({ phase: 'ready', pending: 0, ...status }, localRetry);
  expect(shown?.label ?? null).toBe(label);
});

// One refused MOOD_SAVE among messages makes the answer false, since every refusal has to be told
// beside its record. The empty list is false too, although `every` holds for it.
test.each<[Partial<SyncStatus>, string[], boolean]>([
  [{ phase: 'blocked' }, ['MESSAGE'], true],
  [{ phase: 'sending', retrying: true }, ['MESSAGE', 'NOTE_SAVE'], true],
  [{ phase: 'blocked' }, ['MESSAGE', 'MOOD_SAVE'], false],
  [{ phase: 'blocked', readFailed: true }, ['MESSAGE'], false],
  [{ phase: 'offline' }, ['MESSAGE'], false],
  [{ phase: 'blocked' }, [], false],
])('%o with %j refused is told elsewhere: %s', (status, types, told) => {
  const items = types.map((type) => ({ id: type, action: { type }, error: 'TOO_LARGE' }) as OutboxItem);
  expect(isToldElsewhere(items, { phase: 'ready', pending: 0, ...status })).toBe(told);
});
