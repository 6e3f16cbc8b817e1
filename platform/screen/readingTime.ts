import { AccessibilityInfo } from 'react-native';

/** How long something that goes by itself should stay for this person, where most need `time` (in ms). */
export const readingTime = async (time: number): Promise<number> =>
  Math.max(time, await AccessibilityInfo.getRecommendedTimeoutMillis(time));
