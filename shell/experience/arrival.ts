import type { OpenTarget } from '@/domain/dialogue/notifications';
import type { PairState } from '@/domain/records/pairState';

type Records = (state: PairState) => readonly { id: string }[];

/** By the beginning of a `targetId`. */
const called: Record<string, Records> = {
  'table-game:': ({ tableGames }) => tableGames,
  'guess-online:': ({ guessGames }) => guessGames,
  'date-surprise:': ({ dateSurprises }) => dateSurprises ?? [],
};

/** By the `eventKind`, where the `targetId` is the record's own. */
const kept: Record<string, Records> = {
  wish: ({ wishes }) => wishes,
  note: ({ notes }) => notes,
  memory: ({ memories }) => memories,
  calendar: ({ sharedEvents }) => sharedEvents,
};

/** Whether what a notice names is on this phone yet. The notice is often there first. */
export function hasArrived(state: PairState, target: OpenTarget): boolean {
  const { scenarioSessionId, targetId, eventKind = '' } = target;
  const isIn = (records: Records | undefined, id: string) =>
    !records || records(state).some((record) => record.id === id);
  if (scenarioSessionId) return isIn(({ scenarioSessions }) => scenarioSessions, scenarioSessionId);
  if (!targetId) return true;
  const end = targetId.indexOf(':') + 1;
  return end ? isIn(called[targetId.slice(0, end)], targetId.slice(end)) : isIn(kept[eventKind], targetId);
}
