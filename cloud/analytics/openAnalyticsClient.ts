import { PostHog, type PostHogOptions } from 'posthog-react-native';
import { storage } from '@/platform/storage';
import { createAnalyticsFilter } from './analyticsFilter';
import type { FindActivity } from './publicActivity';

/** The client asks its service for remote switches at every start, and no longer has an option against that. */
class LocalClient extends PostHog {
  override async reloadRemoteConfigAsync(): Promise<undefined> {}
}

/** It does by itself only what the filter knows: no recordings, no remote switches, no person's properties. */
export function openAnalyticsClient(
  { key, host }: { key: string; host: string },
  publicActivity: FindActivity,
): PostHog {
  return new LocalClient(key, {
    host,
    customStorage: storage,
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
        uncaughtExceptions: true,
        unhandledRejections: true,
        console: false,
        nativeCrashes: false,
        androidNdkCrashes: false,
      },
      exceptionSteps: { enabled: false },
    },
  });
}
