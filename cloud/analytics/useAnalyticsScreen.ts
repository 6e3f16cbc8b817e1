import { useEffect } from 'react';
import { trackAnalyticsScreen } from './deviceAnalytics';

/** Says that this screen can be seen, each time that it begins to. */
export function useAnalyticsScreen(name: string, enabled = true): void {
  useEffect(() => {
    if (enabled) trackAnalyticsScreen(name);
  }, [name, enabled]);
}
