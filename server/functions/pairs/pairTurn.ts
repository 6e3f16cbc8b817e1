import type { Account, Membership } from '@/server/functions/accounts';
import type { StoredState } from './state/stateStore';

/** A person and their pair, as they were read for one request. */
export type PairTurn = {
  account: Account;
  membership: Membership;
  stored: StoredState;
  /** Ids of messages that the person deleted before this action was sent. The partner gets no notices of them. */
  deletedSince?: string[];
  /** Work that goes on when others may already use the pair again, since push services are slow. */
  afterwards: Promise<void>[];
};
