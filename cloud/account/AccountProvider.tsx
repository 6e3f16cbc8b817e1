/*
 * Creates one device account per mounted provider, runs it for as long as the provider is mounted,
 * and hands its operations and current state to the screens through a context. State changes reach
 * React through the account's own subscription, and the flags for restoring, loading and the
 * notification prompt are derived here.
 */
import { type ReactNode, useContext, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { NoticeContext } from '@/ui/notices/noticeContext';
import type { Account } from './account';
import type { AccountServices } from './accountServices';
import { openDeviceAccount } from './deviceAccount';
import { createShownAccount } from './shownAccount';
import { AccountContext, type AccountContextValue } from './useAccount';

type Props = Pick<AccountServices, 'loadPairedCloud'> & { children: ReactNode };

/** Gives the screens the account of whoever is signed in on this device. */
export function AccountProvider({ loadPairedCloud, children }: Props) {
  const notices = useContext(NoticeContext)?.queue;
  const [account] = useState(() => openDeviceAccount(loadPairedCloud, notices));
  useEffect(() => account.start(), [account]);
  return <AccountContext value={useAccountValue(account)}>{children}</AccountContext>;
}

function useAccountValue(account: Account): AccountContextValue {
  const [shown] = useState(createShownAccount);
  // React compares successive results of `get` by identity, so `shown` has to return the same
  // object while nothing has changed, or rendering would never settle.
  const get = () => shown(account.state());
  const state = useSyncExternalStore(account.subscribe, get, get);
  return useMemo(() => {
    const { state: _state, subscribe: _subscribe, start: _start, ...operations } = account;
    const { resolved, promptAsked, ...shown } = state;
    const { session, snapshot, error } = shown;
    return {
      ...operations,
      ...shown,
      restoring: !resolved,
      loading: shown.loading || Boolean(session && !snapshot && !error),
      notificationPrompt: promptAsked && snapshot !== undefined,
    };
  }, [account, state]);
}
