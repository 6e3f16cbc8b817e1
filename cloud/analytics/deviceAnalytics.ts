import { build } from '@/platform/build';
import { watchLifecycle } from '@/platform/lifecycle';
import { settings } from '@/platform/settings';
import { createAnalytics, isAnalyticsConfigured } from './analytics';

/** The client is large: a browser fetches it apart from the application, and only when there is a key. */
const loadClient = () =>
  import('./openAnalyticsClient')
    .then(({ openAnalyticsClient }) => openAnalyticsClient(settings.analytics))
    .catch(() => undefined);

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
  client: isAnalyticsConfigured(settings.analytics) ? loadClient() : undefined,
  properties: { platform: build.platform, app_version: build.version },
  watchLifecycle,
});
