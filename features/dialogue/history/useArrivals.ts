import { useState } from 'react';
import type { ChatMessage } from '@/domain/records/dialogue';
import { appendedHistoryIds } from './historyRules';

const none: ReadonlySet<string> = new Set();

/**
 * The ids of the messages that came last at the newest end, in the very render that shows them.
 *
 * @param watching names what the reader is looking at; nothing arrives without, nor when it has just changed
 */
export function useArrivals(
  shown: readonly ChatMessage[],
  watching: string | undefined,
): ReadonlySet<string> {
  const [previousHistory, setPreviousHistory] = useState({ shown, watching, arrivedIds: none });
  if (!sameIds(previousHistory.shown, shown) || previousHistory.watching !== watching) {
    const watched = watching !== undefined && watching === previousHistory.watching;
    const ids = watched
      ? appendedHistoryIds(new Set(previousHistory.shown.map(({ id }) => id)), shown)
      : none;
    setPreviousHistory({ shown, watching, arrivedIds: ids.size > 0 ? ids : none });
  }
  return previousHistory.arrivedIds;
}

const sameIds = (a: readonly ChatMessage[], b: readonly ChatMessage[]) =>
  a.length === b.length && a.every(({ id }, index) => id === b[index]?.id);
