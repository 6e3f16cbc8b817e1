import { readPair } from '@/server/functions/pairs/changePair';
import { reading } from '@/server/functions/pairs/state/stateStore';
import type { Services } from '@/server/functions/services';
import { isCommonPast, pastsOfTwo } from './pasts';
import { wordsFor } from './words';

/** What somebody who is invited has to know before they come. */
export type Meeting = {
  /** What would not come along: the talk that they had with themselves, or their whole past with somebody else. */
  staysBehind?: 'talk' | 'history';
  /** The two were a pair before, and go on from there. */
  isReunion?: true;
};

export async function foreseeMeeting(
  services: Services,
  userId: string,
  invitedBy: string,
): Promise<Meeting> {
  const { database } = services;
  const pasts = await pastsOfTwo(database, userId, invitedBy);
  const reunion = pasts.length > 0 ? { isReunion: true as const } : {};
  const { turn } = await readPair(services, userId);
  if (!turn || pasts.some(({ pairId }) => pairId === turn.membership.pairId)) return reunion;
  const { stored, membership } = turn;
  if (isCommonPast(membership)) return { staysBehind: 'history', ...reunion };
  // What they have said to each other comes along.
  const words = await wordsFor(database, userId, invitedBy, membership.slot);
  const said = new Set([...words.messages, ...words.scenarioSessions].map(({ id }) => id));
  const wrote = await reading(database, stored, () => {
    const { messages, scenarioSessions } = stored.state;
    const own = messages.filter(({ from }) => from === membership.slot);
    return [...own, ...scenarioSessions].some(({ id }) => !said.has(id));
  });
  return wrote ? { staysBehind: 'talk', ...reunion } : reunion;
}
