import type { Account, Membership } from '@/server/functions/accounts';
import type { StoredState } from './state/stateStore';

/** A person with their pair, as both are right now. */
export type PairTurn = {
  account: Account;
  membership: Membership;
  stored: StoredState;
  /** The ids of messages that the person has deleted by now, though their phone has yet to send the deletion. */
  deletedSince?: string[];
  /** Work that goes on when others may already use the pair again, since push services are slow. */
  afterwards: Promise<void>[];
};
