import { createContext, useContext } from 'react';
import type { Account } from './account';
import type { AccountState } from './accountCore';

/** What the screens know of the account, and all that a person can do with it. */
export type AccountContextValue = Omit<Account, 'state' | 'subscribe' | 'start'> &
  Omit<AccountState, 'resolved' | 'promptAsked'> & {
    /** It isn't known yet whether somebody is signed in. */
    restoring: boolean;
    /** Whether a screen should ask the person about notifications now. */
    notificationPrompt: boolean;
  };

export const AccountContext = createContext<AccountContextValue | null>(null);

export function useAccount(): AccountContextValue {
  const account = useContext(AccountContext);
  if (!account) throw new Error('AccountProvider missing');
  return account;
}

/** Whether the person has a partner now. People without a partner have a `pair` as well. */
export const useHasPartner = (): boolean => Boolean(useAccount().snapshot?.pair?.connected);

/** Whether a partner (`companion`) has left this pair, after both had said or done something in it (not `isNew`). */
export function useWasLeft(): boolean {
  const { connected, companion, isNew } = useAccount().snapshot?.pair ?? {};
  return !connected && !isNew && companion !== undefined;
}
