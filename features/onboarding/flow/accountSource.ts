import type { AccountContextValue } from '@/cloud/account/useAccount';
import type { AccountView, OnboardingAccount } from './onboardingServices';

/** The account as components have it, in the form that code outside of them can follow. */
export function createAccountSource(value: AccountContextValue) {
  const listeners = new Set<() => void>();
  let latest = value;
  let view = viewOf(value);

  const account: OnboardingAccount = {
    // What a person can do stays the same for as long as the application runs.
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
