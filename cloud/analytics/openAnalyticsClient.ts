import { PostHog, type PostHogOptions, PostHogPersistedProperty } from 'posthog-react-native';
import { build } from '@/platform/build/build';
import { storage } from '@/platform/storage/storage';
import { orNothing, plainStore } from '@/platform/storage/storageTypes';
import { createAnalyticsFilter } from './analyticsFilter';
import type { FindActivity } from './publicActivity';

/** A client that never asks its service for a remote configuration, as the library does at every start. */
class LocalClient extends PostHog {
  override async reloadRemoteConfigAsync(): Promise<undefined> {}

  /** Drops what has not been sent yet: a `reset` keeps it. */
  forget(): void {
    this.setPersistedProperty(PostHogPersistedProperty.Queue, null);
  }
}

/** Opens the client without features that the application doesn't use, such as recordings of the screen. */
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
        // Off in a browser, whose uncaught errors are reported by `deviceDiagnostics.ts`.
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
