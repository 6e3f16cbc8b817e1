/*
 * Connects the onboarding controller to React. The caller's account goes into an account source,
 * the controller works from that source, and its state comes back through a store subscription, so
 * that each change renders the component again.
 */
import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { AccountContextValue } from '@/cloud/account/useAccount';
import { trackAnalyticsMilestone, trackAnalyticsScreen } from '@/cloud/analytics/deviceAnalytics';
import { cloudCall, uploadProfilePhoto } from '@/cloud/deviceCloud';
import * as deviceSignIn from '@/cloud/signIn/deviceSignIn';
import { currentTimeZone } from '@/domain/base/localTime';
import { keyboard } from '@/platform/input/keyboard';
import { saveBrowserTab } from '@/platform/outside/browserTab';
import { incomingLinks } from '@/platform/outside/incomingLinks';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { storage } from '@/platform/storage/storage';
import { createAccountSource } from './accountSource';
import { createOnboardingController } from './onboardingController';
import type { OnboardingServices } from './onboardingServices';

const device: Omit<OnboardingServices, 'account'> = {
  signIn: deviceSignIn,
  links: incomingLinks,
  call: cloudCall,
  uploadProfilePhoto,
  oauthCallbackEntry: deviceSignIn.oauthCallbackEntry,
  storage,
  timeZone: currentTimeZone,
  watchLifecycle,
  hideKeyboard: keyboard.dismiss,
  saveBrowserTab,
  trackAnalyticsScreen,
  trackAnalyticsMilestone,
};

/** Runs the onboarding on this device for as long as the calling component is mounted. */
export function useOnboarding(account: AccountContextValue, services?: Partial<OnboardingServices>) {
  // Made in the first render and then kept, so `services` passed in a later render have no effect.
  // `account` comes last in the spread, so `services` can't replace it.
  const [{ source, flow }] = useState(() => {
    const source = createAccountSource(account);
    return { source, flow: createOnboardingController({ ...device, ...services, account: source.account }) };
  });
  // As a layout effect it runs before the effect below, so on mounting the source has the account
  // before the controller starts.
  useLayoutEffect(() => source.change(account), [source, account]);
  // If `start` returns a function, React calls it on unmounting.
  useEffect(() => flow.start(), [flow]);
  const state = useSyncExternalStore(flow.subscribe, flow.state, flow.state);
  return { flow, state };
}
