import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { activityActionMetrics } from './activityMetrics';
import type { createAnalyticsTracker } from './analyticsTracker';
import { publicActivity } from './publicActivity';
import type { MaterialKind } from './vocabulary';

/**
 * Measurements that need the catalogue. They have a module of their own, so that the sign-in needn't load the
 * catalogue.
 */
export const createActivityAnalytics = (tracker?: ReturnType<typeof createAnalyticsTracker>) => ({
  /** @param before the state that was on the screen when the person acted */
  trackActivityMetrics(before: PairState, after: PairState, action: StoreAction): void {
    if (tracker) activityActionMetrics(before, after, action, tracker.metric);
  },

  /** @param key of several calls with the same key within a second, only the first is reported */
  trackAnalyticsMaterial(kind: MaterialKind, key: string, materialId?: string | null): void {
    const activity = tracker && publicActivity(materialId);
    if (activity) tracker.metric('view', activity, key);
    else tracker?.material(kind, key);
  },
});
