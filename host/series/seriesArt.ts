/*
 * Gives each state of the series its picture and the colour of its light.
 */
import type { ImageSourcePropType } from 'react-native';
import type { PairActivitySeries } from '@/store/rewards/activitySeries';

export type SeriesState = PairActivitySeries['mascot'];

/**
 * `satisfies` checks the values but keeps the exact keys, so a lookup by `SeriesState` doesn't
 * compile if a state has no picture.
 */
export const activitySeriesArt = {
  cold: require('@/assets/mascot/activity-series/native/cold.png'),
  normal: require('@/assets/mascot/activity-series/native/normal.png'),
  warm: require('@/assets/mascot/activity-series/native/warm.png'),
  /** A band of flames, which stands behind the warm mascot. */
  fire: require('@/assets/mascot/activity-series/native/fire.png'),
} satisfies Record<string, ImageSourcePropType>;

export const seriesLight: Record<SeriesState, string> = {
  cold: '#91D8FA',
  normal: '#F35A99',
  warm: '#F7A154',
};
