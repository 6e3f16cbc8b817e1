import type { Session } from '@supabase/supabase-js';
import type { AccountContextValue } from '@/cloud/account/useAccount';
import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import type { PairState } from '@/domain/records/pairState';

const done = () => jest.fn(async () => {});
const unanswered = (name: string) =>
  jest.fn(() => Promise.reject(new Error(`The test has not said what account.${name} answers`)));

/** The account of the state's active person: `me` is a woman, `partner` a man. Every operation is a `jest.fn`. */
export function screenAccount(state: PairState): AccountContextValue {
  const role = state.activePerson;
  const her = { nickname: state.selfName, gender: 'female', avatar: null } as const;
  const him = { nickname: state.partnerName, gender: 'male', avatar: null } as const;
  const [own, partner] = role === 'me' ? [her, him] : [him, her];
  const profile = { ...accountSnapshot().profile, ...own };
  return {
    configured: true,
    session: { user: { id: profile.id, email: 'anna@example.com' } } as Session,
    snapshot: accountSnapshot({ profile, pair: { id: 'pair', role, connected: true, partner }, state }),
    restoring: false,
    loading: false,
    error: '',
    authNotice: '',
    deleted: false,
    pendingCode: '',
    timesFollowed: 0,
    notificationPrompt: false,
    pairState: () => state,
    retrySession: jest.fn(),
    acceptSnapshot: jest.fn(() => true),
    setPendingCode: done(),
    askNotifications: jest.fn(),
    refresh: done(),
    saveProfile: done(),
    acceptInvite: done(),
    executeAccountAction: done(),
    signOut: done(),
    finishNotifications: done(),
    invite: unanswered('invite'),
    previewInvite: unanswered('previewInvite'),
    previewAccountAction: unanswered('previewAccountAction'),
  };
}
