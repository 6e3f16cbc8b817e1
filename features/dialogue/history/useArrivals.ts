import { useState } from 'react';
import type { ChatMessage } from '@/domain/records/dialogue';
import { appendedHistoryIds } from './historyRules';

const none: ReadonlySet<string> = new Set();

/**
 * The ids of the messages that have just been added at the newest end, known in the same render that shows them.
 *
 * @param watching names the part of the dialogue that the reader is looking at. While it is undefined, or when it has
 *   just changed, no message counts as new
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
