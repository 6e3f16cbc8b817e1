import type { OpenTarget } from '@/domain/dialogue/notifications';
import type { PairState } from '@/domain/records/pairState';

type Records = (state: PairState) => readonly { id: string }[];

/** For a notice whose `targetId` has such a prefix: the records among which the rest of the id is looked for. */
const called = new Map<string, Records>([
  ['table-game:', ({ tableGames }) => tableGames],
  ['guess-online:', ({ guessGames }) => guessGames],
  ['date-surprise:', ({ dateSurprises }) => dateSurprises ?? []],
]);

/** For a notice of such an `eventKind`: the records among which its whole `targetId` is looked for. */
const kept = new Map<string, Records>([
  ['wish', ({ wishes }) => wishes],
  ['note', ({ notes }) => notes],
  ['memory', ({ memories }) => memories],
  ['calendar', ({ sharedEvents }) => sharedEvents],
]);

/** Whether what a notice names is on this phone yet. The notice is often there first. */
export function hasArrived(state: PairState, target: OpenTarget): boolean {
  const { scenarioSessionId, targetId, eventKind = '' } = target;
  const isIn = (records: readonly { id: string }[], id: string) => records.some((record) => record.id === id);
  if (scenarioSessionId) return isIn(state.scenarioSessions, scenarioSessionId);
  if (!targetId) return true;
  const rest = targetId.indexOf(':') + 1;
  const ofKind = called.get(targetId.slice(0, rest));
  if (ofKind) return isIn(ofKind(state), targetId.slice(rest));
  const ofSpace = kept.get(eventKind);
  return !ofSpace || isIn(ofSpace(state), targetId);
}
