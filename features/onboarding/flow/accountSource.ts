import type { AccountContextValue } from '@/cloud/account/useAccount';
import type { AccountView, OnboardingAccount } from './onboardingServices';

/** The account that components get, as a source to which code outside of React can subscribe. */
export function createAccountSource(value: AccountContextValue) {
  const listeners = new Set<() => void>();
  let latest = value;
  let view = viewOf(value);

  const account: OnboardingAccount = {
    // Only the functions of `value` are used, and they never change. The current data comes from `state`.
    ...value,
    state: () => view,
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };

  return {
    account,
    change(next: AccountContextValue): void {
      if (next === latest) return;
      latest = next;
      view = viewOf(next);
      for (const listener of [...listeners]) listener();
    },
  };
}

const viewOf = ({ restoring, ...account }: AccountContextValue): AccountView => ({
  ...account,
  resolved: !restoring,
});
