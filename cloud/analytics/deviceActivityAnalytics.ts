import { createActivityAnalytics } from './activityAnalytics';
import { knowActivities, tracker } from './deviceAnalytics';
import { publicActivity } from './publicActivity';

knowActivities(publicActivity);

export const { trackActivityMetrics, trackAnalyticsMaterial } = createActivityAnalytics(tracker);
