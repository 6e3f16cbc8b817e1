import { createContext, useContext } from 'react';
import type { Account } from './account';
import type { AccountState } from './accountCore';

/** What the screens know of the account, and all that a person can do with it. */
export type AccountContextValue = Omit<Account, 'state' | 'subscribe' | 'start'> &
  Omit<AccountState, 'resolved' | 'promptAsked'> & {
    /** It isn't known yet whether somebody is signed in. */
    restoring: boolean;
    /** Somebody should ask the person about notifications. */
    notificationPrompt: boolean;
  };

export const AccountContext = createContext<AccountContextValue | null>(null);

export function useAccount(): AccountContextValue {
  const account = useContext(AccountContext);
  if (!account) throw new Error('AccountProvider missing');
  return account;
}

/** Whether somebody shares the pair. Who is alone has one too, as has whoever stays behind. */
export const useHasPartner = (): boolean => Boolean(useAccount().snapshot?.pair?.connected);

/** Whether somebody has lived in the pair, and has gone. */
export function useWasLeft(): boolean {
  const { connected, companion, isNew } = useAccount().snapshot?.pair ?? {};
  return !connected && !isNew && companion !== undefined;
}
