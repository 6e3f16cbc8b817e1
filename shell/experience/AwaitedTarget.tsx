import { useDeferredValue, useEffect, useState } from 'react';
import { isOffline } from '@/cloud/outbox/outboxItems';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';
import { hasArrived } from './arrival';

type Props = { target: OpenTarget; onArrived: (target: OpenTarget) => void; onClose: () => void };

/**
 * Shows while somebody who has opened a notice waits for what it leads to. Ends when the record is on this device, or
 * when the server has answered without it.
 */
export function AwaitedTarget({ target, onArrived, onClose }: Props) {
  const isHere = hasArrived(useApp().state, target);
  const offline = useSync(({ status }) => isOffline(status));
  const ask = useSync((sync) => sync.ask);
  const goOn = useLatest(() => onArrived(target));

  const [isAnswered, setAnswered] = useState(false);
  // Deferred like the state that came with the answer, so that it isn't true before the new records are drawn.
  const isKnown = useDeferredValue(isAnswered);
  useEffect(() => {
    ask?.().then(() => setAnswered(true));
  }, [ask]);
  useEffect(() => {
    if (isHere || isKnown) goOn();
  }, [isHere, isKnown, goOn]);

  // The texts fit whatever is awaited: a game, a wish or a plan.
  return offline ? (
    <GameNoteSheet title="Нет связи" note="Откроется, когда она появится." onClose={onClose} />
  ) : (
    <GameNoteSheet title="Загружаем…" note="Сейчас откроется." onClose={onClose} />
  );
}
