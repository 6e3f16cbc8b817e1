import { useDeferredValue, useEffect, useState } from 'react';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { useLatest } from '@/platform/useLatest';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';
import { hasArrived } from './arrival';

type Props = { target: OpenTarget; onArrived: (target: OpenTarget) => void; onClose: () => void };

/** Lies where a notice leads to for as long as nobody knows whether that is there. */
export function AwaitedTarget({ target, onArrived, onClose }: Props) {
  const isHere = hasArrived(useApp().state, target);
  const isOffline = useSync(({ status }) => status.phase === 'offline');
  const ask = useSync((sync) => sync.ask);
  const goOn = useLatest(() => onArrived(target));

  const [isAnswered, setAnswered] = useState(false);
  // What the server answers is drawn bit by bit, and this not before it.
  const isKnown = useDeferredValue(isAnswered);
  useEffect(() => {
    ask?.().then(() => setAnswered(true));
  }, [ask]);
  useEffect(() => {
    if (isHere || isKnown) goOn();
  }, [isHere, isKnown, goOn]);

  // It may become a game, a wish or a plan.
  return isOffline ? (
    <GameNoteSheet title="Нет связи" note="Откроется, когда она появится." onClose={onClose} />
  ) : (
    <GameNoteSheet title="Загружаем…" note="Сейчас откроется." onClose={onClose} />
  );
}
