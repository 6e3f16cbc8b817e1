import type { View } from 'react-native';
import { measureOnScreen } from '@/platform/screen/screenPlace';
import type { PhotoFrame } from './photoGeometry';

/** Where a tapped thumbnail lies, for the viewer to grow from. Nothing when it is not on the screen. */
export function measurePhotoOrigin(
  view: View | null | undefined,
  radius = 0,
): Promise<PhotoFrame | undefined> {
  return new Promise((resolve) => {
    if (!view) return resolve(undefined);
    measureOnScreen(view, (x, y, width, height) =>
      resolve(width > 0 && height > 0 ? { x, y, width, height, radius } : undefined),
    );
  });
}
