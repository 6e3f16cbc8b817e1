import type { AccountSnapshot } from '@/domain/records/account';
import { pairState } from '@/store/testing/pairState';

/** Anna, connected with Boris, and what the server would say about her. */
export function accountSnapshot(changes: Partial<AccountSnapshot> = {}): AccountSnapshot {
  return {
    profile: {
      id: 'anna',
      nickname: 'Аня',
      gender: 'female',
      avatar: null,
      birthday: null,
      living: null,
      timezone: 'UTC',
      setup_step: 'done',
      onboarding_step: 'done',
      notification_prompted: true,
    },
    pair: { id: 'pair', role: 'me', connected: true },
    revision: 10,
    state: pairState(),
    ...changes,
  };
}

/** The account of Anna while she has no partner, as `mountScreen` takes it. */
export const alone = { snapshot: accountSnapshot({ pair: { id: 'pair', role: 'me', connected: false } }) };
