import { useEffect } from 'react';
import { trackAnalyticsScreen } from './deviceAnalytics';

/** Reports a screen each time that it comes into view. */
export function useAnalyticsScreen(name: string, enabled = true): void {
  useEffect(() => {
    if (enabled) trackAnalyticsScreen(name);
  }, [name, enabled]);
}
