import { AccessibilityInfo } from 'react-native';

/**
 * How long, in ms, a notice should stay before it disappears by itself. `time` is enough for most people, and the phone
 * has a setting for those who need longer.
 */
export const readingTime = async (time: number): Promise<number> =>
  Math.max(time, await AccessibilityInfo.getRecommendedTimeoutMillis(time));
