import { useEffect } from 'react';
import { Dimensions } from 'react-native';
import { lockOrientation, readOrientationLock, UPRIGHT } from '@/platform/screen/orientation';
import { orientationLease } from './orientationLease';

const acquire = orientationLease({ read: readOrientationLock, lock: lockOrientation }, UPRIGHT);

/** Keeps the screen of a phone upright while active. A tablet's screen still turns. */
export function usePortraitOrientation(active: boolean) {
  useEffect(() => {
    const { width, height } = Dimensions.get('screen');
    if (active && Math.min(width, height) < 600) return acquire();
  }, [active]);
}
