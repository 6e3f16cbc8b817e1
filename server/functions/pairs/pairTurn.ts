import type { Account, Membership } from '@/server/functions/accounts';
import type { StoredState } from './state/stateStore';

/** A person and their pair, as they were read for one request. */
export type PairTurn = {
  account: Account;
  membership: Membership;
  stored: StoredState;
  /** Ids of messages that the phone's next actions will delete. The partner gets no notices of these messages. */
  deletedSince?: string[];
  /** Notices that are being sent. Other requests about the pair don't wait for that, since push services are slow. */
  afterwards: Promise<void>[];
};
