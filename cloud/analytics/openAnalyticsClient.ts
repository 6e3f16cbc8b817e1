import { PostHog, type PostHogOptions, PostHogPersistedProperty } from 'posthog-react-native';
import { build } from '@/platform/build/build';
import { storage } from '@/platform/storage/storage';
import { orNothing, plainStore } from '@/platform/storage/storageTypes';
import { createAnalyticsFilter } from './analyticsFilter';
import type { FindActivity } from './publicActivity';

/** The client asks its service for remote switches at every start, and no longer has an option against that. */
class LocalClient extends PostHog {
  override async reloadRemoteConfigAsync(): Promise<undefined> {}

  /** Drops what has not been sent yet: a `reset` keeps it. */
  forget(): void {
    this.setPersistedProperty(PostHogPersistedProperty.Queue, null);
  }
}

/** It does by itself only what the filter knows: no recordings, no remote switches, no person's properties. */
export function openAnalyticsClient(
  { key, host }: { key: string; host: string },
  publicActivity: FindActivity,
): LocalClient {
  return new LocalClient(key, {
    host,
    customStorage: plainStore(storage, orNothing),
    before_send: createAnalyticsFilter(key, publicActivity) as PostHogOptions['before_send'],
    disableGeoip: true,
    captureAppLifecycleEvents: false,
    enableSessionReplay: false,
    capturePushNotificationSubscriptions: false,
    capturePushNotificationOpened: false,
    setDefaultPersonProperties: false,
    preloadFeatureFlags: false,
    disableRemoteFeatureFlags: true,
    disableSurveys: true,
    personProfiles: 'identified_only',
    flushAt: 20,
    flushInterval: 30_000,
    maxQueueSize: 250,
    maxBatchSize: 100,
    errorTracking: {
      autocapture: {
        // In a browser only Metro reports to the handler that this watches, and only modules whose script isn't loaded
        // yet: it then fetches the script. Errors that are really uncaught come through the diagnostics.
        uncaughtExceptions: build.platform !== 'web',
        unhandledRejections: true,
        console: false,
        nativeCrashes: false,
        androidNdkCrashes: false,
      },
      exceptionSteps: { enabled: false },
    },
  });
}
