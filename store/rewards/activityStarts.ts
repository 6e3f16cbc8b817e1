import type { PairState } from '@/domain/records/pairState';
import type { ActionOf } from '@/store/actions';

/**
 * Games on one phone leave no session behind. One play of a game is told from the next by the time at which
 * the person began it.
 */

/** A person who opens the game again within this time goes on with the same play, unless that was paid already. */
const BREAK = 30 * 60_000;

const startKey = (person: string, kind: string, id: string) => `${person}:${kind}:${id}`;

/** When the person began the latest play of a built-in game, and the key under which that play is rewarded. */
export function currentPlay(
  state: PairState,
  gameId: string,
): { startedAt: number; session: string } | undefined {
  const key = startKey(state.activePerson, 'game', gameId);
  const startedAt = state.activityStarts[key];
  return startedAt === undefined ? undefined : { startedAt, session: `legacy:${key}:${startedAt}` };
}

export function startActivity(
  state: PairState,
  { kind, id }: ActionOf<'ACTIVITY_START'>,
  now: number,
): PairState {
  if ((kind !== 'game' && kind !== 'date') || typeof id !== 'string' || !id) return state;
  const key = startKey(state.activePerson, kind, id);
  const start = state.activityStarts[key];
  const rewarded = state.rewardCounts[`ruby:session:legacy:${key}:${start}`];
  if (start === now || (start !== undefined && now - start < BREAK && !rewarded)) return state;
  return { ...state, activityStarts: { ...state.activityStarts, [key]: now } };
}
