import { setTimeout as pause } from 'node:timers/promises';
import { createSignIn } from '@/cloud/signIn/signIn';
import { newDisk, startAccountDevice } from '@/cloud/testing/accountDevice';
import { createOnboardingController } from '@/features/onboarding/flow/onboardingController';
import type { OnboardingServices } from '@/features/onboarding/flow/onboardingServices';
import type { OnboardingState } from '@/features/onboarding/flow/onboardingState';
import { onboardingView } from '@/features/onboarding/flow/onboardingView';
import { openClient } from '@/server/testing/testServer';

export type OnboardingPhone = ReturnType<typeof openOnboarding>;

/** The application on a phone without a screen, up to the main screen. */
export function openOnboarding(server: string, disk = newDisk(), services: Partial<OnboardingServices> = {}) {
  const device = startAccountDevice(server, disk);
  const { account, client, call } = device;
  /** What the person does on Google's page: the address they come back with. */
  const google = { visit: async (_address: string): Promise<string | undefined> => undefined };
  const signIn = createSignIn({
    getCloudClient: () => client,
    createTemporaryAuthClient: () => openClient(server),
    project: { address: 'https://brenta-test.supabase.co', key: '', server },
    storage: disk.storage,
    webAddress: server,
    redirectAddress: 'brenta://auth/callback',
    openAuthPage: (address) => google.visit(address),
  });
  const measured: string[] = [];
  const flow = createOnboardingController({
    account,
    signIn,
    links: device.links,
    call,
    uploadProfilePhoto: async (address) => address,
    oauthCallbackEntry: true,
    storage: disk.storage,
    timeZone: () => 'Europe/Moscow',
    watchLifecycle: () => () => {},
    hideKeyboard() {},
    saveBrowserTab() {},
    trackAnalyticsScreen: (name) => measured.push(name),
    trackAnalyticsMilestone: (kind) => measured.push(kind),
    ...services,
  });
  const stopAccount = account.start();
  const stopFlow = flow.start();

  /** Waits until the flow is as it should be. */
  async function until(fits: (state: OnboardingState) => unknown): Promise<void> {
    const end = Date.now() + 15_000;
    while (!fits(flow.state())) {
      if (Date.now() > end) {
        const { account: seen, ...rest } = flow.state();
        const { session, snapshot, ...known } = seen;
        throw new Error(
          `It never came to that: ${fits}\n${JSON.stringify([rest, known, snapshot?.profile, snapshot?.pair])}`,
        );
      }
      await pause(5);
    }
  }

  return {
    ...device,
    disk,
    flow,
    google,
    measured,
    shows: () => onboardingView(flow.state()).shows,
    until,
    /** Waits until the person can go on. */
    untilIdle: () => until((state) => !state.busy && !onboardingView(state).loading),

    close() {
      stopFlow();
      stopAccount();
      void client.realtime.disconnect();
      client.auth.stopAutoRefresh();
    },
  };
}
