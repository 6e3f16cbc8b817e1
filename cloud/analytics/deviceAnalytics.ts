import { PostHog, type PostHogOptions } from 'posthog-react-native';
import { build } from '@/platform/build';
import { watchLifecycle } from '@/platform/lifecycle';
import { settings } from '@/platform/settings';
import { storage } from '@/platform/storage';
import { createAnalytics, isAnalyticsConfigured } from './analytics';
import { createAnalyticsFilter } from './analyticsFilter';

const { key, host } = settings.analytics;

/** The client asks its service for remote switches at every start, and no longer has an option against that. */
class LocalClient extends PostHog {
  override async reloadRemoteConfigAsync(): Promise<undefined> {}
}

/** It does by itself only what the filter knows: no recordings, no remote switches, no person's properties. */
function openClient(): PostHog | undefined {
  if (!isAnalyticsConfigured(settings.analytics)) return undefined;
  try {
    return new LocalClient(key, {
      host,
      customStorage: storage,
      before_send: createAnalyticsFilter(key) as PostHogOptions['before_send'],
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
  } catch {
    return undefined;
  }
}

export const {
  setAnalyticsOwner,
  trackAnalyticsScreen,
  trackAnalyticsAction,
  trackActivityMetrics,
  trackAnalyticsMilestone,
  trackAnalyticsMaterial,
  flushAnalytics,
  reportAnalyticsError,
  reportRenderCrash,
  reportAnalyticsDiagnostic,
} = createAnalytics({
  client: openClient(),
  properties: { platform: build.platform, app_version: build.version },
  watchLifecycle,
});
