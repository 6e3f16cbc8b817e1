import type { Account, Membership } from '@/server/functions/accounts';
import type { StoredState } from './state/stateStore';

/** A person with their pair, as both are right now. */
export type PairTurn = {
  account: Account;
  membership: Membership;
  stored: StoredState;
  /** Messages that the person has deleted by now, though the phone has yet to send that. */
  deletedSince?: string[];
  /** What goes on after the pair is free for others: push services are slow. */
  afterwards: Promise<void>[];
};
