import { build } from '@/platform/build/build';
import { settings } from '@/platform/build/settings';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { createAnalytics, isAnalyticsConfigured } from './analytics';
import type { FindActivity } from './publicActivity';

/** Finds nothing until the catalogue is loaded. Before that, no activity can be opened, so there is none to measure. */
let findActivity: FindActivity = () => undefined;
export const knowActivities = (find: FindActivity) => {
  findActivity = find;
};

/** The client is large: a browser fetches it apart from the application, and only when there is a key. */
const loadClient = () =>
  import('./openAnalyticsClient')
    .then(({ openAnalyticsClient }) => openAnalyticsClient(settings.analytics, (id) => findActivity(id)))
    .catch(() => undefined);

export const {
  tracker,
  setAnalyticsOwner,
  forgetAnalytics,
  trackAnalyticsScreen,
  trackAnalyticsAction,
  trackAnalyticsMilestone,
  flushAnalytics,
  reportAnalyticsError,
  reportRenderCrash,
  reportAnalyticsDiagnostic,
} = createAnalytics({
  client: isAnalyticsConfigured(settings.analytics) ? loadClient() : undefined,
  properties: { platform: build.platform, app_version: build.version },
  watchLifecycle,
});
