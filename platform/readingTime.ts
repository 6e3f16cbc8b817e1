import { AccessibilityInfo } from 'react-native';

/** How long something that goes by itself should stay for this person, where most need `time` (in ms). */
export const readingTime = (time: number): Promise<number> =>
  AccessibilityInfo.getRecommendedTimeoutMillis(time);
